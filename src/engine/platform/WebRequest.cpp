#include "engine/platform/WebRequest.h"

#include <curl/curl.h>

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/core/Strings.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

constexpr long mostRedirects = 5;

bool HasControlCharacter(std::string_view text) {
    return std::ranges::any_of(text, [](unsigned char character) { return character < ' ' && character != '\t'; });
}

}  // namespace

struct WebRequest::Transfer {
    CURL* curl = curl_easy_init();
    curl_slist* headers = nullptr;
    std::optional<CURLcode> end;
    int sentAt = 0;   // frame

    // Of requests that never leave the program.
    std::function<WebAnswer()> ask;    // until it has arrived
    std::optional<WebAnswer> answer;   // on its way back
    double sentTime = Clock::GetRealtime();

    ~Transfer() {
        curl_easy_cleanup(curl);
        curl_slist_free_all(headers);
    }
};

// The requests under way. They move on while frames run, without a thread of their own.
class WebRequests {
public:
    std::map<std::string, WebService> services;   // by the beginning of their addresses
    std::string trusted;

    static WebRequests& Get() {
        static auto& requests = *new WebRequests;
        return requests;
    }

    void Add(std::shared_ptr<WebRequest> request) {
        request->transfer = std::make_shared<WebRequest::Transfer>();
        request->transfer->sentAt = Clock::GetFrame();
        request->transfer->ask = FindService(*request);
        if (request->transfer->ask) {
            // Nothing goes out.
        } else if (SetUp(*request)) {
            curl_multi_add_handle(multi, request->transfer->curl);
        } else {
            request->transfer->end = CURLE_URL_MALFORMAT;
        }
        running.push_back(std::move(request));
    }

private:
    WebRequests() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi = curl_multi_init();
        World::Get().inputPhase.Add([this] { Step(); });
    }

    std::function<WebAnswer()> FindService(const WebRequest& request) const {
        for (auto& [beginning, service] : services) {
            if (!request.url.starts_with(beginning)) continue;
            const std::string path = request.url.substr(beginning.size());
            return [&request, service, path] { return service(request, path); };
        }
        return {};
    }

    static void MoveWithin(WebRequest& request) {
        WebRequest::Transfer& transfer = *request.transfer;
        if (transfer.ask) {
            transfer.answer = WebAnswer{.isCut = true};
            Guard([&] { transfer.answer = transfer.ask(); }, "in a service within the program");
            transfer.ask = nullptr;
        }
        if (!transfer.answer) return;

        const double passed = Clock::GetRealtime() - transfer.sentTime;
        if (request.timeout > 0 && std::min(passed, transfer.answer->delay) >= request.timeout) {
            transfer.end = CURLE_OPERATION_TIMEDOUT;
        } else if (passed >= transfer.answer->delay) {
            transfer.end = transfer.answer->isCut ? CURLE_GOT_NOTHING : CURLE_OK;
            request.response = std::move(transfer.answer->body);
        }
    }

    bool SetUp(WebRequest& request) const {
        CURL* const curl = request.transfer->curl;
        const auto set = [&](CURLoption option, auto value) {
            return curl_easy_setopt(curl, option, value) == CURLE_OK;
        };
        curl_slist*& headers = request.transfer->headers;
        headers = curl_slist_append(headers, "Expect:");
        for (auto& [name, value] : request.headers) {
            if (HasControlCharacter(name) || HasControlCharacter(value)) return false;
            headers = curl_slist_append(headers, (value.empty() ? name + ";" : name + ": " + value).c_str());
        }
        set(CURLOPT_HTTPHEADER, headers);
        set(CURLOPT_PRIVATE, &request);
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, mostRedirects);
        set(CURLOPT_ACCEPT_ENCODING, "");
        set(CURLOPT_TIMEOUT, static_cast<long>(request.timeout));
        if (!trusted.empty()) set(CURLOPT_CAINFO, trusted.c_str());
        set(CURLOPT_WRITEFUNCTION, &TakeBody);
        set(CURLOPT_WRITEDATA, &request);
        set(CURLOPT_HEADERFUNCTION, &TakeHeader);
        set(CURLOPT_HEADERDATA, &request);
        if (request.method == "HEAD") {
            set(CURLOPT_NOBODY, 1L);
        } else if (request.method != "GET" || !request.body.empty()) {
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
            set(CURLOPT_POSTFIELDS, request.body.data());
            set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
        }
        return set(CURLOPT_PROTOCOLS_STR, "http,https") && set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https") &&
               set(CURLOPT_URL, request.url.c_str());
    }

    static std::size_t TakeBody(char* data, std::size_t, std::size_t size, void* request) {
        static_cast<WebRequest*>(request)->response.append(data, size);
        return size;
    }

    static std::size_t TakeHeader(char* data, std::size_t, std::size_t size, void* taker) {
        WebRequest& request = *static_cast<WebRequest*>(taker);
        std::string_view line(data, size);
        if (line.starts_with("HTTP/")) request.responseHeaders.clear();   // a redirect's came before
        const auto colon = line.find(':');
        if (colon == std::string_view::npos) return size;
        std::string name(line.substr(0, colon));
        std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
        line.remove_prefix(colon + 1);
        request.responseHeaders[name] = Trim(line);
        return size;
    }

    void Step() {
        if (running.empty()) return;
        int count = 0;
        curl_multi_perform(multi, &count);
        while (const CURLMsg* message = curl_multi_info_read(multi, &count)) {
            if (message->msg != CURLMSG_DONE) continue;
            WebRequest* request = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
            if (!request->transfer->end) request->transfer->end = message->data.result;
        }
        const auto now = running;   // a callback may send the next one
        for (auto& request : now) {
            const auto& transfer = *request->transfer;
            if (transfer.sentAt == Clock::GetFrame()) continue;
            if (!transfer.end) MoveWithin(*request);
            if (transfer.end) {
                std::erase(running, request);
                Complete(*request);
            } else {
                ShowProgress(*request);
            }
        }
    }

    static void ShowProgress(WebRequest& request) {
        curl_off_t size = 0, got = 0;
        curl_easy_getinfo(request.transfer->curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &size);
        curl_easy_getinfo(request.transfer->curl, CURLINFO_SIZE_DOWNLOAD_T, &got);
        if (size > 0) request.progress = std::min(1.0f, static_cast<float>(got) / static_cast<float>(size));
    }

    void Complete(WebRequest& request) {
        const auto transfer = std::exchange(request.transfer, nullptr);
        long status = 0;
        curl_easy_getinfo(transfer->curl, CURLINFO_RESPONSE_CODE, &status);
        if (transfer->answer) status = transfer->answer->status;
        curl_multi_remove_handle(multi, transfer->curl);

        const CURLcode end = *transfer->end;
        if (end == CURLE_BAD_CONTENT_ENCODING) {
            request.result = WebResult::DataError;
        } else if (end != CURLE_OK) {
            request.result = WebResult::ConnectionError;
            status = 0;
            request.response.clear();
        } else if (status >= 400) {
            request.result = WebResult::ProtocolError;
        } else {
            bool isAccepted = !request.accepts;
            if (request.accepts) Guard([&] { isAccepted = request.accepts(request.response); });
            request.result = isAccepted ? WebResult::Success : WebResult::DataError;
        }
        request.status = static_cast<int>(status);
        request.progress = 1;
        if (end != CURLE_OK) request.error = curl_easy_strerror(end);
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

void WebRequest::Serve(const std::string& beginning, WebService service) {
    WebRequests::Get().services.insert_or_assign(beginning, std::move(service));
}

void WebRequest::TrustOnly(const std::string& certificates) { WebRequests::Get().trusted = certificates; }

void WebRequest::Send(std::function<void(WebRequest&)> newCompleted) {
    if (transfer || IsDone()) {
        Log::Warning("a web request can be sent once only");
        return;
    }
    completed = std::move(newCompleted);
    WebRequests::Get().Add(shared_from_this());
}

void WebRequest::Abort() {
    if (transfer && !transfer->end) transfer->end = CURLE_ABORTED_BY_CALLBACK;
}

}  // namespace Engine
