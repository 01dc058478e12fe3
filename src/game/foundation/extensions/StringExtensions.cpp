#include "game/foundation/extensions/StringExtensions.h"

#include <algorithm>
#include <cctype>
#include <charconv>

#include <unicode/locid.h>
#include <unicode/unistr.h>

namespace Corvex::Extension {
namespace {

bool IsLower(char c) { return c >= 'a' && c <= 'z'; }
bool IsUpper(char c) { return c >= 'A' && c <= 'Z'; }

std::string ToText(const icu::UnicodeString& text) {
    std::string utf8;
    return text.toUTF8String(utf8);
}

// Applies `change` to a character, which may consist of several bytes. `index` is the position of its first byte.
template <class Change>
std::string ChangeAt(std::string_view text, std::size_t index, Change change) {
    if (index >= text.size()) throw std::out_of_range("character index out of range");
    std::size_t end = index + 1;
    while (end < text.size() && (text[end] & 0xC0) == 0x80) ++end;   // in UTF-8, such bytes continue a character
    std::string result(text);
    return result.replace(index, end - index, change(result.substr(index, end - index)));
}

const icu::Locale rootLocale = icu::Locale::getRoot();
std::string ToUpper(const std::string& text) { return ToText(icu::UnicodeString::fromUTF8(text).toUpper(rootLocale)); }
std::string ToLower(const std::string& text) { return ToText(icu::UnicodeString::fromUTF8(text).toLower(rootLocale)); }

std::string Trim(std::string_view text, std::string_view what) {
    const auto first = text.find_first_not_of(what);
    if (first == std::string_view::npos) return {};
    return std::string(text.substr(first, text.find_last_not_of(what) - first + 1));
}

}  // namespace

// Writes a number with a narrow gap before each group of three digits.
std::string StringExtensions::AsGoldString(std::int64_t v) {
    std::string text = std::to_string(v);
    const int first = v < 0 ? 2 : 1;   // there is no gap before the first digit
    for (int i = static_cast<int>(text.size()) - 3; i >= first; i -= 3) text.insert(i, "<size=80%>\u00a0</size>");
    return text;
}

std::string StringExtensions::AsAssetString(const std::string& text, const std::string& asset, bool inFront) {
    const std::string tag = fmt::format("<sprite=\"{}\" index=0>", asset);
    return inFront ? tag + ' ' + text : text + ' ' + tag;
}

std::string StringExtensions::AsAssetString(std::int64_t v, const std::string& asset, bool inFront) {
    return AsAssetString(AsGoldString(v), asset, inFront);
}

std::string StringExtensions::LimitAmountText(int amount, int limit) {
    return amount > limit ? fmt::format("{}+", limit) : std::to_string(amount);
}

std::string StringExtensions::ToAmountText(int amount, int maxAmount, int limit) {
    const std::string text = LimitAmountText(amount, limit);
    return maxAmount < 1 ? text : fmt::format("{}/{}", text, maxAmount);
}

// Removes all characters above U+FFFF, such as emoji. In UTF-8, they consist of four bytes, and the first one is at least 0xF0.
std::string StringExtensions::RemoveEmojis(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (static_cast<unsigned char>(text[i]) < 0xF0) {
            result += text[i];
        } else {
            i += 3;
        }
    }
    return result;
}

// Makes a text fit into a single line. Line breaks and tabs become spaces.
std::string StringExtensions::RemoveLineBreaks(std::string_view text) {
    std::string result(text);
    std::erase(result, '\r');
    std::ranges::replace_if(result, [](char c) { return c == '\t' || c == '\n'; }, ' ');
    return result;
}

std::string StringExtensions::ToCamelCase(std::string_view text) { return ChangeAt(text, 0, ToLower); }
std::string StringExtensions::ToUpperAt(std::string_view text, std::size_t index) {
    return ChangeAt(text, index, ToUpper);
}

std::string StringExtensions::ReplaceAt(std::string_view text, std::size_t index, char unit) {
    return ChangeAt(text, index, [&](const std::string&) { return std::string(1, unit); });
}

// Turns "tile_set" into "tileSet". Only changes the letters from a to z, because other letters consist of several bytes.
std::string StringExtensions::UnderscoresToCamelCase(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool isNewWord = text[i] == '_' && i + 1 < text.size();   // an underscore at the end stays
        if (isNewWord) ++i;                                             // skips the underscore
        const bool mustBeCapital = isNewWord && IsLower(text[i]);
        result += mustBeCapital ? static_cast<char>(std::toupper(text[i])) : text[i];
    }
    return result;
}

std::string StringExtensions::ToProperCase(const std::string& text) {
    return ToText(icu::UnicodeString::fromUTF8(text).toTitle(nullptr));
}

