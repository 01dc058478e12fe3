#include "engine/text/Markup.h"

#include <algorithm>
#include <array>

namespace Engine {
namespace {

struct Tag {
    std::string_view name, value;
};

// Returns the value of a tag without spaces behind it, and without its quotation marks.
std::string_view Unquote(std::string_view value) {
    value = value.substr(0, value.find_last_not_of(' ') + 1);
    if (value.starts_with('"')) return value.substr(1, value.find('"', 1) - 1);
    return value;
}

// Reads a colour such as "red" or "#ffe0a0".
std::optional<Color> ReadColor(std::string_view value) {
    static constexpr std::pair<std::string_view, Color> names[] = {
        {"white", {1, 1, 1, 1}},           {"black", {0, 0, 0, 1}},
        {"red", {0.93f, 0.2f, 0.17f, 1}},  {"green", {0.2f, 0.7f, 0.2f, 1}},
        {"blue", {0.16f, 0.45f, 0.9f, 1}}, {"yellow", {1, 0.83f, 0.2f, 1}},
        {"orange", {1, 0.55f, 0.1f, 1}},   {"purple", {0.55f, 0.25f, 0.8f, 1}},
    };
    const auto named = std::ranges::find(names, value, &std::pair<std::string_view, Color>::first);
    if (named != std::end(names)) return named->second;
    Color color;
    if (!value.starts_with('#') || !FieldText<Color>::Read({.text = value}, color)) return std::nullopt;
    return color;
}

// Reads an opacity such as "#80", from #00 to #FF.
std::optional<float> ReadAlpha(std::string_view value) {
    int alpha = 0;
    if (value.size() != 3 || value[0] != '#') return std::nullopt;
    if (std::from_chars(value.data() + 1, value.data() + 3, alpha, 16).ptr != value.data() + 3) return std::nullopt;
    return static_cast<float>(alpha) / 255;
}

// Reads a font size such as "40", or "75%" of the usual size.
bool ReadSize(std::string_view value, TextFormat& format) {
    const bool isShare = value.ends_with('%');
    if (isShare) value.remove_suffix(1);
    float size = 0;
    if (!ReadNumbers(value, &size, 1) || size <= 0) return false;
    format.sizeShare = isShare ? size / 100 : 1;
    format.size = isShare ? 0 : size;   // 0: only sizeShare counts
    return true;
}

// Separates a text from its tags. The result has a list of stretches, which are parts of the text with the same format.
class Parser {
public:
    explicit Parser(std::string_view markup) : rest(markup) {}

    // Tags and escaped characters that are unknown remain part of the text.
    MarkedText Parse() {
        while (!rest.empty()) {
            if (rest[0] == '<' && ReadTag()) continue;
            if (rest[0] == '&' && ReadEscaped()) continue;
            result.text += rest[0];
            rest.remove_prefix(1);
        }
        EndStretch();
        return std::move(result);
    }

private:
    // Reads an escaped character. `noAmount` is invisible. It stands in front of numbers whose digits mustn't be grouped.
    bool ReadEscaped() {
        constexpr std::pair<std::string_view, std::string_view> all[] = {{"&lt;", "<"}, {"&amp;", "&"}, {MarkedText::noAmount, ""}};
        for (const auto& [escaped, character] : all) {
            if (!rest.starts_with(escaped)) continue;
            result.text += character;
            rest.remove_prefix(escaped.size());
            return true;
        }
        return false;
    }

    // Reads a tag such as <size=40> or </size>, and skips it. Returns false if this is no tag, for example in "<3".
    bool ReadTag() {
        const auto end = rest.find('>');
        if (end == std::string_view::npos) return false;
        std::string_view inside = rest.substr(1, end - 1);
        const bool closes = inside.starts_with('/');
        if (closes) inside.remove_prefix(1);
        const auto nameEnd = std::min(inside.find_first_of("= "), inside.size());
        const Tag tag{inside.substr(0, nameEnd), Unquote(inside.substr(std::min(nameEnd + 1, inside.size())))};
        const bool isKnown = closes ? Close(tag.name) : Open(tag);
        if (!isKnown) return false;
        rest.remove_prefix(end + 1);
        return true;
    }

