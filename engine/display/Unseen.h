// For playing the game when nobody looks: what goes to the window is counted, but not painted.
#pragma once

void setWindowUnseen(bool unseen);
