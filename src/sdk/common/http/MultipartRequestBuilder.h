#pragma once

#include <vector>

#include "sdk/common/http/HttpMessages.h"

namespace Vantor::CommonSdk {

enum class MultipartSubtype { Mixed, FormData };

// Builds a POST request from several parts, or from the fields of a form.
class MultipartRequestBuilder {
public:
    MultipartRequestBuilder(MultipartSubtype subtype, const Uri& uri)
        : subtype(subtype), request{.method = HttpRequestMethod::POST, .uri = uri} {}

    MultipartRequestBuilder& Part(const std::string& contentType, std::string bytes);
    MultipartRequestBuilder& StringPart(std::string text);
    MultipartRequestBuilder& JsonPart(const Engine::Json& value);

    // These functions apply to the last part that was added. Before the first part, Header() sets a header of the request itself.
    MultipartRequestBuilder& FormField(const std::string& name, const std::string& filename = {});
    MultipartRequestBuilder& Header(const std::string& name, const std::string& value);

    HttpRequest<> Build() const;

private:
    struct PartThing {
        std::string body;
        std::vector<std::pair<std::string, std::string>> headers;   // in the order in which they were added
    };

    const MultipartSubtype subtype;
    HttpRequest<> request;
    std::vector<PartThing> parts;
};

}  // namespace Vantor::CommonSdk
