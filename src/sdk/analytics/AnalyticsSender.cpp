#include "sdk/analytics/AnalyticsSender.h"

#include "sdk/common/logging/Logger.h"

namespace Vantor::AnalyticsSdk {
namespace {

using namespace CommonSdk;

const Logger& log = LoggerManager::GetLogger("Vantor.AnalyticsSdk.AnalyticsSender");

// These events never leave the phone. Only listeners of AnalyticsService::onEventSent get them.
constexpr std::string_view filteredSubjects[] = {"AnalyticsEvent.SocialConnect-value"};

// Tells whether an exception is an E, or derived from E.
template <class E>
bool IsException(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const E&) {
        return true;
    } catch (...) {
        return false;
    }
}

}  // namespace

// Sends analytics events to the server in packets, the "message boxes". `messageStore` collects the events of the next box. `queue`
// keeps the finished boxes on disk until the server has received them, and writes into `status` whether it has space for more.
AnalyticsSender::AnalyticsSender(const Parts& parts)
    : parts(parts), maxMessageBoxBytes(parts.prefs.maxBytesPerMessageBox.bytes), messageStore(parts.versionInfo),
      queue(parts.folder,
            {.cacheSize = static_cast<std::size_t>(parts.prefs.messageBoxCacheSize),       // boxes in memory
             .reloadLimit = static_cast<std::size_t>(parts.prefs.messageBoxReloadLimit),   // boxes to read from disk at a time
             .maxStorageBytes = parts.prefs.maxStorage.bytes},
            status) {
    queue.onQueueError.Add([this](const std::exception_ptr& error, const std::string& message) {
        onSenderError(error, message);
    });
}

AnalyticsSender::~AnalyticsSender() {
    CancelTimer(idleTimer);
    CancelTimer(maxTimer);
}

void AnalyticsSender::Start() {
    queue.Start();
    TrySendNextMessageBox();
}

// Adds an analytics event to the current "message box". This is a packet of events, which is sent when it is full, or after a short
// time.
void AnalyticsSender::SendEvent(const SentEvent& event) {
    if (event.bytes.size() > maxMessageBoxBytes) {
        const std::string message = fmt::format(
            "An analytics event of type {} has size of {} bytes which exceeded the maximum size allowed of {} bytes.",
            event.recordName, event.bytes.size(), maxMessageBoxBytes);
        onSenderError(nullptr, message);
        log.Warn(message);   // the event is sent anyway, and only dropped if that takes too long, see OnFailure()
    }
    CancelTimer(idleTimer);   // measures the time since the last event, so StartTimers() starts it again
    const std::size_t bytesWithEvent = messageStore.GetMessageBytes() + MessageStore::GetMessageBytes(event.bytes);
    if (bytesWithEvent > maxMessageBoxBytes) PrepareMessageBox();   // sends the current box, so that the event goes into a new one
    // A few events never leave the phone. They are only meant for other parts of the program, which AnalyticsService informs.
    const bool staysOnPhone = std::ranges::find(filteredSubjects, event.subject) != std::end(filteredSubjects);
    if (!staysOnPhone) messageStore.EnqueueMessage(event.uuid, event.schemaId, event.subject, event.bytes);
    const bool isBoxEmpty = messageStore.GetQueuedMessagesCount() == 0;
    if (!isBoxEmpty) StartTimers();
}

// Called after each analytics event. Events are collected in a packet, the "message box". The packet is sent when one of two timers
// ends: `maxTimer` measures the time since its first event. `idleTimer` measures the time since the last event, because SendEvent()
// cancels it each time.
void AnalyticsSender::StartTimers() {
    const auto sendBoxAfter = [&](std::chrono::milliseconds time) {
        return IFuture<>(parts.executor->Execute(time.count(), [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->PrepareMessageBox();
        }));
    };
    if (!maxTimer) maxTimer = sendBoxAfter(parts.prefs.maxTimeBetweenSend);
    if (!idleTimer) idleTimer = sendBoxAfter(parts.prefs.idleSendTimeout);
}

void AnalyticsSender::CancelTimer(IFuture<>& timer) {
    if (const auto running = std::exchange(timer, {})) running.Cancel();
}

// Analytics events aren't sent one by one, but in packets, the "message boxes". Called when the new events are enough for a packet,
// or have waited long enough. Adds them to the queue as one message box, and sends the first box of the queue. With `sendAnyway`,
// also sends a box if there are no new events, because older boxes may still be in the queue.
void AnalyticsSender::PrepareMessageBox(bool sendAnyway) {
    CancelTimer(idleTimer);   // both timers would call this function later
    CancelTimer(maxTimer);
    const bool hasNewEvents = QueueNewEvents();
    if (hasNewEvents || sendAnyway) TrySendNextMessageBox();
}

