#include "game/foundation/commands/Commands.h"

#include <limits>

#include "engine/core/Barrier.h"
#include "engine/core/Random.h"
#include "game/foundation/commands/CommandQueueExtension.h"

namespace CommandLibrary {

// Makes a command from a function. It needs no time, so the next command starts in the same frame.
CommandDelegate Commands::Do(CommandDo command) {
    CheckArgumentNonNull(command, "command");
    return [command = std::move(command)](double&) {
        command();
        return true;
    };
}

CommandDelegate Commands::None() {
    static const CommandDelegate none = [](double&) { return true; };
    return none;
}

// Uses up the time of this frame. The commands that follow still start now, but waits and animations only make progress in the next
// frame.
CommandDelegate Commands::ConsumeTime() {
    static const CommandDelegate consume = [](double& timeLeft) {
        constexpr double practicallyNothing = std::numeric_limits<double>::denorm_min();   // the smallest number above 0
        timeLeft = std::min(timeLeft, practicallyNothing);
        return true;
    };
    return consume;
}

// Waits, and leaves the time beyond `duration` to the next command, so that long sequences don't fall behind.
CommandDelegate Commands::WaitForSeconds(double duration) {
    CheckDurationGreaterThanZero(duration);
    return [duration, elapsed = 0.0](double& time) mutable {
        elapsed += time;
        time = 0;
        if (elapsed < duration) return false;
        time = elapsed - duration;
        elapsed = 0;   // the command may run again
        return true;
    };
}

CommandDelegate Commands::WaitForSecondsIfAny(double duration) {
    return duration > 0 ? WaitForSeconds(duration) : None();
}

// Waits for some frames. No time of these frames is left for the next command.
CommandDelegate Commands::WaitForFrames(int frameCount) {
    if (frameCount < 1) ThrowArgumentOutOfRange("frameCount", frameCount, "frameCount must be > 0.");
    return [frameCount, frames = 0](double& time) mutable {
        if (frames == frameCount) {
            frames = 0;
            return true;
        }
        ++frames;
        time = 0;
        return false;
    };
}

// Waits as long as the condition is true, but not longer than `timeOutFrames`. If the command runs several times, for example in
// Repeat(), the timeout limits the sum of all its frames.
CommandDelegate Commands::WaitWhile(CommandCondition condition, std::optional<int> timeOutFrames) {
    CheckArgumentNonNull(condition, "condition");
    if (!timeOutFrames) return While(std::move(condition));
    return While([condition = std::move(condition), framesLeft = *timeOutFrames]() mutable {
        if (framesLeft <= 0) return false;
        --framesLeft;
        return condition();
    });
}

// Starts something that reports its end with a callback, and waits for this callback.
CommandDelegate Commands::WaitForCall(std::function<void(Done)> begin, std::optional<int> timeOutFrames) {
    CheckArgumentNonNull(begin, "begin");
    return Defer([begin = std::move(begin), timeOutFrames] {
        const auto isDone = std::make_shared<bool>(false);
        begin([isDone] { *isDone = true; });
        return WaitWhile([isDone] { return !*isDone; }, timeOutFrames);
    });
}

CommandDelegate Commands::Delayed(double duration, CommandDelegate command) {
    return Sequence(WaitForSecondsIfAny(duration), std::move(command));
}

CommandDelegate Commands::Delayed(double duration, CommandDo command) {
    return Delayed(duration, Do(std::move(command)));
}

// Runs commands one after another. If one ends early in a frame, the next one gets the rest of its time.
CommandDelegate Commands::Sequence(CommandList commands) {
    for (const CommandDelegate& command : commands) CheckArgumentNonNull(command, "command");
    if (commands.empty()) return None();
    if (commands.size() == 1) return std::move(commands.front());
    return [commands = std::move(commands), current = std::size_t(0)](double& time) mutable {
        while (commands[current](time)) {
            ++current;
            if (current < commands.size()) continue;
            current = 0;   // the sequence may run again
            return true;
        }
        return false;
    };
}

// Combines commands, such as animations, into one that runs all of them at the same time.
//
// A command is a function that is called in each frame until it returns true, which means that it has finished. Its parameter is
// the time in this frame, in seconds. The command subtracts what it has used, and the command that follows gets the rest.
CommandDelegate Commands::Parallel(CommandList commands) {
    struct Branch {
        CommandDelegate command;
        bool isDone = false;
    };
    std::vector<Branch> branches;
    for (CommandDelegate& command : commands) {
        CheckArgumentNonNull(command, "command");
        branches.push_back({std::move(command)});
    }
    if (branches.empty()) return None();
    if (branches.size() == 1) return std::move(branches.front().command);
    return [branches = std::move(branches)](double& time) mutable {
        bool areAllDone = true;
        double leastTimeLeft = time;
        for (auto& [command, isDone] : branches) {
            if (isDone) continue;
            double timeLeft = time;   // each command can use the whole time, because they run side by side
            isDone = command(timeLeft);
            if (!isDone) areAllDone = false;
            leastTimeLeft = std::min(leastTimeLeft, timeLeft);
        }
        if (areAllDone) {
            for (Branch& branch : branches) branch.isDone = false;   // this command may run again
        }
        time = leastTimeLeft;   // the next command starts when the last of these has finished
        return areAllDone;
    };
}

// Starts each command `delay` seconds after the previous one, without waiting for its end.
CommandDelegate Commands::ParallelWithDelay(CommandList commands, double delay) {
    double start = 0;
    for (CommandDelegate& command : commands) {
        if (start > 0) command = Delayed(start, std::move(command));
        start += delay;
    }
    return Parallel(std::move(commands));
}

CommandDelegate Commands::Condition(CommandCondition condition, CommandDelegate onTrue) {
    return Condition(std::move(condition), std::move(onTrue), None());
}

CommandDelegate Commands::Condition(CommandCondition condition, CommandDelegate onTrue, CommandDelegate onFalse) {
    CheckArgumentNonNull(condition, "condition");
    CheckArgumentNonNull(onTrue, "onTrue");
    return Defer([=] { return condition() ? onTrue : onFalse; });
}

// Runs a command as long as the condition is true, and aborts it otherwise. `deferredCommand` creates the command when it starts.
CommandDelegate Commands::Require(CommandCondition condition, CommandFactory deferredCommand) {
    CheckArgumentNonNull(condition, "condition");
    CheckArgumentNonNull(deferredCommand, "deferredCommand");
    return [=, command = CommandDelegate()](double& time) mutable {
        if (!command) command = deferredCommand();
        if (command && condition()) {
            const bool isDone = command(time);
            if (!isDone) return false;
        }
        command = nullptr;
        return true;
    };
}

// Creates a command when it starts, and not before. So it can depend on what has happened until then.
CommandDelegate Commands::Defer(CommandFactory commandDeferred) {
    CheckArgumentNonNull(commandDeferred, "commandDeferred");
    return Require([] { return true; }, std::move(commandDeferred));
}

// Runs one of the commands, and draws a new one each time.
CommandDelegate Commands::ChooseRandom(CommandList commands) {
    if (commands.empty()) throw std::invalid_argument("Must have at least one command parameter. (commands)");
    return Defer([commands = std::move(commands)] {
        return commands[Engine::Random::Range(0, static_cast<int>(commands.size()))];
    });
}

// Runs a command, such as an animation. If it throws, logs the error and calls `onError`, and the commands after it still run.
// Without this, one error would end the whole sequence.
CommandDelegate Commands::Try(CommandDelegate command, std::function<void()> onError) {
    CheckArgumentNonNull(command, "command");
    return [command = std::move(command), onError = std::move(onError)](double& time) mutable {
        if (!command) return true;   // it has failed before, and this sequence is being repeated
        bool isDone = true;
        const bool hasSucceeded = Engine::Guard([&] { isDone = command(time); }, "in a command");   // logs errors
        if (hasSucceeded) return isDone;
        command = nullptr;   // releases everything that the command holds
        if (onError) Engine::Guard(onError, "while handling a failed command");
        return true;
    };
}

// Repeats a command as long as the condition is true. Only checks the condition between two runs. A short command can run several
// times in one frame.
CommandDelegate Commands::While(CommandCondition condition, CommandDelegate command) {
    CheckArgumentNonNull(condition, "condition");
    CheckArgumentNonNull(command, "command");
    return [=, isBetweenRuns = true](double& time) mutable {
        while (true) {
            if (isBetweenRuns && !condition()) return true;
            isBetweenRuns = command(time);      // true if the command has finished
            if (!isBetweenRuns) return false;   // the command goes on in the next frame
        }
    };
}

// Runs a command several times. A command is a function that is called in each frame until it returns true, which means that it has
// finished. `time` is the time in this frame. The command subtracts what it has used, so a short command can run several times in
// one frame.
CommandDelegate Commands::Repeat(int repeatCount, CommandDelegate command) {
    if (repeatCount < 1) ThrowArgumentOutOfRange("repeatCount", repeatCount, "repeatCount must be > 0.");
    CheckArgumentNonNull(command, "command");
    return [=, finishedRuns = 0](double& time) mutable {
        while (command(time)) {
            ++finishedRuns;
            if (finishedRuns >= repeatCount) {
                finishedRuns = 0;   // this command may run again
                return true;
            }
        }
        return false;
    };
}

// Repeats a command, such as an animation, until it is stopped. A command is a function that is called in each frame until it
// returns true, which means that it has finished. `time` is the time in this frame, and the command subtracts what it has used.
CommandDelegate Commands::RepeatForever(CommandDelegate command) {
    CheckArgumentNonNull(command, "command");
    return [command = std::move(command)](double& time) {
        // Ends when the command needs more time than this frame has. A command that needs no time would freeze the game here.
        while (command(time)) {
        }
        return false;
    };
}

// Makes a command, such as an animation, run faster or slower. For example, 2 means twice as fast.
CommandDelegate Commands::DilateTime(double dilationAmount, CommandDelegate command) {
    if (dilationAmount <= 0) ThrowArgumentOutOfRange("dilationAmount", dilationAmount, "dilationAmount must be > 0");
    CheckArgumentNonNull(command, "command");
    return [=](double& time) {
        time *= dilationAmount;
        const bool isDone = command(time);   // subtracts the time that the command has used
        time /= dilationAmount;              // the rest is for the next command, which runs at normal speed
        return isDone;
    };
}

CommandDelegate::CommandDelegate(CommandEnumerator commands)
    : CommandDelegate(Commands::Routine([commands = std::move(commands)]() mutable { return std::move(commands); })) {}

// Turns a coroutine into a command. The coroutine yields other commands, such as animations, and goes on when they have finished:
//
//     co_yield Commands::WaitForSeconds(1);
CommandDelegate Commands::Routine(CommandRoutine command) {
    CheckArgumentNonNull(command, "command");
    struct Run {
        CommandRoutine startCoroutine;   // also keeps the captures of the lambda alive, which the coroutine may use
        CommandEnumerator coroutine;
        CommandDelegate yieldedCommand;

        // Called in each frame until it returns true, which means that the coroutine has ended. `time` is the time in this frame.
        // Each command subtracts what it has used, so several commands can run in one frame.
        bool operator()(double& time) {
            if (!coroutine) coroutine = startCoroutine();
            while (true) {
                const bool isStillRunning = yieldedCommand && !yieldedCommand(time);
                if (isStillRunning) return false;
                yieldedCommand = nullptr;
                if (beforeStep) beforeStep(coroutine);   // only set by tests
                const bool hasYielded = coroutine.Advance();
                if (!hasYielded) break;
                yieldedCommand = coroutine.GetCurrent();
                if (!yieldedCommand) yieldedCommand = WaitForFrames(1);   // coroutines yield null to wait for the next frame
            }
            coroutine = {};   // the command may run again
            return true;
        }
    };
    return Run{std::move(command), {}, {}};
}

namespace {

// Called in each frame. Continues the coroutine if it has finished waiting, and returns true until it has ended. Some coroutines
// wait for the end of a frame, but nothing is called here at that time. So they continue a bit later, when the next frame begins.
bool ContinueInNewFrame(Engine::Routine& routine) {
    const bool isRunning = routine.Step(/*isEndOfFrame=*/true);   // does nothing if the coroutine waits for something else
    return isRunning && routine.Step();
}

}  // namespace

// Turns a coroutine of the engine into a command. A command is a function that is called in each frame until it returns true, which
// means that it has finished. `timeLeft` is the time in this frame, in seconds. The command that follows gets what is left of it.
CommandDelegate Commands::Routine(EngineRoutine command) {
    CheckArgumentNonNull(command, "command");
    return [createRoutine = std::move(command), routine = Engine::Routine()](double& timeLeft) mutable {
        if (!routine) routine = createRoutine();
        if (ContinueInNewFrame(routine)) {
            timeLeft = 0;   // an unfinished command uses up the whole frame
            return false;
        }
        // Empty `routine` before an error is thrown. Then the command starts from the beginning if it is called again.
        Engine::Routine ended = std::exchange(routine, {});
        ended.ThrowError();
        return true;
    };
}

CommandEnumerator Commands::EmptyRoutine() { co_yield None(); }

CommandDelegate Commands::Log(std::string text) {
    return Do([text = std::move(text)] { Engine::Log::Write(Engine::LogType::Log, text); });
}
CommandDelegate Commands::LogWarning(std::string text) {
    return Do([text = std::move(text)] { Engine::Log::Write(Engine::LogType::Warning, text); });
}
CommandDelegate Commands::LogError(std::string text) {
    return Do([text = std::move(text)] { Engine::Log::Write(Engine::LogType::Error, text); });
}
CommandDelegate Commands::LogException(std::exception_ptr e) {
    return Do([e] { Engine::Log::WriteException(e); });
}

CommandDelegate Commands::Enable(Engine::Handle<Engine::Component> behaviour, bool isEnabled) {
    return Do([=] { behaviour->SetEnabled(isEnabled); });
}
CommandDelegate Commands::SetActive(Engine::Handle<Engine::SceneObject> sceneObject, bool isActive) {
    return Do([=] { sceneObject->SetActive(isActive); });
}
// Calls the method `eventName` of all components that have one with this name. `argument` is passed to it.
CommandDelegate Commands::SendMessage(Engine::Handle<Engine::SceneObject> sceneObject, std::string eventName, std::string argument,
                                      bool requiresReceiver) {
    return Do([=] {
        if (sceneObject->SendMessage(eventName, argument) || !requiresReceiver) return;
        Engine::Log::Error("{} has no component that takes the message {}", sceneObject->GetPath(), eventName);
    });
}

Engine::RunningRoutine Commands::RunOn(CommandDelegate command, Engine::Component& owner) {
    return CommandQueueExtension::RunOn(CommandQueue().Enqueue(std::move(command)), owner);
}
Engine::RunningRoutine Commands::RunOnUnscaled(CommandDelegate command, Engine::Component& owner) {
    return CommandQueueExtension::RunOnUnscaled(CommandQueue().Enqueue(std::move(command)), owner);
}
Engine::Routine Commands::WaitTillFinished(CommandDelegate command) {
    return CommandQueueExtension::WaitTillFinished(CommandQueue().Enqueue(std::move(command)));
}

}  // namespace CommandLibrary
