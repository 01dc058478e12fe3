#include "game/foundation/commands/CommandQueue.h"

#include <deque>
#include <limits>

#include "game/foundation/commands/ArgumentChecks.h"
#include "game/foundation/logging/Logger.h"

namespace CommandLibrary {

struct CommandQueue::State {
    std::deque<CommandDelegate> waiting;
    CommandDelegate current;
    double unusedTime = 0;
    std::exception_ptr error;
    bool isPaused = false;
    bool isUpdating = false;
    bool isDone = false;
    Engine::Event<> runToEnd;

    bool Any() const { return current || !waiting.empty(); }
    void Run();
    void RunFor(double deltaTime);
};

// Runs commands one after another, until one of them needs more time. Each command subtracts the time that it uses from
// `unusedTime`, and the next one gets the rest.
void CommandQueue::State::Run() {
    while (Any() && !isPaused) {   // a command may pause its own queue
        if (!current) {
            current = std::move(waiting.front());
            waiting.pop_front();
        }
        if (!current(unusedTime)) return;
        current = nullptr;
    }
}

// Runs commands, which can use `deltaTime` seconds. If one of them throws, keeps the exception in `error`.
void CommandQueue::State::RunFor(double deltaTime) {
    isUpdating = true;
    try {
        if (!isPaused) {
            unusedTime += deltaTime;
            Run();
        }
        isDone = !Any();
    } catch (...) {
        error = std::current_exception();
    }
    isUpdating = false;
}

CommandQueue::CommandQueue() : state(std::make_shared<State>()) {}

// Adds commands, which run after all others in this queue.
CommandQueue CommandQueue::Enqueue(CommandList commands) const {
    for (CommandDelegate& command : commands) {
        CheckArgumentNonNull(command, "command");
        state->waiting.push_back(std::move(command));
    }
    return *this;
}

bool CommandQueue::Update(double deltaTime) const { return (*this)(deltaTime); }

// Called in each frame. Runs commands, such as animations, one after another. `deltaTime` is the time since the last frame, in
// seconds. The commands subtract what they use, and the caller gets the rest back. Returns true if the queue is empty.
bool CommandQueue::operator()(double& deltaTime) const {
    const auto queue = state;         // a command may replace the queue that runs it
    if (queue->error) return false;   // a command has thrown an exception, so the queue can't be used any more
    if (deltaTime < 0) {
        Corvex::Logger::Log(Corvex::Logger::LogCode::CommandQueueDeltaTimeNegative,
                            "deltaTime is expected to be positive", fmt::format("Value was {}.", deltaTime));
        return false;
    }
    if (queue->isUpdating) throw std::logic_error("Update can't be called recursively.");

    queue->RunFor(deltaTime);   // adds the time to `unusedTime`, from which the commands subtract what they use
    deltaTime = queue->unusedTime;
    // The rest of the time now belongs to the caller. But if a command isn't finished, the caller can't start another one, so the
    // command keeps the rest for the next frame.
    const bool isCommandUnfinished = static_cast<bool>(queue->current);
    if (!isCommandUnfinished) queue->unusedTime = 0;
    if (queue->error) std::rethrow_exception(queue->error);
    return queue->isDone;
}

// Skips everything that only takes time, such as the rest of an animation.
void CommandQueue::RunToEnd() const {
    const auto queue = state;
    Update(std::numeric_limits<double>::max());
    queue->runToEnd();   // tells the listeners of OnRunToEnd()
}

Engine::Event<>& CommandQueue::OnRunToEnd() const { return state->runToEnd; }

bool CommandQueue::Any() const { return state->Any(); }
bool CommandQueue::IsDone() const { return state->isDone; }
bool CommandQueue::GetPaused() const { return state->isPaused; }
void CommandQueue::SetPaused(bool paused) const { state->isPaused = paused; }
double CommandQueue::GetDeltaTimeAccumulation() const { return state->unusedTime; }
bool CommandQueue::GetUpdating() const { return state->isUpdating; }

}  // namespace CommandLibrary