    // Ends the last open tag with this name. The tags around it and inside it stay open, so their formats are applied again.
    bool Close(std::string_view name) {
        const auto last = std::find_if(open.rbegin(), open.rend(), [&](const Tag& tag) { return tag.name == name; });
        if (last == open.rend()) return false;
        EndStretch();
        open.erase(std::next(last).base());   // converts `last`, which goes backwards, to a normal iterator
        format = {};
        for (const Tag& tag : open) Apply(tag, format);
        return true;
    }

    // Begins a part of the text with another format. Line breaks and pictures have no closing tag, so they are added at once.
    // Returns false if there is no such tag.
    bool Open(const Tag& tag) {
        if (tag.name == "br") {
            result.text += '\n';
            return true;
        }
        if (tag.name == "sprite") {
            AddPicture(tag.value);
            return true;
        }
        TextFormat next = format;
        if (!Apply(tag, next)) return false;
        EndStretch();   // the text before the tag keeps its format
        open.push_back(tag);
        format = next;
        return true;
    }

    // Texts can contain small pictures, for example a coin. Adds one. In the text, a special character stands for the picture. This
    // character is a stretch of its own: a part of the text with its own format, which contains the picture.
    void AddPicture(std::string_view name) {
        EndStretch();   // the text before the picture
        TextFormat formatWithPicture = format;
        formatWithPicture.picture = Sprite::Find("inline/" + std::string(name));
        if (!formatWithPicture.picture) return;   // Find() has logged an error
        result.text += MarkedText::pictureMark;
        result.stretches.push_back({.end = result.text.size(), .format = formatWithPicture});
    }

    // Texts can contain tags, such as <b> for bold letters. Adds to a format what the tag changes. Returns false if the tag is
    // unknown, or if its value is invalid.
    bool Apply(const Tag& tag, TextFormat& to) {
        const auto [name, value] = tag;
        if (name == "b") {
            to.isBold = true;
        } else if (name == "i") {
            to.isItalic = true;
        } else if (name == "u") {
            to.isUnderlined = true;
        } else if (name == "size") {
            return ReadSize(value, to);
        } else if (name == "font" || name == "material") {   // two names for the same tag
            to.font = &FontStyle::Get(value);
        } else if (name == "link") {
            // The format only has the number of the link. Its ID is in the list `links`.
            const auto known = std::ranges::find(result.links, value);
            to.link = static_cast<int>(known - result.links.begin());
            if (known == result.links.end()) result.links.emplace_back(value);
        } else if (name == "color") {
            const auto color = ReadColor(value);
            if (!color) return false;
            to.color = color;
        } else if (name == "alpha") {
            const auto alpha = ReadAlpha(value);
            if (!alpha) return false;
            to.alpha = *alpha;
        } else {
            return false;
        }
        return true;
    }

    // Everything since the last stretch gets the current format. Called before the format changes.
    void EndStretch() {
        const std::size_t begin = result.stretches.empty() ? 0 : result.stretches.back().end;
        if (result.text.size() > begin) result.stretches.push_back({result.text.size(), format});
    }

    std::string_view rest;
    MarkedText result;
    std::vector<Tag> open;
    TextFormat format;
};

}  // namespace

MarkedText MarkedText::Parse(std::string_view markup) { return Parser(markup).Parse(); }

// Prepares a text that isn't markup, such as the name of a player. It is then shown exactly as it is.
std::string MarkedText::Escape(std::string_view text) {
    constexpr std::size_t minGroupedDigits = 4;
    std::string escaped;
    for (; !text.empty(); text.remove_prefix(1)) {
        const std::size_t digits = std::min(text.find_first_not_of("0123456789"), text.size());
        if (digits >= minGroupedDigits) escaped += noAmount;   // an invisible mark, so that 1986 doesn't become 1 986
        escaped += text.substr(0, digits);
        text.remove_prefix(digits);
        if (text.empty()) break;
        if (text[0] == '<') escaped += "&lt;";
        else if (text[0] == '&') escaped += "&amp;";
        else escaped += text[0];
    }
    return escaped;
}

// Returns the format of the letter at a byte position.
const TextFormat& MarkedText::GetFormat(std::size_t byte) const {
    static const TextFormat plain;
    const auto found = std::ranges::upper_bound(stretches, byte, {}, &Stretch::end);
    return found == stretches.end() ? plain : found->format;
}

}  // namespace Engine
