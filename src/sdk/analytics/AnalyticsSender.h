#pragma once

#include "sdk/analytics/AnalyticsSettings.h"
#include "sdk/analytics/store/MessageBoxQueue.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/IHttpService.h"

namespace Vantor::AnalyticsSdk {

// An event that is being sent. Listeners of AnalyticsService::onEventSent get this record.
struct SentEvent {
    vn::analytics::event::UUID uuid;
    const std::string& recordName;   // for example "RoundEnd"
    int schemaId = 0;
    const std::string& subject;
    std::string bytes;
};

// Collects events in message boxes, and sends the boxes to the collector one after the other. A box is closed when no
// event has come for a while, when its first event has waited too long, or before it gets too large. Closed boxes stay
// in the queue, and therefore on disk, until the collector has responded. If sending a box fails, it is sent again when
// another box is closed, or at the next start.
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

    void Start();                                 // sends the boxes that earlier runs of the game have left
    void SendEvent(const SentEvent& event);
    // Closes the current box, and sends the next box in the queue. If the current box is empty, this does nothing, unless
    // `sendAnyway` is true.
    void PrepareMessageBox(bool sendAnyway = false);

    bool maskIpAddress = false;                   // only applies to boxes that are closed later
    AnalyticsStatus status;

    Engine::Event<> onMessageBoxQueued;
    Engine::Event<std::exception_ptr, const std::string&> onSenderError;

private:
    using Box = MessageBoxQueue::Box;

    void StartTimers();
    void CancelTimer(CommonSdk::IFuture<>& timer);
    bool QueueNewEvents();
    void TrySendNextMessageBox();
    CommonSdk::HttpRequest<> MakeRequest(const AvroMessageBox& box) const;
    void OnAnswer(const Box& box, int statusCode);
    void OnFailure(const Box& box, const std::exception_ptr& error);
    void Requeue(const Box& box);

    const Parts parts;
    const std::size_t maxMessageBoxBytes;
    MessageStore messageStore;
    MessageBoxQueue queue;
    CommonSdk::IFuture<> idleTimer, maxTimer;     // close the current box when they end; null while the box is empty
};

}  // namespace Vantor::AnalyticsSdk
