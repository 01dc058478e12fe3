#include "sdk/common/http/Uri.h"

#include <curl/curl.h>

#include <memory>
#include <stdexcept>

#include <fmt/format.h>

#include "engine/core/Encoding.h"

namespace Vantor::CommonSdk {
namespace {

// Returns the URI as curl writes it, so that equal URIs have the same text. Throws if the URI is invalid.
std::string Normalize(const std::string& text) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), &curl_url_cleanup);
    char* normalized = nullptr;
    CURLUcode problem = curl_url_set(parts.get(), CURLUPART_URL, text.c_str(), 0);
    if (problem == CURLUE_OK) problem = curl_url_get(parts.get(), CURLUPART_URL, &normalized, 0);
    if (problem != CURLUE_OK) {
        throw std::invalid_argument(fmt::format("Invalid URI '{}': {}", text, curl_url_strerror(problem)));
    }
    const std::string copy = normalized;
    curl_free(normalized);
    return copy;
}

// Escapes characters that a URI can't contain, such as spaces and non-ASCII letters. Escapes that the text already contains stay as
// they are.
std::string EscapeIllegal(std::string_view text) {
    std::string escaped;
    for (const char character : text) {
        const auto byte = static_cast<unsigned char>(character);
        escaped += byte <= ' ' || byte >= 0x7F ? fmt::format("%{:02X}", byte) : std::string(1, character);
    }
    return escaped;
}

}  // namespace

Uri::Uri(std::string_view text) : text(Normalize(EscapeIllegal(text))) {}

// Returns a URI with another part at the end of its path, before the parameters. Special characters in the part are escaped.
Uri Uri::AddPathPart(std::string_view part) const {
    const auto endOfPath = std::min(text.find_first_of("?#"), text.size());   // find_first_of() returns `npos` if there is neither
    const char* separator = GetPath().ends_with('/') ? "" : "/";
    Uri uri = *this;
    uri.text.insert(endOfPath, separator + Engine::EscapeUrl(part));
    return uri;
}

// Returns a URI with another parameter, for example "?id=7", or "&id=7" if it already has parameters.
Uri Uri::AddQueryParam(std::string_view key, std::optional<std::string_view> value) const {
    const auto endOfQuery = std::min(text.find('#'), text.size());   // find() returns `npos` if there is no "#"
    const bool hasParams = text.find('?') < endOfQuery;
    std::string param = (hasParams ? '&' : '?') + Engine::EscapeUrl(key);
    if (value) param += '=' + Engine::EscapeUrl(*value);
    Uri uri = *this;
    uri.text.insert(endOfQuery, param);
    return uri;
}

std::string_view Uri::GetHost() const {
    const std::string_view rest = std::string_view(text).substr(std::min(text.find("://") + 3, text.size()));
    return rest.substr(0, rest.find_first_of("/?#"));
}

std::string_view Uri::GetPath() const {
    const std::string_view whole = std::string_view(text).substr(0, text.find_first_of("?#"));
    const auto begin = whole.find('/', whole.find("://") + 3);
    return begin == whole.npos ? std::string_view() : whole.substr(begin);
}

}  // namespace Vantor::CommonSdk
