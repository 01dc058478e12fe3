#include "engine/text/LineEnds.h"

#include <memory>

#include <unicode/brkiter.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>
#include <unicode/utext.h>
#include <unicode/utf8.h>

namespace Engine {
namespace {

std::vector<std::size_t> FindBlanks(std::string_view text) {
    std::vector<std::size_t> ends;
    for (std::size_t at = text.find(' '); at != text.npos; at = text.find(' ', at + 1)) ends.push_back(at + 1);
    ends.push_back(text.size());
    return ends;
}

std::vector<std::size_t> FindBoundaries(std::string_view text, icu::BreakIterator& iterator) {
    std::vector<std::size_t> ends;
    UErrorCode error = U_ZERO_ERROR;
    UText* units = utext_openUTF8(nullptr, text.data(), static_cast<std::int64_t>(text.size()), &error);
    iterator.setText(units, error);
    if (U_SUCCESS(error)) {
        for (int end = iterator.next(); end != icu::BreakIterator::DONE; end = iterator.next())
            ends.push_back(static_cast<std::size_t>(end));
    }
    utext_close(units);
    return ends;
}

// The letters around a boundary, 0 where the text ends.
struct Joint {
    Joint(std::string_view text, std::size_t at) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(text.data());
        const int end = static_cast<int>(text.size());
        int left = static_cast<int>(at), right = left;
        if (left > 0) U8_PREV(bytes, 0, left, before);
        if (left > 0) U8_PREV(bytes, 0, left, earlier);
        if (right < end) U8_NEXT(bytes, right, end, after);
        if (right < end) U8_NEXT(bytes, right, end, later);
    }
    UChar32 earlier = 0, before = 0, after = 0, later = 0;
};

enum class Kind { Mark, Hiragana, Katakana, Kanji, Other };

Kind GetKind(UChar32 letter) {
    if (letter == U'ー') return Kind::Katakana;
    UErrorCode error = U_ZERO_ERROR;
    switch (uscript_getScript(letter, &error)) {
        case USCRIPT_HIRAGANA: return Kind::Hiragana;
        case USCRIPT_KATAKANA: return Kind::Katakana;
        case USCRIPT_HAN: return Kind::Kanji;
        default: return u_isalnum(letter) ? Kind::Other : Kind::Mark;
    }
}

bool IsOneOf(UChar32 letter, std::u32string_view letters) { return letters.find(static_cast<char32_t>(letter)) != letters.npos; }

// The dictionary takes endings for words: 挑戦|しま|しょう. A phrase begins where kanji or katakana follow hiragana, and among
// hiragana only behind a particle.
bool IsPhraseEnd(const Joint& at) {
    const Kind before = GetKind(at.before), after = GetKind(at.after);
    const bool followsKanji = GetKind(at.earlier) == Kind::Kanji, leadsKanji = GetKind(at.later) == Kind::Kanji;
    if (before == Kind::Mark || after == Kind::Mark) return true;
    if (after == Kind::Hiragana) {
        if (leadsKanji && IsOneOf(at.after, U"おご")) return true;   // お願い
        const bool isParticle = IsOneOf(at.before, U"をがはにでへとのもて") && GetKind(at.earlier) != Kind::Mark;
        return isParticle && !(at.before == U'で' && at.after == U'し');
    }
    if (before == Kind::Hiragana) {
        const bool isVerb = followsKanji && after == Kind::Kanji && IsOneOf(at.before, U"きぎしちびみり");   // 読み込む
        const bool isEnding = !leadsKanji && IsOneOf(at.after, U"目中");                                     // ふたつ目
        return !isVerb && !isEnding && !IsOneOf(at.before, U"おご");
    }
    if (before == Kind::Kanji) return followsKanji && (after == Kind::Katakana || at.before == U'度');   // もう一度
    return leadsKanji && before == Kind::Katakana && after == Kind::Kanji;
}

// Where one ends though the dictionary doesn't see it: nothing but the particle has を, and 一度お is no word.
bool IsHiddenEnd(const Joint& at) {
    const bool isPolite = IsOneOf(at.after, U"おご") && GetKind(at.before) == Kind::Kanji && GetKind(at.later) == Kind::Kanji;
    return isPolite || (at.before == U'を' && GetKind(at.after) != Kind::Mark);
}

std::vector<std::size_t> FindPhrases(std::string_view text, icu::BreakIterator& iterator) {
    std::vector<std::size_t> ends;
    std::size_t at = 0;
    for (const std::size_t end : FindBoundaries(text, iterator)) {
        while (at < end) {
            U8_FWD_1(text, at, end);
            const Joint joint(text, at);
            if (at == end ? IsPhraseEnd(joint) : IsHiddenEnd(joint)) ends.push_back(at);
        }
    }
    return ends;
}

// Numbers keep what they count: 第25关.
std::vector<std::size_t> FindWords(std::string_view text, icu::BreakIterator& iterator) {
    std::vector<std::size_t> ends = FindBoundaries(text, iterator);
    std::erase_if(ends, [=](std::size_t end) {
        const Joint at(text, end);
        return at.before == U'第' || (u_isdigit(at.before) && GetKind(at.after) == Kind::Kanji);
    });
    return ends;
}

using Iterator = std::unique_ptr<icu::BreakIterator>;

Iterator MakePhrases() {
    UErrorCode error = U_ZERO_ERROR;
    const icu::Locale phrases = icu::Locale::forLanguageTag("ja-u-lw-phrase", error);
    return Iterator(icu::BreakIterator::createLineInstance(phrases, error));
}

Iterator MakeWords() {
    UErrorCode error = U_ZERO_ERROR;
    return Iterator(icu::BreakIterator::createWordInstance(icu::Locale::getChinese(), error));
}

}  // namespace

std::vector<std::size_t> FindLineEnds(std::string_view text, std::string_view language) {
    static const Iterator phrases = MakePhrases(), words = MakeWords();
    if (language.starts_with("ko")) return FindBlanks(text);
    if (language.starts_with("ja") && phrases) return FindPhrases(text, *phrases);
    if (language.starts_with("zh") && words) return FindWords(text, *words);
    return {};
}

}  // namespace Engine
