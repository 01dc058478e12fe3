#pragma once

#include <filesystem>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "engine/core/Encoding.h"

namespace Engine {

enum class WebResult { InProgress, Success, ConnectionError, ProtocolError, DataError };

class WebRequest;

// The answer of a local service: see WebRequest::Serve().
struct WebAnswer {
    int status = 200;
    std::string body;
    double delay = 0;     // seconds until the answer arrives
    bool isCut = false;   // simulates a connection that breaks before the answer arrives
    std::optional<UtcTime> date = {};   // the date of the service's clock

    // Large answers can be in a file instead of `body`. The file is read step by step.
    std::filesystem::path file;
    std::size_t offsetInFile = 0;   // where the answer begins, if only the rest of the file was requested
    double bytesPerSecond = 0;   // 0 for no limit
    std::size_t cutAfter = std::numeric_limits<std::size_t>::max();   // bytes until the connection breaks

    std::size_t GetSize() const;
    std::string Read(std::size_t from, std::size_t count) const;
};
using WebService = std::function<WebAnswer(const WebRequest& request, const std::string& path)>;

// A request to a web server. It is completed on the main thread at the beginning of a later frame, and never within
// Send().
//
// If the answer is incomplete, damaged or too large, the result is a ConnectionError. But if its size is unknown, nobody may notice
// that the end is missing. If a connection breaks before the answer, the request may be sent again, and then arrive twice.
class WebRequest : public std::enable_shared_from_this<WebRequest> {
public:
    static std::shared_ptr<WebRequest> Make(std::string method, std::string url);   // http and https only

    std::map<std::string, std::string> headers;
    std::string GetHeader(const std::string& name) const;  // empty if there is no such header
    std::string body;
    int timeout = 0;                                          // seconds; 0 for no timeout
    bool followsRedirects = true;                             // sends the same headers; if false, redirects are ProtocolErrors
    std::size_t maxBytes = maxUnpackedBytes;                  // of the answer; doesn't apply to `receives`
    std::function<bool(const std::string& body)> accepts;     // if this returns false, the result is a DataError

    // If this function is set, it is called with each part of the body as it arrives, and GetResponse() stays empty.
    // Use it for files that are too large for the memory, or to keep the first parts if the connection breaks. The
    // function can call GetStatus(). It isn't called if the server reports an error.
    std::function<void(std::string_view part)> receives;

    // From now on, a local service answers all requests to URLs with this beginning, and nothing is sent. If several
    // services match, the one with the longest beginning answers. Returns the previous service for this beginning.
    static WebService Serve(const std::string& beginning, WebService service);
    // All new requests fail as if there were no network, as long as the returned object exists.
    [[nodiscard]] static std::shared_ptr<void> BlockRequests();
    static void TrustOnly(const std::string& certificates);   // a PEM file that replaces the system's certificates

    void Send(std::function<void(WebRequest&)> completed = {});
    void Abort();                                          // completes with a ConnectionError

    WebResult GetResult() const { return result; }
    bool IsDone() const { return result != WebResult::InProgress; }
    int GetStatus() const { return status; }               // 0 if there is no answer
    const std::string& GetResponse() const { return response; }
    using Headers = std::map<std::string, std::string>;
    const Headers& GetResponseHeaders() const { return responseHeaders; }   // names in lower case
    const std::optional<UtcTime>& GetDate() const { return date; }          // the date of the server's clock, if known
    const std::string& GetError() const { return error; }
    float GetProgress() const { return progress; }         // how much of the answer has arrived: 0 to 1

private:
    friend class WebRequests;
    struct Transfer;
    WebRequest() = default;

    std::string method, url;
    std::function<void(WebRequest&)> completed;
    std::shared_ptr<Transfer> transfer;                    // null unless the request is in progress
    WebResult result = WebResult::InProgress;
    int status = 0;
    std::string response, error;
    std::map<std::string, std::string> responseHeaders;
    std::optional<UtcTime> date;
    float progress = 0;
};

}  // namespace Engine
