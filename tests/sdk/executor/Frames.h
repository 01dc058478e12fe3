#pragma once

#include <string>
#include <vector>

#include "engine/core/Log.h"
#include "sdk/common/executor/EngineExecutor.h"

namespace Vantor::CommonSdk {

// An executor that runs its actions only when the test calls Step().
struct Frames {
    std::shared_ptr<CommonAppBehavior> app = std::make_shared<CommonAppBehavior>();
    std::shared_ptr<EngineThread> thread = EngineThread::Create(app);
    std::shared_ptr<IExecutor> executor = std::make_shared<EngineExecutor>(thread);

    void Step() { app->onUpdate(); }
};

// Records all log messages while it exists, and turns off printing.
struct LogLines : std::vector<std::string> {
    LogLines() { Engine::Log::SetPrinting(false); }
    ~LogLines() { Engine::Log::RemoveListener(listener); }

    const int listener = Engine::Log::AddListener(
        [this](const std::string& message, const std::string&, Engine::LogType) { push_back(message); });
};

inline std::exception_ptr MakeError(const char* text) { return std::make_exception_ptr(std::runtime_error(text)); }

template <class E>
bool IsError(const std::exception_ptr& error) {
    try {
        if (error) std::rethrow_exception(error);
    } catch (const E&) {
        return true;
    } catch (...) {
    }
    return false;
}

}  // namespace Vantor::CommonSdk
