#pragma once

// Whether the user leaves the editor, with ESCAPE or the back button of a gamepad. BACKSPACE, which goes back
// on other screens, is for typing here.
bool wantsOut();
