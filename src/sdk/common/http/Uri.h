#pragma once

#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace Vantor::CommonSdk {

// An absolute URI, in which special characters are escaped.
class Uri {
public:
    Uri() = default;
    Uri(const char* text) : Uri(std::string_view(text)) {}
    Uri(const std::string& text) : Uri(std::string_view(text)) {}
    explicit Uri(std::string_view text);   // throws a std::invalid_argument if the text isn't a valid URI

    // Returns a copy with `part` added to the path. Special characters in `part` are escaped.
    Uri AddPathPart(std::string_view part) const;
    Uri AddQueryParam(std::string_view key, std::optional<std::string_view> value = {}) const;

    const std::string& GetText() const { return text; }
    std::string_view GetHost() const;
    std::string_view GetPath() const;
    bool IsEmpty() const { return text.empty(); }
    auto operator<=>(const Uri&) const = default;

private:
    std::string text;
};

}  // namespace Vantor::CommonSdk
