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

// What a service within this program answers.
struct WebAnswer {
    int status = 200;
    std::string body;
    double delay = 0;     // seconds until it comes
    bool isCut = false;   // the connection breaks instead
    std::optional<UtcTime> date = {};   // by the service's own clock

    // A large one comes from a file, and is read as it goes out.
    std::filesystem::path file;
    std::size_t beginning = 0;   // in the file
    double bytesPerSecond = 0;   // all at once if 0
    std::size_t cutAfter = std::numeric_limits<std::size_t>::max();

    std::size_t GetSize() const;
    std::string Read(std::size_t from, std::size_t count) const;
};
using WebService = std::function<WebAnswer(const WebRequest& request, const std::string& path)>;

// One request to a web server. It completes on the main thread, at the beginning of a later frame, never within Send.
//
// A success is an answer that came whole: one that was cut, damaged or too large ends in a ConnectionError. Only what
// may arrive twice without harm goes out again by itself when a connection breaks: never a POST.
class WebRequest : public std::enable_shared_from_this<WebRequest> {
public:
    static std::shared_ptr<WebRequest> Make(std::string method, std::string url);   // http and https only

    std::map<std::string, std::string> headers;
    std::string GetHeader(const std::string& name) const;  // empty if it isn't sent
    std::string body;
    int timeout = 0;                                       // whole seconds; none if 0
    bool followsRedirects = true;                          // headers go along; if not, a redirect is a ProtocolError
    std::size_t mostReceived = 16 << 20;                   // bytes of the answer, as it comes
    std::size_t mostUnpacked = Engine::mostUnpacked;       // and as it is read
    std::function<bool(const std::string& body)> accepts;  // a body that it refuses is a DataError

    // Takes the body of a success as it comes, so that nobody has to hold it whole, and so that what came before the
    // connection broke isn't lost. GetStatus tells already; GetResponse stays empty.
    std::function<void(std::string_view part)> receives;

    // Requests to addresses that begin so never leave this program, and end in the same ways as all others. Of two
    // beginnings that fit, the longer one answers. Returns who has answered there so far.
    static WebService Serve(const std::string& beginning, WebService service);
    // As long as that is held, none goes out: each new one ends as it does without a network.
    [[nodiscard]] static std::shared_ptr<void> HoldBack();
    static void TrustOnly(const std::string& certificates);   // a PEM file, in place of the system's authorities

    void Send(std::function<void(WebRequest&)> completed = {});
    void Abort();                                          // completes with a ConnectionError

    WebResult GetResult() const { return result; }
    bool IsDone() const { return result != WebResult::InProgress; }
    int GetStatus() const { return status; }               // 0 without an answer
    const std::string& GetResponse() const { return response; }
    using Headers = std::map<std::string, std::string>;
    const Headers& GetResponseHeaders() const { return responseHeaders; }   // names in lower case
    const std::optional<UtcTime>& GetDate() const { return date; }          // by the server's clock, if it tells
    const std::string& GetError() const { return error; }
    float GetProgress() const { return progress; }         // 0 to 1, of the answer

private:
    friend class WebRequests;
    struct Transfer;
    WebRequest() = default;

    std::string method, url;
    std::function<void(WebRequest&)> completed;
    std::shared_ptr<Transfer> transfer;                    // while it is under way
    WebResult result = WebResult::InProgress;
    int status = 0;
    std::string response, error;
    std::map<std::string, std::string> responseHeaders;
    std::optional<UtcTime> date;
    float progress = 0;
};

}  // namespace Engine
