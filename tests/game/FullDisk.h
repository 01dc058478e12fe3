#pragma once

#include <sys/resource.h>

#include <csignal>

namespace Corvex {

// As long as it lasts, no file grows beyond so many bytes, which is what a full disk looks like.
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
