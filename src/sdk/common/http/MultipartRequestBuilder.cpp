#include "sdk/common/http/MultipartRequestBuilder.h"

#include <algorithm>

#include <nlohmann/json.hpp>

#include "engine/core/Random.h"

namespace Vantor::CommonSdk {
namespace {

// Escapes quotation marks and line breaks. Otherwise they could end the name and inject another header.
std::string Quote(const std::string& name) {
    std::string quoted = "\"";
    for (char letter : name) {
        if (letter == '"' || letter == '\r' || letter == '\n') {
            quoted += fmt::format("%{:02X}", letter);
        } else {
            quoted += letter;
        }
    }
    return quoted + '"';
}

}  // namespace

MultipartRequestBuilder& MultipartRequestBuilder::Part(const std::string& contentType, std::string bytes) {
    parts.push_back({std::move(bytes), {}});
    return Header("Content-Type", contentType);
}

MultipartRequestBuilder& MultipartRequestBuilder::StringPart(std::string text) {
    return Part("text/plain; charset=UTF-8", std::move(text));
}

MultipartRequestBuilder& MultipartRequestBuilder::JsonPart(const Engine::Json& value) {
    return Part("application/json; charset=UTF-8", value.dump());
}

MultipartRequestBuilder& MultipartRequestBuilder::FormField(const std::string& name, const std::string& filename) {
    const std::string file = filename.empty() ? "" : "; filename=" + Quote(filename);
    return Header("Content-Disposition", "form-data; name=" + Quote(name) + file);
}

// Sets a header of the part that was added last. Before the first part, sets a header of the request itself.
MultipartRequestBuilder& MultipartRequestBuilder::Header(const std::string& name, const std::string& value) {
    if (parts.empty()) {
        request.headers[name] = value;
        return *this;
    }
    auto& headers = parts.back().headers;
    const auto hasSameName = [&](auto& header) {
        const IgnoringCase isLess;
        return !isLess(header.first, name) && !isLess(name, header.first);
    };
    const auto found = std::ranges::find_if(headers, hasSameName);
    if (found == headers.end()) {
        headers.emplace_back(name, value);
    } else {
        found->second = value;
    }
    return *this;
}

// Joins all parts to the body of one request. They are separated by a random text, the boundary, which the header "Content-Type"
// tells the server.
HttpRequest<> MultipartRequestBuilder::Build() const {
    const std::string boundary = Engine::Random::MakeGuid();
    std::string body;
    for (auto& part : parts) {
        body += "--" + boundary + "\r\n";
        for (auto& [name, value] : part.headers) body += name + ": " + value + "\r\n";
        body += "\r\n" + part.body + "\r\n";
    }
    body += "--" + boundary + "--\r\n";

    HttpRequest<> completeRequest = request;
    const char* subtypeName = subtype == MultipartSubtype::Mixed ? "mixed" : "form-data";
    completeRequest.headers["Content-Type"] = fmt::format("multipart/{}; boundary={}", subtypeName, boundary);
    completeRequest.body = std::move(body);
    return completeRequest;
}

}  // namespace Vantor::CommonSdk
