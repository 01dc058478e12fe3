#include "engine/core/Worker.h"

#include "engine/core/Barrier.h"

namespace Engine {

// Waits until all jobs are done.
Worker::~Worker() {
    {
        std::scoped_lock lock(mutex);
        isEnding = true;
    }
    wake.notify_one();
    if (thread.joinable()) thread.join();
}

// Adds a job. The thread is started for the first job, and runs all jobs one after another.
void Worker::Run(std::function<void()> job) {
    std::scoped_lock lock(mutex);
    jobs.push_back(std::move(job));
    if (!thread.joinable()) thread = std::thread(&Worker::Work, this);
    wake.notify_one();
}

void Worker::Wait() {
    std::unique_lock lock(mutex);
    rest.wait(lock, [this] { return jobs.empty(); });
}

// A worker runs jobs in the background, one after another. This is the main function of its thread.
void Worker::Work() {
    std::unique_lock lock(mutex);
    while (true) {
        wake.wait(lock, [this] { return isEnding || !jobs.empty(); });
        if (jobs.empty()) return;   // the worker is ending, and all jobs are done
        const auto& job = jobs.front();   // stays valid when jobs are added, because `jobs` is a deque
        lock.unlock();   // so that other threads can add jobs while this one runs
        Guard(job, "on a worker thread");   // runs the job, and logs its exceptions
        lock.lock();
        jobs.pop_front();   // not earlier, because Wait() returns when the list is empty
        if (jobs.empty()) rest.notify_all();   // wakes Wait()
    }
}

}  // namespace Engine
