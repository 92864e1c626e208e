// Switches off drawing to the window, for tests and benchmarks. Drawing calls are still counted.
#pragma once

void setWindowUnseen(bool unseen);
