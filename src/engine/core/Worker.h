#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

namespace Engine {

// A thread that runs jobs one after another, for work that would delay a frame. The destructor waits until all jobs are
// done.
class Worker {
public:
    Worker() = default;
    ~Worker();

    void Run(std::function<void()> job);   // logs exceptions of the job
    void Wait();                           // blocks until all jobs are done

private:
    void Work();

    std::mutex mutex;
    std::condition_variable wake, rest;
    std::deque<std::function<void()>> jobs;   // the first job is running
    bool isEnding = false;
    std::thread thread;
};

}  // namespace Engine
