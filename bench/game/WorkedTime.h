#pragma once

#include <ctime>

namespace Corvex {

inline double GetWorkedMilliseconds() {   // by this thread, whatever else the machine does
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec * 1e3 + time.tv_nsec * 1e-6;
}

}  // namespace Corvex
