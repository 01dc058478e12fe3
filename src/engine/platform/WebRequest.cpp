#include "engine/platform/WebRequest.h"

#include <curl/curl.h>

#include <algorithm>
#include <fstream>
#include <optional>
#include <ranges>
#include <vector>

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/core/Strings.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

constexpr long maxRedirects = 5;
constexpr std::size_t partSize = 1 << 15;   // maximum number of bytes that a local service delivers at once

bool IsRedirect(long status) { return status / 100 == 3 && status != 300 && status != 304; }

bool HasControlCharacter(std::string_view text) {
    return std::ranges::any_of(text, [](unsigned char character) { return character < ' ' && character != '\t'; });
}

}  // namespace

// Returns the number of bytes in the answer. They are in `body`, or in a file from `offsetInFile` on.
std::size_t WebAnswer::GetSize() const {
    if (file.empty()) return body.size();
    std::error_code error;
    const auto size = std::filesystem::file_size(file, error);
    return error || size < offsetInFile ? 0 : size - offsetInFile;
}

// Returns a part of an answer: `count` bytes, beginning at the byte `from`. Returns fewer bytes if the answer ends before that, or
// if it can't be read.
std::string WebAnswer::Read(std::size_t from, std::size_t count) const {
    const bool isInFile = !file.empty();   // for large answers, which needn't be in memory as a whole
    if (!isInFile) return body.substr(from, count);
    std::string part(count, '\0');
    std::ifstream stream(file, std::ios::binary);
    stream.seekg(static_cast<std::streamoff>(offsetInFile + from));
    stream.read(part.data(), static_cast<std::streamsize>(count));
    part.resize(static_cast<std::size_t>(stream.gcount()));
    return part;
}

struct WebRequest::Transfer {
    CURL* curl = curl_easy_init();
    curl_slist* headers = nullptr;
    std::optional<CURLcode> curlResult;   // empty while the request is in progress
    int sentInFrame = 0;
    bool areHeadersComplete = true;

    // Only for requests to local services: see WebRequest::Serve().
    std::function<WebAnswer()> askService;   // null after the call
    std::optional<WebAnswer> localAnswer;    // the service's answer, which is delivered step by step
    std::size_t deliveredBytes = 0;
    double sentTime = Clock::GetRealtime();

    ~Transfer() {
        curl_easy_cleanup(curl);
        curl_slist_free_all(headers);
    }
};

// All requests in progress. They are processed on the main thread, once per frame.
class WebRequests {
public:
    std::map<std::string, WebService> services;   // by the beginning of the URL
    std::weak_ptr<void> networkBlock;   // exists while BlockRequests() is in effect
    std::string trusted;

    static WebRequests& Get() {
        static auto& requests = *new WebRequests;
        return requests;
    }

