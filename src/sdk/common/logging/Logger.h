#pragma once

#include <exception>
#include <string>

#include "engine/core/Log.h"

namespace Vantor::CommonSdk {

// What one class of the SDKs has to say. Levels, filters and writers are still to come: meanwhile all of it goes to the
// engine's log.
class Logger {
public:
    explicit Logger(std::string category) : category(std::move(category)) {}

    void Error(const std::exception_ptr& error, const std::string& message) const { Error(message); }
    void Error(const std::string& message) const { Engine::Log::Error("{}: {}", category, message); }
    void Warn(const std::string& message) const { Engine::Log::Warning("{}: {}", category, message); }

private:
    std::string category;
};

class LoggerManager {
public:
    template <class T>
    static const Logger& GetLogger() {
        static const auto& logger = *new Logger(Engine::DemangleTypeName(typeid(T)));   // also for what the end still says
        return logger;
    }
};

}  // namespace Vantor::CommonSdk
