#include "game/backend/CloudFrontRequest.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/WebRequest.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {
namespace {

constexpr int requestTimeoutStatus = 408;   // HTTP status
// If the engine doesn't end a request at its timeout, the request fails this many seconds later.
constexpr float extraSeconds = 10;

}  // namespace

std::shared_ptr<CloudFrontRequest> CloudFrontRequest::Make(const std::string& apiUrl, const std::string& apiEndpoint,
                                                           std::string payload, std::string guid, Headers headers,
                                                           int timeout) {
    std::shared_ptr<CloudFrontRequest> request(new CloudFrontRequest);
    request->guid = std::move(guid);
    request->webRequest = Engine::WebRequest::Make("POST", fmt::format("https://{}/{}", apiUrl, apiEndpoint));
    request->webRequest->headers = std::move(headers);
    request->webRequest->body = std::move(payload);
    request->webRequest->timeout = timeout;
    request->webRequest->followsRedirects = false;   // the headers contain the player's id, which no other host may see
    return request;
}

// Sends the request. Update() then runs in each frame, in case the engine never reports the end.
void CloudFrontRequest::Send() {
    if (isSent || !webRequest) return Engine::Log::Error("A CloudFrontRequest can only be sent once.");
    isSent = true;
    secondsUntilGivingUp = webRequest->timeout + extraSeconds;
    webRequest->Send([self = shared_from_this()](Engine::WebRequest&) { self->OnTransferEnded(); });
    if (DataFramework::IsNotNull()) MainThreadDispatcher::AddCloudFrontRequest(shared_from_this());   // null while quitting
}

// Reports how the web request has ended: the answer in three events, or the failure.
void CloudFrontRequest::OnTransferEnded() {
    if (isCompleted) return;   // Update() has already given up
    const auto ended = webRequest;   // keeps the request alive if a listener calls Dispose()
    responseCode = ended->GetStatus();
    date = ended->GetDate();
    if (ended->GetResult() == Engine::WebResult::Success) {
        headersSucceeded(ended->GetResponseHeaders());
        textSucceeded(ended->GetResponse());
        dataSucceeded(ended->GetResponse());
    } else {
        const std::string& error = ended->GetError();
        failed({error.empty() ? fmt::format("HTTP status {}", responseCode) : error, responseCode, ended->GetResponse()});
    }
    EndUpdates();
}

// Lets the request fail if its answer doesn't arrive in time. Runs in each frame until this returns true, or until EndUpdates() is
// called because the answer has arrived.
bool CloudFrontRequest::Update() {
    secondsUntilGivingUp -= static_cast<float>(Engine::Clock::GetUnscaledDelta());
    if (secondsUntilGivingUp > 0) return false;
    if (!isCompleted) failed({CloudFrontException::timeoutMessage, requestTimeoutStatus, ""});
    isCompleted = true;
    return true;
}

// Marks the request as completed, so that Update() isn't called any more.
void CloudFrontRequest::EndUpdates() {
    isCompleted = true;
    if (isSent && DataFramework::IsNotNull()) MainThreadDispatcher::RemoveCloudFrontRequest(shared_from_this());
}

// Aborts the request if it is still running. Its listeners aren't called any more, not even about a failure.
void CloudFrontRequest::Dispose() {
    if (!webRequest) return;   // was already disposed
    EndUpdates();
    std::exchange(webRequest, nullptr)->Abort();
    headersSucceeded.Clear();
    textSucceeded.Clear();
    dataSucceeded.Clear();
    failed.Clear();
}

}  // namespace Corvex
