// The CPU time of this thread in seconds. It doesn't include the threads in which the graphics driver draws.
#pragma once

#include <ctime>

inline double cpuTime() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}
