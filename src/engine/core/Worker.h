#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace Engine {

// A thread that does one job after the other, for what would hold up a frame. Its end waits for all of them.
class Worker {
public:
    Worker() = default;
    ~Worker();

    void Run(std::function<void()> job);   // an error ends that job alone and is logged
    void Wait();                           // until there is none left

private:
    void Work();

    std::mutex mutex;
    std::condition_variable wake, rest;
    std::deque<std::function<void()>> jobs;   // the first is being done
    bool isEnding = false;
    std::thread thread;
};

}  // namespace Engine