    // Starts a web request. Its callback is called in a later frame, even if the request fails at once.
    void Add(std::shared_ptr<WebRequest> request) {
        request->transfer = std::make_shared<WebRequest::Transfer>();
        WebRequest::Transfer& transfer = *request->transfer;
        transfer.sentInFrame = Clock::GetFrame();
        const bool isBlocked = !networkBlock.expired();   // BlockRequests() simulates that there is no network
        if (isBlocked) {
            transfer.curlResult = CURLE_COULDNT_CONNECT;
        } else {
            transfer.askService = FindService(*request);   // a part of this program may answer instead of a server
            if (!transfer.askService) SendToServer(*request);
        }
        running.push_back(std::move(request));
    }

private:
    WebRequests() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi = curl_multi_init();
        World::Get().inputPhase.Add([this] { Step(); });
    }

    // Sends a request with the library curl, which works in the background.
    void SendToServer(WebRequest& request) {
        if (SetUp(request)) {
            curl_multi_add_handle(multi, request.transfer->curl);
        } else {
            request.transfer->curlResult = CURLE_URL_MALFORMAT;   // the URL or a header is invalid
        }
    }

    // Some URLs are served by a part of this program (a local service) instead of a server, for example in tests. Returns a
    // function that asks the service for its answer to this request. If the URL has no such service, the function is empty.
    std::function<WebAnswer()> FindService(const WebRequest& request) const {
        for (auto& [beginning, service] : services | std::views::reverse) {   // the longest matching beginning comes first
            if (!request.url.starts_with(beginning)) continue;
            const std::string path = request.url.substr(beginning.size());
            // The function may refer to `request`, because only the request itself stores it.
            return [&request, service, path] { return service(request, path); };
        }
        return {};
    }

    // Called once for each request that a local service answers, instead of a server.
    static void AskService(WebRequest::Transfer& transfer) {
        transfer.localAnswer = WebAnswer{.isCut = true};   // in case the service throws
        Guard([&] { transfer.localAnswer = transfer.askService(); }, "in a local web service");
        transfer.askService = nullptr;
    }

    // Some requests are answered by a part of this program (a local service) instead of a server. This function is called for them
    // in each frame, until they have a result. The service can simulate a bad connection: one that is slow, or that breaks before
    // the whole answer has arrived.
    static void AnswerLocally(WebRequest& request) {
        WebRequest::Transfer& transfer = *request.transfer;
        if (transfer.askService) AskService(transfer);
        const WebAnswer& answer = *transfer.localAnswer;
        // The connection can break before the answer (isCut), or after a part of it (cutAfter).
        const std::size_t wholeSize = answer.GetSize();
        const std::size_t arrivingSize = answer.isCut ? 0 : std::min(wholeSize, answer.cutAfter);
        const bool breaksConnection = answer.isCut || arrivingSize < wholeSize;

        const double transferSeconds = answer.bytesPerSecond > 0 ? static_cast<double>(arrivingSize) / answer.bytesPerSecond : 0;
        const double passedSeconds = Clock::GetRealtime() - transfer.sentTime;
        // An answer that is fast enough is also accepted if this frame comes after the timeout.
        const bool isTooSlow = request.timeout > 0 && answer.delay + transferSeconds >= request.timeout;
        if (isTooSlow && passedSeconds >= request.timeout) {
            transfer.curlResult = CURLE_OPERATION_TIMEDOUT;
            return;
        }
        if (passedSeconds < answer.delay) return;   // nothing has arrived yet

        const double arrivedShare = transferSeconds > 0 ? std::min((passedSeconds - answer.delay) / transferSeconds, 1.0) : 1;
        const auto arrivedSize = static_cast<std::size_t>(static_cast<double>(arrivingSize) * arrivedShare);
        if (!DeliverUntil(request, arrivedSize)) {
            transfer.curlResult = CURLE_PARTIAL_FILE;   // the answer is in a file that was deleted meanwhile
            return;
        }
        request.progress = static_cast<float>(arrivedShare);
        if (arrivedShare < 1) return;
        request.date = answer.date;
        transfer.curlResult = breaksConnection ? CURLE_GOT_NOTHING : CURLE_OK;   // callers can't distinguish connection errors
    }

    // A local service can simulate a slow connection, over which its answer arrives little by little. Passes on the bytes that have
    // arrived since the last call. `arrivedBytes` counts all of them, from the beginning of the answer. Returns false if the answer
    // is in a file that was deleted meanwhile.
    static bool DeliverUntil(WebRequest& request, std::size_t arrivedBytes) {
        WebRequest::Transfer& transfer = *request.transfer;
        const WebAnswer& answer = *transfer.localAnswer;
        while (transfer.deliveredBytes < arrivedBytes) {
            const std::size_t count = std::min(arrivedBytes - transfer.deliveredBytes, partSize);
            const std::string part = answer.Read(transfer.deliveredBytes, count);
            if (part.empty()) return false;
            AddToResponse(request, part, answer.status);
            transfer.deliveredBytes += part.size();
        }
        return true;
    }

    // Called when a part of an answer has arrived. Some requests have a callback `receives` for such parts, for example to write a
    // large file step by step. For all other requests, the parts are put together.
    static void AddToResponse(WebRequest& request, std::string_view part, long status) {
        const bool isErrorPage = status >= 400;   // not what the callback has asked for
        if (request.receives && !isErrorPage) {
            request.status = static_cast<int>(status);   // the callback can read it
            Guard([&] { request.receives(part); }, "in WebRequest::receives");
        } else {
            request.response += part;
        }
    }

    // Lists the headers of a request for curl, the library that sends it. Returns false if one of them is invalid.
    static bool ListHeaders(const WebRequest& request, curl_slist*& list) {
        list = curl_slist_append(list, "Expect:");         // sends large bodies at once, without asking the server first
        list = curl_slist_append(list, "Content-Type:");   // removes curl's default type; request.headers may set another
        for (auto& [name, value] : request.headers) {
            // A line break in a value could add another header.
            if (HasControlCharacter(name) || HasControlCharacter(value)) return false;
            const std::string line = value.empty() ? name + ";" : name + ": " + value;   // curl needs ";" for an empty value
            list = curl_slist_append(list, line.c_str());
        }
        return true;
    }

    // Prepares a request for curl, the library that sends it. Returns false if the URL or a header is invalid.
    bool SetUp(WebRequest& request) const {
        if (!ListHeaders(request, request.transfer->headers)) return false;
        CURL* const curl = request.transfer->curl;
        const auto set = [&](CURLoption option, auto value) {
            return curl_easy_setopt(curl, option, value) == CURLE_OK;
        };
        set(CURLOPT_HTTPHEADER, request.transfer->headers);
        set(CURLOPT_PRIVATE, &request);   // Step() gets the request back when it has ended
        set(CURLOPT_NOSIGNAL, 1L);        // curl's signals aren't safe in a program with several threads
        set(CURLOPT_QUICK_EXIT, 1L);      // after a timeout, don't wait for an unfinished DNS lookup
        set(CURLOPT_FOLLOWLOCATION, request.followsRedirects ? 1L : 0L);
        set(CURLOPT_MAXREDIRS, maxRedirects);
        // After these redirects, a POST request stays one. After a 303, it becomes a GET request.
        set(CURLOPT_POSTREDIR, static_cast<long>(CURL_REDIR_POST_301 | CURL_REDIR_POST_302));
        // Allow a compressed answer, which curl unpacks. Requests with a callback for parts of the answer are for large files, and
        // these are usually compressed already.
        set(CURLOPT_ACCEPT_ENCODING, request.receives ? "identity" : "gzip");
        set(CURLOPT_TIMEOUT, static_cast<long>(request.timeout));
        if (!trusted.empty()) set(CURLOPT_CAINFO, trusted.c_str());   // only accept servers with these certificates
        set(CURLOPT_WRITEFUNCTION, &ReceiveBody);
        set(CURLOPT_WRITEDATA, &request);
        set(CURLOPT_HEADERFUNCTION, &ReceiveHeader);
        set(CURLOPT_HEADERDATA, &request);
        if (request.method == "HEAD") {
            set(CURLOPT_NOBODY, 1L);
        } else if (request.method != "GET" || !request.body.empty()) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
            set(CURLOPT_POSTFIELDS, request.body.data());
            // Requests with a body are POST requests, unless we say otherwise.
            if (request.method != "POST") set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
        }
        const char* const next = request.url.starts_with("https:") ? "https" : "http,https";   // never from https to http
        return set(CURLOPT_PROTOCOLS_STR, "http,https") && set(CURLOPT_REDIR_PROTOCOLS_STR, next) &&
               set(CURLOPT_URL, request.url.c_str());
    }

    // Curl, the library that sends web requests, calls this with each part of an answer when it arrives. The result must be `size`.
    // Otherwise curl ends the request. The unnamed parameter is always 1.
    static std::size_t ReceiveBody(char* data, std::size_t, std::size_t size, void* receiver) {
        WebRequest& request = *static_cast<WebRequest*>(receiver);
        // The status tells AddToResponse() whether this is the requested content or an error page.
        long status = 0;
        curl_easy_getinfo(request.transfer->curl, CURLINFO_RESPONSE_CODE, &status);
        AddToResponse(request, {data, size}, status);
        const bool isTooLarge = request.response.size() > request.maxBytes;
        return isTooLarge ? 0 : size;
    }

    // Curl, the library that sends web requests, calls this with each line that comes before the body of an answer: at first the
    // status, such as "HTTP/1.1 200 OK", then headers, such as "Date: …", and at last an empty line. The unnamed parameter is
    // always 1.
    static std::size_t ReceiveHeader(char* data, std::size_t, std::size_t size, void* receiver) {
        WebRequest& request = *static_cast<WebRequest*>(receiver);
        const std::string_view line(data, size);
        if (Trim(line).empty()) request.transfer->areHeadersComplete = true;   // more headers can follow after the body
        if (line.starts_with("HTTP/")) {
            // A request gets several answers if the server redirects it to other URLs. Only the headers of the last one count.
            request.responseHeaders.clear();
            request.transfer->areHeadersComplete = false;
        }
        const auto colon = line.find(':');
        if (colon != std::string_view::npos) AddHeader(request, ToLower(line.substr(0, colon)), Trim(line.substr(colon + 1)));
        return size;   // otherwise, curl would end the request
    }

    // Stores a header of the server's answer. `name` has lower-case letters.
    static void AddHeader(WebRequest& request, const std::string& name, std::string_view text) {
        const std::string& value = request.responseHeaders[name] = text;
        if (name == "date") {
            const std::time_t date = curl_getdate(value.c_str(), nullptr);
            if (date != -1) request.date = UtcTime(std::chrono::seconds(date));
        }
    }

    // Asks curl, the library that sends web requests, which of them have ended. Stores their results.
    void StoreResultsOfCurl() {
        int messagesLeft = 0;
        while (const CURLMsg* message = curl_multi_info_read(multi, &messagesLeft)) {
            if (message->msg != CURLMSG_DONE) continue;
            WebRequest* request = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
            const bool wasAborted = request->transfer->curlResult.has_value();   // Abort() has set the result
            if (wasAborted) continue;
            // Curl accepts an answer that was cut within its headers.
            const bool isCut = message->data.result == CURLE_OK && !request->transfer->areHeadersComplete;
            request->transfer->curlResult = isCut ? CURLE_PARTIAL_FILE : message->data.result;
        }
    }

    // Called at the beginning of each frame. Continues all web requests, and calls the callbacks of those that have ended.
    void Step() {
        if (running.empty()) return;
        int runningInCurl = 0;
        curl_multi_perform(multi, &runningInCurl);   // sends and receives as much as possible without waiting
        StoreResultsOfCurl();
        const auto now = running;   // a copy, because callbacks may send new requests
        for (auto& request : now) {
            const auto& transfer = *request->transfer;
            if (transfer.sentInFrame == Clock::GetFrame()) continue;   // callers expect the result in a later frame
            const bool isLocal = transfer.askService || transfer.localAnswer;   // answered by this program instead of a server
            if (isLocal && !transfer.curlResult) AnswerLocally(*request);
            if (transfer.curlResult) {   // the request has ended
                std::erase(running, request);
                Complete(*request);
            } else {
                ShowProgress(*request);
            }
        }
    }

    // Updates how much of the answer has arrived, if the server has sent its size.
    static void ShowProgress(WebRequest& request) {
        curl_off_t size = 0, received = 0;
        curl_easy_getinfo(request.transfer->curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
        curl_easy_getinfo(request.transfer->curl, CURLINFO_SIZE_DOWNLOAD_T, &received);
        if (size > 0) request.progress = std::min(1.0f, static_cast<float>(received) / static_cast<float>(size));
    }

    // Returns false if the code that has sent the request finds the answer invalid, or if its check fails with an exception.
    static bool IsAccepted(const WebRequest& request) {
        if (!request.accepts) return true;
        bool isAccepted = false;
        Guard([&] { isAccepted = request.accepts(request.response); });
        return isAccepted;
    }

    // Called when a request has ended. Sets its result, and calls its callback.
    void Complete(WebRequest& request) {
        const auto transfer = std::exchange(request.transfer, nullptr);   // the request isn't running any more
        long status = 0;
        curl_easy_getinfo(transfer->curl, CURLINFO_RESPONSE_CODE, &status);
        // A part of this program has answered (a local service) instead of a server, so curl doesn't know the status.
        if (transfer->localAnswer) status = transfer->localAnswer->status;
        curl_multi_remove_handle(multi, transfer->curl);

        const CURLcode result = *transfer->curlResult;
        if (result != CURLE_OK) {
            request.result = WebResult::ConnectionError;
            request.error = curl_easy_strerror(result);
            status = 0;
            request.response.clear();   // it may be incomplete
        } else if (status >= 400 || (IsRedirect(status) && !request.followsRedirects)) {
            request.result = WebResult::ProtocolError;
        } else {
            // The code that has sent the request can check the contents of the answer.
            request.result = IsAccepted(request) ? WebResult::Success : WebResult::DataError;
        }
        request.status = static_cast<int>(status);
        request.progress = 1;
        const auto completed = std::exchange(request.completed, nullptr);
        if (completed) Guard([&] { completed(request); }, "in a web request's callback");
    }

    CURLM* multi;
    std::vector<std::shared_ptr<WebRequest>> running;
};

