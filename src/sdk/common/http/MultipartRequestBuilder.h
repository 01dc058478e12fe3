#pragma once

#include <vector>

#include "sdk/common/http/HttpMessages.h"

namespace Vantor::CommonSdk {

enum class MultipartSubtype { Mixed, FormData };

// Puts a POST request together of several parts, or of a form's fields.
class MultipartRequestBuilder {
public:
    MultipartRequestBuilder(MultipartSubtype subtype, const Uri& uri)
        : subtype(subtype), request{.method = HttpRequestMethod::POST, .uri = uri} {}

    MultipartRequestBuilder& Part(const std::string& contentType, std::string bytes);
    MultipartRequestBuilder& StringPart(std::string text);
    MultipartRequestBuilder& JsonPart(const Engine::Json& value);

    // Makes the latest part a field of the form. Before the first part, a header is one of the request.
    MultipartRequestBuilder& FormField(const std::string& name, const std::string& filename = {});
    MultipartRequestBuilder& Header(const std::string& name, const std::string& value);

    HttpRequest<> Build() const;

private:
    struct PartThing {
        std::string body;
        std::vector<std::pair<std::string, std::string>> headers;   // in their order
    };

    const MultipartSubtype subtype;
    HttpRequest<> request;
    std::vector<PartThing> parts;
};

}  // namespace Vantor::CommonSdk
