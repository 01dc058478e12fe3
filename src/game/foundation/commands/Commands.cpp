#include "game/foundation/commands/Commands.h"

#include <limits>

#include "engine/core/Barrier.h"
#include "engine/core/Random.h"
#include "game/foundation/commands/CommandQueueExtension.h"

namespace CommandLibrary {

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

CommandDelegate Commands::ConsumeTime() {
    static const CommandDelegate consume = [](double& time) {
        time = std::min(time, std::numeric_limits<double>::denorm_min());
        return true;
    };
    return consume;
}

CommandDelegate Commands::WaitForSeconds(double duration) {
    CheckDurationGreaterThanZero(duration);
    return [duration, elapsed = 0.0](double& time) mutable {
        elapsed += std::exchange(time, 0);
        if (elapsed < duration) return false;
        time = std::exchange(elapsed, 0) - duration;
        return true;
    };
}

CommandDelegate Commands::WaitForSecondsSafe(double duration) {
    return duration > 0 ? WaitForSeconds(duration) : None();
}

CommandDelegate Commands::WaitForFrames(int frameCount) {
    if (frameCount < 1) ThrowArgumentOutOfRange("frameCount", frameCount, "frameCount must be > 0.");
    return [frameCount, frames = 0](double& time) mutable {
        if (frames++ == frameCount) {
            frames = 0;
            return true;
        }
        time = 0;
        return false;
    };
}

CommandDelegate Commands::WaitWhile(CommandCondition condition, std::optional<int> timeOutFrames) {
    CheckArgumentNonNull(condition, "condition");
    if (!timeOutFrames) return While(std::move(condition));
    return While([condition = std::move(condition), tests = *timeOutFrames]() mutable {
        return tests > 0 && (--tests, condition());
    });
}

CommandDelegate Commands::WaitForCall(std::function<void(Done)> begin, std::optional<int> timeOutFrames) {
    CheckArgumentNonNull(begin, "begin");
    return Defer([begin = std::move(begin), timeOutFrames] {
        const auto isDone = std::make_shared<bool>(false);
        begin([isDone] { *isDone = true; });
        return WaitWhile([isDone] { return !*isDone; }, timeOutFrames);
    });
}

CommandDelegate Commands::Delayed(double duration, CommandDelegate command) {
    return Sequence(WaitForSecondsSafe(duration), std::move(command));
}

CommandDelegate Commands::Delayed(double duration, CommandDo command) {
    return Delayed(duration, Do(std::move(command)));
}

CommandDelegate Commands::Sequence(CommandList commands) {
    for (const CommandDelegate& command : commands) CheckArgumentNonNull(command, "command");
    if (commands.empty()) return None();
    if (commands.size() == 1) return std::move(commands.front());
    return [commands = std::move(commands), at = std::size_t(0)](double& time) mutable {
        while (commands[at](time)) {
            if (++at < commands.size()) continue;
            at = 0;
            return true;
        }
        return false;
    };
}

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
        double leastLeft = time;
        for (auto& [command, isDone] : branches) {
            if (isDone) continue;
            double left = time;
            isDone = command(left);
            areAllDone &= isDone;
            leastLeft = std::min(leastLeft, left);
        }
        if (areAllDone) {
            for (Branch& branch : branches) branch.isDone = false;
        }
        time = leastLeft;
        return areAllDone;
    };
}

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

CommandDelegate Commands::Require(CommandCondition condition, CommandFactory deferredCommand) {
    CheckArgumentNonNull(condition, "condition");
    CheckArgumentNonNull(deferredCommand, "deferredCommand");
    return [=, command = CommandDelegate()](double& time) mutable {
        if (!command) command = deferredCommand();
        if (command && condition() && !command(time)) return false;
        command = nullptr;
        return true;
    };
}

CommandDelegate Commands::Defer(CommandFactory commandDeferred) {
    CheckArgumentNonNull(commandDeferred, "commandDeferred");
    return Require([] { return true; }, std::move(commandDeferred));
}

