#pragma once

#include <deque>
#include <exception>
#include <mutex>

#include "engine/core/Json.h"
#include "engine/scene/Component.h"

namespace Corvex {

class AWSCognitoLambda;

// Sends what the maker should know of to the backend, one call an entry, if the configuration wants it. Entries wait for
// the configuration and the network, if need be until the next start.
class OnlineLogger : public Engine::Component {
public:
    // From any thread.
    void EnqueueLog(Engine::Json log);
    void EnqueueLog(std::exception_ptr exception) { EnqueueLog(ConvertExceptionToJsonData(exception)); }

    static Engine::Json ConvertExceptionToJsonData(std::exception_ptr exception);
    static bool CheckDoNotLog(const Engine::Json& log);

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    std::deque<Engine::Json> TakeDue();
    void Ship(const Engine::Json& log);

    Engine::Handle<AWSCognitoLambda> lambda;
    std::mutex locker;
    std::deque<Engine::Json> queue;
};

}  // namespace Corvex
