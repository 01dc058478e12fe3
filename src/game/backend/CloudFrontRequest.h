#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "engine/core/Event.h"
#include "engine/scene/Routine.h"
#include "game/backend/CloudFrontException.h"
#include "game/foundation/hub/MainThreadDispatcher.h"

namespace Engine {
class WebRequest;
}

namespace Corvex {

// A call of a backend function. It ends with exactly one answer or failure. If the engine doesn't report its end, the
// request fails 10 seconds after its timeout.
class CloudFrontRequest : public ICloudFrontRequest, public std::enable_shared_from_this<CloudFrontRequest> {
public:
    using Headers = std::map<std::string, std::string>;

    static std::shared_ptr<CloudFrontRequest> Make(const std::string& apiUrl, const std::string& apiEndpoint,
                                                   std::string payload, std::string guid, Headers headers,
                                                   int timeout);   // in seconds

    void Send();
    bool Update() override;
    void Dispose();   // aborts the request without calling any listener

    const std::string& GetGuid() const { return guid; }
    bool IsCompleted() const { return isCompleted; }
    int GetResponseCode() const { return responseCode; }
    const std::optional<Engine::UtcTime>& GetDate() const { return date; }   // date of the answer, according to the backend's clock

    // If the request succeeds, the first three events are raised in this order.
    Engine::Event<const Headers&> headersSucceeded;
    Engine::Event<const std::string&> textSucceeded, dataSucceeded;
    Engine::Event<const CloudFrontException&> failed;

private:
    CloudFrontRequest() = default;

    void OnTransferEnded();
    void EndUpdates();

    std::string guid;
    std::shared_ptr<Engine::WebRequest> webRequest;   // null after Dispose()
    int responseCode = 0;
    std::optional<Engine::UtcTime> date;
    float secondsUntilGivingUp = 0;
    bool isSent = false, isCompleted = false;
};

// Lets a routine wait for a request: `co_await CloudFrountRequestExtension::Wait(request);`
class CloudFrountRequestExtension {
public:
    static Engine::Until Wait(std::shared_ptr<const CloudFrontRequest> cfr) {
        return {[cfr] { return !cfr || cfr->IsCompleted(); }};
    }
};

}  // namespace Corvex