CommandDelegate Commands::ChooseRandom(CommandList commands) {
    if (commands.empty()) throw std::invalid_argument("Must have at least one command parameter. (commands)");
    return Defer([commands = std::move(commands)] {
        return commands[Engine::Random::Range(0, static_cast<int>(commands.size()))];
    });
}

CommandDelegate Commands::Try(CommandDelegate command, std::function<void()> onError) {
    CheckArgumentNonNull(command, "command");
    return [command = std::move(command), onError = std::move(onError)](double& time) mutable {
        bool isDone = true;
        if (!command || Engine::Guard([&] { isDone = command(time); }, "in a command")) return isDone;
        command = nullptr;   // releases everything that the command holds
        if (onError) Engine::Guard(onError, "while handling a failed command");
        return true;
    };
}

CommandDelegate Commands::While(CommandCondition condition, CommandDelegate command) {
    CheckArgumentNonNull(condition, "condition");
    CheckArgumentNonNull(command, "command");
    return [=, isDone = true](double& time) mutable {
        do {
            if (isDone && !condition()) return true;
            isDone = command(time);
        } while (isDone);
        return false;
    };
}

CommandDelegate Commands::Repeat(int repeatCount, CommandDelegate command) {
    if (repeatCount < 1) ThrowArgumentOutOfRange("repeatCount", repeatCount, "repeatCount must be > 0.");
    CheckArgumentNonNull(command, "command");
    return [=, repeated = 0](double& time) mutable {
        while (command(time)) {
            if (++repeated < repeatCount) continue;
            repeated = 0;
            return true;
        }
        return false;
    };
}

CommandDelegate Commands::RepeatForever(CommandDelegate command) {
    CheckArgumentNonNull(command, "command");
    return [command = std::move(command)](double& time) {
        while (command(time)) {
        }
        return false;
    };
}

CommandDelegate Commands::DilateTime(double dilationAmount, CommandDelegate command) {
    if (dilationAmount <= 0) ThrowArgumentOutOfRange("dilationAmount", dilationAmount, "dilationAmount must be > 0");
    CheckArgumentNonNull(command, "command");
    return [=](double& time) {
        time *= dilationAmount;
        const bool isDone = command(time);
        time /= dilationAmount;
        return isDone;
    };
}

CommandDelegate::CommandDelegate(CommandEnumerator commands)
    : CommandDelegate(Commands::Routine([commands = std::move(commands)]() mutable { return std::move(commands); })) {}

CommandDelegate Commands::Routine(CommandRoutine command) {
    CheckArgumentNonNull(command, "command");
    struct Run {
        CommandRoutine routine;        // keeps the lambda alive, because the coroutine in `commands` may use its captures
        CommandEnumerator commands;
        CommandDelegate current;

        bool operator()(double& time) {
            if (!commands) commands = routine();
            while (true) {
                if (current && !current(time)) return false;
                current = nullptr;
                if (beforeStep) beforeStep(commands);
                if (!commands.Advance()) break;
                current = commands.GetCurrent() ? commands.GetCurrent() : WaitForFrames(1);
            }
            commands = {};
            return true;
        }
    };
    return Run{std::move(command), {}, {}};
}

CommandDelegate Commands::Routine(EngineRoutine command) {
    CheckArgumentNonNull(command, "command");
    struct Run {
        EngineRoutine start;
        Engine::Routine routine;

        bool operator()(double& time) {
            if (!routine) routine = start();
            if (routine.Step(true) && routine.Step()) {   // Step(true) continues a routine that waits for EndOfFrame
                time = 0;
                return false;
            }
            Engine::Routine ended = std::exchange(routine, {});
            ended.ThrowError();
            return true;
        }
    };
    return Run{std::move(command), {}};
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
CommandDelegate Commands::SetActive(Engine::Handle<Engine::SceneObject> gm, bool isActive) {
    return Do([=] { gm->SetActive(isActive); });
}
CommandDelegate Commands::SendMessage(Engine::Handle<Engine::SceneObject> gm, std::string eventName, std::string obj,
                                      bool requiresReceiver) {
    return Do([=] {
        if (gm->SendMessage(eventName, obj) || !requiresReceiver) return;
        Engine::Log::Error("{} has no component that takes the message {}", gm->GetPath(), eventName);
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
