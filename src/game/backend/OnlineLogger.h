#pragma once

#include <deque>
#include <exception>
#include <mutex>

#include "engine/core/Json.h"
#include "engine/scene/Component.h"

namespace Corvex {

class AWSCognitoLambda;

// Sends log entries to the backend if the configuration enables that. Entries wait for the configuration and the network,
// if necessary until the next start.
class OnlineLogger : public Engine::Component {
public:
    // These functions can be called from any thread.
    void EnqueueLog(Engine::Json log);
    void EnqueueLog(std::exception_ptr exception) { EnqueueLog(ConvertExceptionToJsonData(exception)); }

    static Engine::Json ConvertExceptionToJsonData(std::exception_ptr exception);
    static bool CheckDoNotLog(const Engine::Json& log);

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    std::deque<Engine::Json> TakeEntriesToSend();
    void Send(const Engine::Json& log);

    Engine::Handle<AWSCognitoLambda> backend;
    std::mutex locker;
    std::deque<Engine::Json> queue;
};

}  // namespace Corvex
