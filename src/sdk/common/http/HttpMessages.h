#pragma once

#include <any>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Json.h"
#include "sdk/common/http/Uri.h"

namespace Vantor::CommonSdk {

enum class HttpRequestMethod { GET, POST, PUT, PATCH, DELETE, HEAD };

struct IgnoringCase {
    bool operator()(std::string_view left, std::string_view right) const;   // of plain letters
};
using HttpHeaders = std::map<std::string, std::string, IgnoringCase>;

// Bytes or a record, or what makes one anew for each sending. Copies of a message share it.
template <class T>
class HttpBody {
public:
    HttpBody() = default;
    HttpBody(T value) : value(std::make_shared<const T>(std::move(value))) {}
    HttpBody(std::shared_ptr<const T> value) : value(std::move(value)) {}
    template <class F>
        requires std::is_invocable_r_v<T, F&>
    HttpBody(F make) : make(std::move(make)) {}

    explicit operator bool() const { return value || make; }
    std::shared_ptr<const T> Get() const { return make ? std::make_shared<const T>(make()) : value; }

private:
    std::shared_ptr<const T> value;
    std::function<T()> make;
};

// A request as its sender writes it. Layers on its way copy what they change:
//
//     http->Request({.method = HttpRequestMethod::POST, .uri = endpoint, .body = bytes})
template <class T = std::string>
struct HttpRequest {
    HttpRequestMethod method = HttpRequestMethod::GET;
    Uri uri;
    HttpHeaders headers;
    HttpBody<T> body = {};              // of POST, PUT and PATCH
    std::optional<int> timeout = {};    // milliseconds; the common one if none
    bool ignoreNetworkState = false;    // it is sent even if the network counts as down
    bool isLoggingDisabled = false;

    template <class Other>
    HttpRequest<Other> WithBody(HttpBody<Other> other) const {
        return {method, uri, headers, std::move(other), timeout, ignoreNetworkState, isLoggingDisabled};
    }
};

template <class T = void>
struct HttpResponse;

// Whatever the server said: layers and callers look at the status.
template <>
struct HttpResponse<void> {
    int statusCode = 0;
    HttpHeaders headers;
    std::shared_ptr<const std::string> rawBody;
    std::shared_ptr<const HttpRequest<>> request;   // as it was sent
    std::map<std::string, std::any> context;        // what layers leave for one another; never stored

    bool IsSuccess() const { return statusCode >= 200 && statusCode < 300; }
    const std::string& GetBytes() const;            // empty if there are none
};

template <class T>
struct HttpResponse : HttpResponse<> {
    std::optional<T> body;   // of a success that had one
};

// What every request gets, unless it says otherwise.
struct HttpGlobals {
    HttpHeaders headers;
    int timeout = 0;   // milliseconds
};
HttpRequest<> WithGlobals(const HttpRequest<>& request, const HttpGlobals& globals);

// For the log. Access tokens are masked.
std::string ToText(const HttpRequest<>& request);
std::string ToText(const HttpResponse<>& response);

// For files.
Engine::Json ToStoredJson(const HttpRequest<>& request);
HttpRequest<> ReadStoredRequest(const Engine::Json& json);
Engine::Json ToStoredJson(const HttpHeaders& headers);
HttpHeaders ReadStoredHeaders(const Engine::Json& json);

}  // namespace Vantor::CommonSdk
