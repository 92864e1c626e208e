// Processor time of this thread in seconds. The driver's own threads, which fill the pixels, don't count.
#pragma once

#include <ctime>

inline double cpuTime() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}
