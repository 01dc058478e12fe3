#include "sdk/common/http/HttpMessages.h"

#include <unicode/unistr.h>

#include <algorithm>

#include <nlohmann/json.hpp>

#include "engine/core/Encoding.h"
#include "engine/core/Enum.h"
#include "engine/core/Strings.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Http.HttpRequestBuilder");

constexpr const char* secretHeader = "Authorization";

char ToLower(char letter) { return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter - 'A' + 'a') : letter; }

bool StartsWith(std::string_view text, std::string_view beginning) {   // ignores case
    const IgnoringCase isLess;
    text = text.substr(0, beginning.size());
    return !isLess(text, beginning) && !isLess(beginning, text);
}

std::string Decode(const std::string& bytes, const std::string& charset) {
    const icu::UnicodeString decoded(bytes.data(), static_cast<int32_t>(bytes.size()), charset.c_str());
    std::string text;
    return decoded.isBogus() ? bytes : decoded.toUTF8String(text);
}

// Converts the body of a request or response to a text that can be logged. Texts become UTF-8, and binary data becomes Base64. The
// header "Content-Type" tells what the body contains, for example "text/plain; charset=iso-8859-1".
std::string DescribeBody(const std::string& bytes, const HttpHeaders& headers) {
    const auto contentType = headers.find("Content-Type");
    if (contentType == headers.end() || contentType->second.empty() || bytes.empty()) return bytes;
    const auto parts = Engine::Split(contentType->second, ';');   // Split() also removes the spaces around each part
    const bool isOwnFormat = StartsWith(parts[0], "x-");   // for example "x-vantor-avro/12", the binary format of analytics events
    const bool isBinary = isOwnFormat || Engine::ToLower(parts[0]) == "application/octet-stream";
    if (isBinary) return Engine::ToBase64(bytes);

    constexpr std::string_view charset = "charset=";
    for (std::string_view part : parts) {
        if (!StartsWith(part, charset)) continue;
        std::string name(part.substr(charset.size()));
        std::erase(name, '"');   // the name can be in quotes
        return Decode(bytes, name);
    }
    return bytes;   // the text is probably UTF-8 already
}

// Returns the headers for logs. The values of headers whose names begin with "Authorization" are secret, and therefore masked.
std::string Describe(const HttpHeaders& headers) {
    std::string text;
    for (auto& [name, value] : headers) {
        text += fmt::format("{}{}:{}", text.empty() ? "" : ",", name, StartsWith(name, secretHeader) ? "***" : value);
    }
    return '{' + text + '}';
}

const char* Describe(bool flag) { return flag ? "True" : "False"; }

bool HasBody(HttpRequestMethod method) {
    return method == HttpRequestMethod::POST || method == HttpRequestMethod::PUT || method == HttpRequestMethod::PATCH;
}

}  // namespace

bool IgnoringCase::operator()(std::string_view left, std::string_view right) const {
    return std::ranges::lexicographical_compare(left, right, {}, ToLower, ToLower);
}

const std::string& HttpResponse<void>::GetBytes() const {
    static const std::string nothing;
    return rawBody ? *rawBody : nothing;
}

// Adds the headers and the timeout that apply to all requests, unless the request has its own.
HttpRequest<> WithGlobals(const HttpRequest<>& request, const HttpGlobals& globals) {
    HttpRequest<> completeRequest = request;
    completeRequest.headers.insert(globals.headers.begin(), globals.headers.end());   // keeps the request's own headers
    completeRequest.timeout = request.timeout.value_or(globals.timeout);
    if (request.body && !HasBody(request.method)) {
        log.Warn(Engine::ToName(request.method) + " HttpRequests cannot have a Body. The Body will be ignored.", "Build");
        completeRequest.body = {};
    }
    return completeRequest;
}

// Describes a request for logs.
std::string ToText(const HttpRequest<>& request) {
    const auto bytes = request.body.Get();
    return fmt::format("{{Method:{},Uri:{},Timeout:{},IgnoreNetworkState:{},LoggingDisabled:{},Headers:{},Body:{}}}",
                       Engine::ToName(request.method), request.uri.GetText(),
                       request.timeout ? std::to_string(*request.timeout) : "", Describe(request.ignoreNetworkState),
                       Describe(request.isLoggingDisabled), Describe(request.headers),
                       bytes ? DescribeBody(*bytes, request.headers) : "");
}

std::string ToText(const HttpResponse<>& response) {
    return fmt::format("{{StatusCode:{},Headers:{},Body:{}}}", response.statusCode, Describe(response.headers),
                       DescribeBody(response.GetBytes(), response.headers));
}

Engine::Json ToStoredJson(const HttpHeaders& headers) {
    auto json = Engine::Json::object();
    for (auto& [name, value] : headers) json[name] = value;
    return json;
}

HttpHeaders ReadStoredHeaders(const Engine::Json& json) {
    HttpHeaders headers;
    for (auto& [name, value] : json.items()) headers.insert_or_assign(name, value.get<std::string>());
    return headers;
}

// Converts a request to JSON, so that it can be saved in a file and sent later.
Engine::Json ToStoredJson(const HttpRequest<>& request) {
    const auto bytes = request.body.Get();
    return {
        {"Headers", ToStoredJson(request.headers)},
        {"Method", static_cast<int>(request.method)},
        {"Uri", request.uri.GetText()},
        {"Timeout", request.timeout ? Engine::Json(*request.timeout) : Engine::Json()},
        {"IgnoreNetworkState", request.ignoreNetworkState},
        {"LoggingDisabled", request.isLoggingDisabled},
        {"Body", bytes ? Engine::Json(Engine::ToBase64(*bytes)) : Engine::Json()},
    };
}

// Reads a request that ToStoredJson() has converted. Throws if a field is missing or wrong.
HttpRequest<> ReadStoredRequest(const Engine::Json& json) {
    HttpRequest<> request{
        .method = static_cast<HttpRequestMethod>(json.at("Method").get<int>()),
        .uri = json.at("Uri").get<std::string>(),
        .headers = ReadStoredHeaders(json.at("Headers")),
        .ignoreNetworkState = json.at("IgnoreNetworkState").get<bool>(),
        .isLoggingDisabled = json.at("LoggingDisabled").get<bool>(),
    };
    if (!Engine::GetEnumNames<HttpRequestMethod>().contains(request.method)) throw Engine::JsonError("unknown method");
    if (auto& timeout = json.at("Timeout"); !timeout.is_null()) request.timeout = timeout.get<int>();
    if (auto& body = json.at("Body"); !body.is_null()) request.body = Engine::FromBase64(body.get<std::string>());
    return request;
}

}  // namespace Vantor::CommonSdk
