#include "services/clubs/Exchange.h"

#include <algorithm>

#include <unicode/translit.h>
#include <unicode/uchar.h>

#include "game/device/LocalizationInitializer.h"
#include "services/backend/BackendContent.h"

namespace Services {
namespace {

const icu::Transliterator& GetPlainLetters() {
    static const auto plain = [] {
        UErrorCode error = U_ZERO_ERROR;
        UParseError place;
        return std::unique_ptr<icu::Transliterator>(icu::Transliterator::createFromRules(
            "plain", icu::UnicodeString::fromUTF8("::Lower; ::Latin-ASCII; ё > е;"), UTRANS_FORWARD, place, error));
    }();
    return *plain;
}

// Simplifies a text, so that it can be searched for words. ".Olá, tudo bem?." becomes " . ola . tudo bem ? . ", for
// example.
std::string ToPlainWords(const std::string& text) {
    icu::UnicodeString letters = icu::UnicodeString::fromUTF8(text), words;
    GetPlainLetters().transliterate(letters);
    const auto add = [&](const char16_t* mark) {
        if (!words.endsWith(u' ')) words += u' ';
        if (*mark) words.append(mark, -1).append(u' ');
    };
    for (int i = 0; i < letters.length(); i = letters.moveIndex32(i, 1)) {
        const UChar32 letter = letters.char32At(i);
        if (u_isalnum(letter)) {
            words += letter;
        } else if (letter != u'\'') {
            add(u_isblank(letter) ? u"" : letter == u'?' || letter == u'？' ? u"?" : u".");
        }
    }
    std::string plain;
    return words.toUTF8String(plain);
}

}  // namespace

void Replace(std::string& text, std::string_view placeholder, const std::string& content) {
    for (std::size_t at = 0; (at = text.find(placeholder, at)) != text.npos; at += content.size())
        text.replace(at, placeholder.size(), content);
}

void Address(std::string& text, const std::string& name) {
    constexpr std::string_view placeholder = "{who}";
    for (std::size_t at = 0; name.empty() && (at = text.find(placeholder, at)) != text.npos;) {
        std::size_t end = at + placeholder.size();
        if (const std::size_t open = text.rfind('[', at); open != text.npos) {
            at = open;
            end = text.find(']', end) + 1;
        } else {
            while (at > 0 && (text[at - 1] == ' ' || text[at - 1] == ',')) --at;
        }
        text.erase(at, end - at);
    }
    std::erase_if(text, [](char letter) { return letter == '[' || letter == ']'; });
    Replace(text, placeholder, name);
}

Occasion FindOccasion(const std::string& message) {
    const std::string words = ToPlainWords("." + message + ".");
    const auto hasOneOf = [&](const std::vector<std::string>& signs) {
        return std::ranges::any_of(signs, [&](const std::string& sign) { return words.find(ToPlainWords(sign)) != words.npos; });
    };
    const auto fits = [&](const Sign& sign) {
        return hasOneOf(sign.words) && (sign.with.empty() || hasOneOf(sign.with)) && !hasOneOf(sign.unless);
    };
    const auto& signs = BackendContent::Get().signs;
    for (const std::string& language : {Corvex::LocalizationInitializer::GetCurrentLanguage(), std::string("English")}) {
        const auto own = signs.find(language);
        if (own == signs.end()) continue;
        const auto found = std::ranges::find_if(own->second, fits);
        if (found != own->second.end()) return found->occasion;
    }
    return Occasion::remark;
}

}  // namespace Services
