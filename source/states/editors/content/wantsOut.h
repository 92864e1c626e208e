#pragma once

// Whether the person leaves an editor: by ESCAPE or a gamepad's button for going back. BACKSPACE, which is
// the same elsewhere, is for texts.
bool wantsOut();
