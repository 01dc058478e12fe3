#pragma once

#include "sdk/analytics/AnalyticsSettings.h"
#include "sdk/analytics/store/MessageBoxQueue.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/IHttpService.h"

namespace Vantor::AnalyticsSdk {

// An event on its way: what observers hear of it.
struct SentEvent {
    vn::analytics::event::UUID uuid;
    const std::string& recordName;   // "RoundEnd"
    int schemaId = 0;
    const std::string& subject;
    std::string bytes;
};

// Puts events into boxes, and posts these to the collector, one after the other. A box is cut once no event has come for a
// while, when the first one has waited too long, or when it would grow too large. It stays in the queue, and so on the disk,
// until the collector has answered; after a failure the next box, or the next start, takes it along.
class AnalyticsSender : public std::enable_shared_from_this<AnalyticsSender> {
public:
    struct Parts {
        CommonSdk::Uri endpoint;
        AnalyticsCollectorMode mode = AnalyticsCollectorMode::Production;
        std::shared_ptr<CommonSdk::IHttpService> httpService;
        std::shared_ptr<CommonSdk::IExecutor> executor;
        std::filesystem::path folder;
        vn::analytics::event::VersionInfo versionInfo;
        AnalyticsPrefs prefs;
    };
    explicit AnalyticsSender(const Parts& parts);
    ~AnalyticsSender();

    void Start();                                 // sends what earlier runs have left
    void SendEvent(const SentEvent& event);
    void PrepareMessageBox(bool requeue = false);   // cuts a box now; or sends an older one, if there is nothing to cut

    bool maskIpAddress = false;                   // in the boxes to come
    AnalyticsStatus status;

    Engine::Event<> onMessageBoxQueued;
    Engine::Event<std::exception_ptr, const std::string&> onSenderError;

private:
    using Box = MessageBoxQueue::Box;

    void ResetTimers();
    void CancelTimer(CommonSdk::IFuture<>& timer);
    void TrySendNextMessageBox();
    void OnAnswer(const Box& box, int status);
    void OnFailure(const Box& box, const std::exception_ptr& error);
    void Requeue(const Box& box);

    const Parts parts;
    const std::size_t maxMessageBoxBytes;
    MessageStore messageStore;
    MessageBoxQueue queue;
    CommonSdk::IFuture<> idleTimer, maxTimer;     // while there are open events
};

}  // namespace Vantor::AnalyticsSdk