// Turns "tileSet" into "tile Set", and "JSONText" into "JSON Text".
std::string StringExtensions::SplitCamelCase(std::string_view text) {
    const auto at = [&](std::size_t i) { return i < text.size() ? text[i] : '\0'; };
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        result += text[i];
        const bool endsWord = IsUpper(at(i + 1)) && (IsLower(text[i]) || (IsUpper(text[i]) && IsLower(at(i + 2))));
        if (endsWord) result += ' ';
    }
    return result;
}

std::string StringExtensions::SplitPascalCase(std::string_view text) {
    return text.empty() ? std::string() : ToUpperAt(SplitCamelCase(text), 0);
}

bool StringExtensions::Contains(const std::string& source, const std::string& toCheck, StringComparison comparison) {
    if (comparison == StringComparison::Ordinal) return source.find(toCheck) != std::string::npos;
    return ToUpper(source).find(ToUpper(toCheck)) != std::string::npos;
}

// Returns the position of the `n`th occurrence of a character, counted from 1, or -1 if there are fewer.
int StringExtensions::IndexOfNth(std::string_view text, char unit, int n) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != unit) continue;
        --n;
        if (n == 0) return static_cast<int>(i);
    }
    return -1;
}

// Returns the positions at which `search` occurs. Occurrences don't overlap.
std::vector<int> StringExtensions::AllIndicesOf(std::string_view text, std::string_view search) {
    if (search.empty()) throw std::invalid_argument("search");
    std::vector<int> indices;
    for (auto i = text.find(search); i != std::string_view::npos; i = text.find(search, i + search.size())) {
        indices.push_back(static_cast<int>(i));
    }
    return indices;
}

std::string StringExtensions::RemoveLastOccurance(std::string_view text, std::string_view what) {
    const auto position = text.rfind(what);
    if (position == std::string_view::npos) throw std::invalid_argument(fmt::format("{} is not in {}", what, text));
    return std::string(text.substr(0, position));
}

std::string StringExtensions::NormalizePath(std::string_view text, char from, char to) {
    std::string result(text);
    std::ranges::replace(result, from, to);
    return result;
}

// Replaces the placeholders {0}, {1} and so on with the arguments. Placeholders without an argument stay as they are.
std::string StringExtensions::Fill(std::string_view format, const std::vector<std::string>& arguments) {
    std::string result;
    while (!format.empty()) {
        const auto open = format.find('{');
        const auto close = format.find('}', open);
        if (close == std::string_view::npos) break;
        std::size_t index = arguments.size();   // stays too high if there is no number between the braces
        std::from_chars(format.data() + open + 1, format.data() + close, index);
        result += format.substr(0, open);
        result += index < arguments.size() ? arguments[index] : std::string(format.substr(open, close - open + 1));
        format.remove_prefix(close + 1);
    }
    return result += format;
}

// Returns the character with this number. For example, "0x1F600" is a smiley.
std::string StringExtensions::HexToCharacter(std::string_view text) {
    if (text.starts_with("0x") || text.starts_with("0X")) text.remove_prefix(2);
    std::uint32_t character = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), character, 16);
    const bool isSurrogate = character >= 0xD800 && character < 0xE000;
    if (error != std::errc() || end != text.data() + text.size() || character > 0x10FFFF || isSurrogate) {
        throw std::invalid_argument("not a Unicode character: " + std::string(text));
    }
    return ToText(icu::UnicodeString(static_cast<UChar32>(character)));
}

int StringExtensions::GetHexVal(char digit) {
    if (digit <= '9') return digit - '0';
    return digit - (digit < 'a' ? 'A' : 'a') + 10;
}

// Converts pairs of hexadecimal digits to bytes: "0aff" becomes 10 and 255.
std::vector<std::uint8_t> StringExtensions::HexToByteArray(std::string_view hex) {
    if (hex.size() % 2 != 0) throw std::runtime_error("The binary key cannot have an odd number of digits");
    std::vector<std::uint8_t> bytes(hex.size() / 2);
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        bytes[i] = static_cast<std::uint8_t>(GetHexVal(hex[2 * i]) * 16 + GetHexVal(hex[2 * i + 1]));
    }
    return bytes;
}

std::string StringExtensions::AesDecrypt(std::string_view cipher, std::string_view key) {
    const auto bytes = HexToByteArray(cipher);
    return Engine::DecryptAes({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, key);
}

// Reads the parameters of a link, such as "?id=5&name=Ann".
std::map<std::string, std::string> StringExtensions::ParseUriQuery(std::string_view query) {
    std::map<std::string, std::string> values;
    while (!query.empty()) {
        const std::string_view part = query.substr(0, query.find('&'));
        query.remove_prefix(std::min(part.size() + 1, query.size()));
        const auto equals = part.find('=');
        const std::string name = Trim(part.substr(0, equals), "? ");
        if (name.empty()) continue;
        const std::string_view value = equals == std::string_view::npos ? "" : part.substr(equals + 1);
        values[name] = Trim(value, " \t\r\n");
    }
    return values;
}

}  // namespace Corvex::Extension
