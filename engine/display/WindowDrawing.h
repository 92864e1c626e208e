// Switches off drawing to the window, for tests and benchmarks. Draw calls are still counted.
#pragma once

void skipWindowDrawing(bool skip);