std::shared_ptr<WebRequest> WebRequest::Make(std::string method, std::string url) {
    std::shared_ptr<WebRequest> request(new WebRequest);
    request->method = std::move(method);
    request->url = std::move(url);
    return request;
}

std::string WebRequest::GetHeader(const std::string& name) const {
    const auto found = headers.find(name);
    return found != headers.end() ? found->second : std::string();
}

// From now on, a local service answers all requests to URLs with this beginning. Returns the service that did this before.
WebService WebRequest::Serve(const std::string& beginning, WebService service) {
    return std::exchange(WebRequests::Get().services[beginning], std::move(service));
}

// As long as the result exists, all new requests fail as if there were no network.
std::shared_ptr<void> WebRequest::BlockRequests() {
    auto& networkBlock = WebRequests::Get().networkBlock;
    std::shared_ptr<void> block = networkBlock.lock();
    if (!block) networkBlock = block = std::make_shared<bool>();   // the value doesn't matter
    return block;
}

void WebRequest::TrustOnly(const std::string& certificates) { WebRequests::Get().trusted = certificates; }

// Sends the request. The callback is called in a later frame, when the request has succeeded or failed.
void WebRequest::Send(std::function<void(WebRequest&)> newCompleted) {
    if (transfer || IsDone()) {
        Log::Warning("a web request can only be sent once");
        return;
    }
    completed = std::move(newCompleted);
    WebRequests::Get().Add(shared_from_this());
}

void WebRequest::Abort() {
    if (transfer && !transfer->curlResult) transfer->curlResult = CURLE_ABORTED_BY_CALLBACK;
}

}  // namespace Engine
