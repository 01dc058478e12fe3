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
    bool operator()(std::string_view left, std::string_view right) const;   // ignores the case of ASCII letters
};
using HttpHeaders = std::map<std::string, std::string, IgnoringCase>;

// The body of a request: bytes or a record, or a function that creates the body anew each time the request is sent.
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

// A request, for example:
//
//     http->Request({.method = HttpRequestMethod::POST, .uri = endpoint, .body = bytes})
template <class T = std::string>
struct HttpRequest {
    HttpRequestMethod method = HttpRequestMethod::GET;
    Uri uri;
    HttpHeaders headers;
    HttpBody<T> body = {};              // only for POST, PUT and PATCH
    std::optional<int> timeout = {};    // in milliseconds; HttpGlobals::timeout if empty
    bool ignoreNetworkState = false;    // sends the request even if the host counts as offline
    bool isLoggingDisabled = false;

    template <class Other>
    HttpRequest<Other> WithBody(HttpBody<Other> other) const {
        return {method, uri, headers, std::move(other), timeout, ignoreNetworkState, isLoggingDisabled};
    }
};

template <class T = void>
struct HttpResponse;

// A response with any status. Callers must check `statusCode` themselves.
template <>
struct HttpResponse<void> {
    int statusCode = 0;
    HttpHeaders headers;
    std::shared_ptr<const std::string> rawBody;
    std::shared_ptr<const HttpRequest<>> request;   // the request as it was sent
    std::map<std::string, std::any> context;        // lets callbacks leave notes for later callbacks; never saved

    bool IsSuccess() const { return statusCode >= 200 && statusCode < 300; }
    const std::string& GetBytes() const;            // empty if there is no body
};

template <class T>
struct HttpResponse : HttpResponse<> {
    std::optional<T> body;   // empty after an error status, or if there is no body
};

// Defaults for all requests.
struct HttpGlobals {
    HttpHeaders headers;
    int timeout = 0;   // milliseconds
};
HttpRequest<> WithGlobals(const HttpRequest<>& request, const HttpGlobals& globals);

// Descriptions for the log. They hide the value of the "Authorization" header.
std::string ToText(const HttpRequest<>& request);
std::string ToText(const HttpResponse<>& response);

// Conversions for requests and headers that are saved in files.
Engine::Json ToStoredJson(const HttpRequest<>& request);
HttpRequest<> ReadStoredRequest(const Engine::Json& json);
Engine::Json ToStoredJson(const HttpHeaders& headers);
HttpHeaders ReadStoredHeaders(const Engine::Json& json);

}  // namespace Vantor::CommonSdk
