#include "sdk/analytics/AnalyticsSender.h"

#include "sdk/common/logging/Logger.h"

namespace Vantor::AnalyticsSdk {
namespace {

using namespace CommonSdk;

const Logger& log = LoggerManager::GetLogger("Vantor.AnalyticsSdk.AnalyticsSender");

// These events aren't sent to the collector. Only listeners of AnalyticsService::onEventSent get them.
constexpr std::string_view filteredSubjects[] = {"AnalyticsEvent.SocialConnect-value"};

template <class E>
bool Is(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const E&) {
        return true;
    } catch (...) {
        return false;
    }
}

}  // namespace

AnalyticsSender::AnalyticsSender(const Parts& parts)
    : parts(parts), maxMessageBoxBytes(parts.prefs.maxBytesPerMessageBox.bytes), messageStore(parts.versionInfo),
      queue(parts.folder,
            {.cacheSize = static_cast<std::size_t>(parts.prefs.messageBoxCacheSize),
             .reloadLimit = static_cast<std::size_t>(parts.prefs.messageBoxReloadLimit),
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

void AnalyticsSender::SendEvent(const SentEvent& event) {
    if (event.bytes.size() > maxMessageBoxBytes) {
        const std::string message = fmt::format(
            "An analytics event of type {} has size of {} bytes which exceeded the maximum size allowed of {} bytes.",
            event.recordName, event.bytes.size(), maxMessageBoxBytes);
        onSenderError(nullptr, message);
        log.Warn(message);
    }
    CancelTimer(idleTimer);
    if (messageStore.GetMessageBytes() + MessageStore::GetMessageBytes(event.bytes) > maxMessageBoxBytes) PrepareMessageBox();
    if (std::ranges::find(filteredSubjects, event.subject) == std::end(filteredSubjects)) {
        messageStore.EnqueueMessage(event.uuid, event.schemaId, event.subject, event.bytes);
    }
    if (messageStore.GetQueuedMessagesCount() > 0) ResetTimers();
}

void AnalyticsSender::ResetTimers() {
    const auto cutAfter = [&](std::chrono::milliseconds time) {
        return IFuture<>(parts.executor->Execute(time.count(), [weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->PrepareMessageBox();
        }));
    };
    if (!maxTimer) maxTimer = cutAfter(parts.prefs.maxTimeBetweenSend);
    if (!idleTimer) idleTimer = cutAfter(parts.prefs.idleSendTimeout);
}

void AnalyticsSender::CancelTimer(IFuture<>& timer) {
    if (const auto running = std::exchange(timer, {})) running.Cancel();
}

void AnalyticsSender::PrepareMessageBox(bool requeue) {
    CancelTimer(idleTimer);
    CancelTimer(maxTimer);
    if (const Box box = messageStore.CreateMessageBox(maskIpAddress)) {
        queue.Enqueue(box);
        onMessageBoxQueued();
    } else if (!requeue) {
        return;
    }
    TrySendNextMessageBox();
}

void AnalyticsSender::TrySendNextMessageBox() {
    const Box box = queue.Peek();
    if (!box || box->isInflight) return;
    box->isInflight = true;
    log.Trace([&] { return fmt::format("Sending MessageBox {} of size {} bytes", box->id, box->avroBytes->size()); });
    HttpRequest<> request{
        .method = HttpRequestMethod::POST,
        .uri = parts.endpoint,
        .headers = {{"Content-Type", fmt::format("x-vantor-avro/{}", vn::analytics::event::MessageBox::schemaId)}},
        .body = box->avroBytes,
        .isLoggingDisabled = true,   // boxes can contain push tokens and receipts
    };
    if (parts.mode == AnalyticsCollectorMode::Pink) request.headers["X-Vantor-Collector"] = "pink";
    const std::weak_ptr weak = weak_from_this();
    parts.httpService->Request(request)
        .Then([weak, box](const HttpResponse<>& response) {
            if (const auto self = weak.lock()) self->OnAnswer(box, response.statusCode);
        })
        .Catch([weak, box](const std::exception_ptr& error) {
            if (const auto self = weak.lock()) self->OnFailure(box, error);
        });
}

void AnalyticsSender::OnAnswer(const Box& box, int answer) {
    const bool isDelivered = answer >= 200 && answer < 300, isRefused = answer >= 400 && answer < 500;
    if (!isDelivered && !isRefused) {
        log.Trace([&] { return fmt::format("MessageBox {} not sent: {}!", box->id, answer); });
        return Requeue(box);
    }
    box->isInflight = false;
    if (isRefused) {
        log.Warn(fmt::format("Analytics bad request: MessageBox {} of size {} bytes, status {}", box->id,
                             box->avroBytes->size(), answer));
    } else {
        log.Trace([&] { return "MessageBox " + box->id + " successfully delivered!"; });
    }
    queue.Remove(box);
    status.SetNetwork(AnalyticsStatusNetwork::Up);
    TrySendNextMessageBox();
}

void AnalyticsSender::OnFailure(const Box& box, const std::exception_ptr& error) {
    if (!box->isInflight) return;   // OnAnswer() has already handled the box, but threw an error after that
    log.Trace([&] { return fmt::format("MessageBox {} not sent: {}!", box->id, Engine::DescribeError(error)); });
    const bool isTimeout = Is<HttpServiceTimeoutException>(error) && !Is<HttpServiceOfflineException>(error);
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
