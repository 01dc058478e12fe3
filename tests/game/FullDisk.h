#pragma once

#include <sys/resource.h>

#include <csignal>

namespace Corvex {

// Simulates a full disk during its lifetime: no file can grow beyond `room` bytes.
class FullDisk {
public:
    explicit FullDisk(rlim_t room = 0) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        rlimit full = before;
        full.rlim_cur = room;
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
    FullDisk(const FullDisk&) = delete;

private:
    rlimit before{};
};

}  // namespace Corvex