// Packs all new events into one message box, and adds this packet to the queue of those that wait to be sent. Returns false if
// there are no new events.
bool AnalyticsSender::QueueNewEvents() {
    const Box box = messageStore.CreateMessageBox(maskIpAddress);
    if (!box) return false;
    queue.Enqueue(box);
    onMessageBoxQueued();
    return true;
}

// Analytics events are sent in packets, the "message boxes". Sends the first box of the queue, unless it is already being sent. The
// box stays in the queue until the server has received it. Then OnAnswer() sends the next one.
void AnalyticsSender::TrySendNextMessageBox() {
    const Box box = queue.Peek();
    if (!box || box->isInflight) return;
    box->isInflight = true;   // until OnAnswer() or OnFailure() is called
    log.Trace([&] { return fmt::format("Sending MessageBox {} of size {} bytes", box->id, box->avroBytes->size()); });
    const std::weak_ptr weak = weak_from_this();
    parts.httpService->Request(MakeRequest(*box))
        .Then([weak, box](const HttpResponse<>& response) {
            if (const auto self = weak.lock()) self->OnAnswer(box, response.statusCode);
        })
        .Catch([weak, box](const std::exception_ptr& error) {
            if (const auto self = weak.lock()) self->OnFailure(box, error);
        });
}

// Creates the request that sends a packet of analytics events (a "message box") to the server.
HttpRequest<> AnalyticsSender::MakeRequest(const AvroMessageBox& box) const {
    HttpRequest<> request{
        .method = HttpRequestMethod::POST,
        .uri = parts.endpoint,
        .headers = {{"Content-Type", fmt::format("x-vantor-avro/{}", vn::analytics::event::MessageBox::schemaId)}},
        .body = box.avroBytes,
        .isLoggingDisabled = true,   // the events can contain secrets, such as receipts
    };
    if (parts.mode == AnalyticsCollectorMode::Pink) request.headers["X-Vantor-Collector"] = "pink";   // marks test events
    return request;
}

// Called when the server has responded to a message box, which is a packet of analytics events.
void AnalyticsSender::OnAnswer(const Box& box, int statusCode) {
    const bool isDelivered = statusCode >= 200 && statusCode < 300, isRefused = statusCode >= 400 && statusCode < 500;
    if (!isDelivered && !isRefused) {   // the server has a problem, so the box is sent again later
        log.Trace([&] { return fmt::format("MessageBox {} not sent: {}!", box->id, statusCode); });
        return Requeue(box);
    }
    // The box leaves the queue even if the server has refused it, because the server would refuse it again.
    box->isInflight = false;
    if (isRefused) {
        log.Warn(fmt::format("Analytics bad request: MessageBox {} of size {} bytes, status {}", box->id,
                             box->avroBytes->size(), statusCode));
    } else {
        log.Trace([&] { return "MessageBox " + box->id + " successfully delivered!"; });
    }
    queue.Remove(box);
    status.SetNetwork(AnalyticsStatusNetwork::Up);
    TrySendNextMessageBox();
}

// Called if a packet of analytics events (a "message box") couldn't be sent, for example because the phone is offline. It is sent
// again later. But if a timeout shows that the packet is too large, it is dropped, because it would fail again.
void AnalyticsSender::OnFailure(const Box& box, const std::exception_ptr& error) {
    // OnAnswer() can throw an error after it has handled the box. Then there is nothing left to do.
    const bool isAlreadyHandled = !box->isInflight;
    if (isAlreadyHandled) return;
    log.Trace([&] { return fmt::format("MessageBox {} not sent: {}!", box->id, Engine::DescribeError(error)); });
    // If the phone is offline, the exception is derived from the one for timeouts, but says nothing about the size of the box.
    const bool isTimeout = IsException<HttpServiceTimeoutException>(error) && !IsException<HttpServiceOfflineException>(error);
    if (isTimeout && box->avroBytes->size() > maxMessageBoxBytes) {
        log.Warn(fmt::format("MessageBox of size {} timed-out on send. It is being dropped because it exceeds the maximum "
                             "MessageBox size of {}.", box->avroBytes->size(), maxMessageBoxBytes));
        box->isInflight = false;
        return queue.Remove(box);
    }
    if (!isTimeout) log.Warn(error, "An error occurred sending an event");
    Requeue(box);
}

void AnalyticsSender::Requeue(const Box& box) {
    box->isInflight = false;
    status.SetNetwork(AnalyticsStatusNetwork::Down);
    queue.Enqueue(box);
}

}  // namespace Vantor::AnalyticsSdk
