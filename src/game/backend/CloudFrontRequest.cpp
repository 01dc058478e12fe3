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

// Prepares a web request that calls a function of the game's server. `apiEndpoint` is the function's path, `payload` contains its
// parameters, and `guid` identifies the call in reports for analytics. The timeout is in seconds. Call Send() to send the request.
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

// Called when the server has answered, or the connection has failed. Raises events for callers that wait for the answer. Each part
// of the answer has its own event, because a caller may only need its text or its headers.
void CloudFrontRequest::OnTransferEnded() {
    if (isCompleted) return;   // the answer comes too late: Update() has already reported a timeout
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
