#include "engine/text/LineEnds.h"

#include <memory>

#include <unicode/brkiter.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>
#include <unicode/utext.h>
#include <unicode/utf8.h>

namespace Engine {
namespace {

// Returns the byte positions after each space, and the end of the text.
std::vector<std::size_t> FindSpaceEnds(std::string_view text) {
    std::vector<std::size_t> ends;
    for (std::size_t at = text.find(' '); at != text.npos; at = text.find(' ', at + 1)) ends.push_back(at + 1);
    ends.push_back(text.size());
    return ends;
}

// Whether the Russian word before a space has only one or two letters, for example "в" or "не". No line should end with these.
// Particles such as "ли" are an exception, because they belong to the word before them.
bool IsAfterShortWord(std::string_view text, std::size_t space) {
    const std::string_view before = text.substr(0, space), word = before.substr(before.rfind(' ') + 1);
    if (word == "ли" || word == "же" || word == "бы") return false;
    int letters = 0;
    for (std::size_t at = 0; at < word.size() && letters < 3; ++letters) {
        UChar32 letter = 0;
        U8_NEXT(word.data(), at, word.size(), letter);
        if (!u_isalpha(letter)) return false;
    }
    return letters == 1 || letters == 2;
}

// Returns the byte positions of all word boundaries. ICU finds them with a dictionary, because Chinese and Japanese have no spaces.
std::vector<std::size_t> FindBoundaries(std::string_view text, icu::BreakIterator& iterator) {
    std::vector<std::size_t> ends;
    UErrorCode error = U_ZERO_ERROR;
    UText* icuText = utext_openUTF8(nullptr, text.data(), static_cast<std::int64_t>(text.size()), &error);
    iterator.setText(icuText, error);
    if (U_SUCCESS(error)) {
        for (int end = iterator.next(); end != icu::BreakIterator::DONE; end = iterator.next())
            ends.push_back(static_cast<std::size_t>(end));
    }
    utext_close(icuText);
    return ends;
}

// The two letters before a position in a text, and the two letters after it. In the text, their order is `earlier`, `before`,
// `after`, `later`, and the position is in the middle. They are 0 beyond the ends of the text.
struct Joint {
    // Reads the letters around the byte position `at`.
    Joint(std::string_view text, std::size_t at) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(text.data());
        const int end = static_cast<int>(text.size());
        // U8_PREV reads the letter before `left`, and moves `left` to its beginning. U8_NEXT moves `right` to the end of a letter.
        int left = static_cast<int>(at), right = left;
        if (left > 0) U8_PREV(bytes, 0, left, before);
        if (left > 0) U8_PREV(bytes, 0, left, earlier);
        if (right < end) U8_NEXT(bytes, right, end, after);
        if (right < end) U8_NEXT(bytes, right, end, later);
    }
    UChar32 earlier = 0, before = 0, after = 0, later = 0;
};

enum class Kind { Mark, Hiragana, Katakana, Kanji, Other };

// Returns the script of a Japanese or Chinese letter. Everything that is neither a letter nor a digit is a `Mark`.
Kind GetKind(UChar32 letter) {
    if (letter == U'ー') return Kind::Katakana;   // for Unicode, this sign belongs to several scripts
    UErrorCode error = U_ZERO_ERROR;
    switch (uscript_getScript(letter, &error)) {
        case USCRIPT_HIRAGANA: return Kind::Hiragana;
        case USCRIPT_KATAKANA: return Kind::Katakana;
        case USCRIPT_HAN: return Kind::Kanji;
        default: return u_isalnum(letter) ? Kind::Other : Kind::Mark;
    }
}

bool IsOneOf(UChar32 letter, std::u32string_view letters) { return letters.find(static_cast<char32_t>(letter)) != letters.npos; }

// Returns true if a Japanese phrase ends at this word boundary. Not every word boundary ends a phrase, because the
// dictionary also splits words before their grammatical endings: 挑戦|しま|しょう.
bool IsPhraseEnd(const Joint& at) {
    // The four letters around the boundary, in this order. The boundary is between `before` and `after`.
    const Kind earlier = GetKind(at.earlier), before = GetKind(at.before), after = GetKind(at.after), later = GetKind(at.later);
    if (before == Kind::Mark || after == Kind::Mark) return true;

    if (after == Kind::Hiragana) {   // a new phrase only begins with a polite prefix, or after a particle
        const bool beginsWithPolitePrefix = later == Kind::Kanji && IsOneOf(at.after, U"おご");   // for example お願い
        if (beginsWithPolitePrefix) return true;
        const bool followsWord = earlier != Kind::Mark;   // particles never stand alone
        const bool isParticle = followsWord && IsOneOf(at.before, U"をがはにでへとのもて");
        const bool isPoliteVerb = at.before == U'で' && at.after == U'し';   // for example でした
        return isParticle && !isPoliteVerb;
    }
    if (before == Kind::Hiragana) {   // a new phrase usually begins where kanji or katakana follow hiragana
        // Two verbs can form a single word, for example 読み込む. The first one then ends with one of these letters.
        const bool isInsideVerb = earlier == Kind::Kanji && after == Kind::Kanji && IsOneOf(at.before, U"きぎしちびみり");
        const bool isEnding = later != Kind::Kanji && IsOneOf(at.after, U"目中");   // for example ふたつ目
        const bool followsPolitePrefix = IsOneOf(at.before, U"おご");               // for example お願い
        return !isInsideVerb && !isEnding && !followsPolitePrefix;
    }
    if (before == Kind::Kanji) {
        // Neighbouring kanji usually belong together, and a single kanji before katakana is a prefix. 一度 means "once", and often
        // stands between two phrases: もう一度|挑戦.
        const bool endsWithTwoKanji = earlier == Kind::Kanji;
        return endsWithTwoKanji && (after == Kind::Katakana || at.before == U'度');
    }
    return before == Kind::Katakana && after == Kind::Kanji && later == Kind::Kanji;   // for example イベント|開始
}

// Returns true if a Japanese phrase ends here, although the dictionary sees no word boundary. This is the case after を, which is
// always a particle, and before polite prefixes: 一度|お願い.
bool IsPhraseEndInsideWord(const Joint& at) {
    const bool isPolite = IsOneOf(at.after, U"おご") && GetKind(at.before) == Kind::Kanji && GetKind(at.later) == Kind::Kanji;
    return isPolite || (at.before == U'を' && GetKind(at.after) != Kind::Mark);
}

// Returns the byte positions where Japanese phrases end. Lines should only end there. `iterator` finds the boundaries of words with
// a dictionary. It isn't always right: some of its words contain the end of a phrase.
std::vector<std::size_t> FindPhrases(std::string_view text, icu::BreakIterator& iterator) {
    std::vector<std::size_t> ends;
    std::size_t at = 0;
    for (const std::size_t end : FindBoundaries(text, iterator)) {
        while (at < end) {
            U8_FWD_1(text, at, end);   // moves `at` behind the next letter
            const Joint joint(text, at);   // the letters before and after this position
            const bool isWordBoundary = at == end;
            const bool isPhraseEnd = isWordBoundary ? IsPhraseEnd(joint) : IsPhraseEndInsideWord(joint);
            if (isPhraseEnd) ends.push_back(at);
        }
    }
    return ends;
}

// Finds the ends of Chinese words, but keeps numbers together with the word they count: 第25关.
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

// Returns the byte positions where a line may end, for languages that need more than the usual rules. Otherwise, the result is
// empty.
std::vector<std::size_t> FindLineEnds(std::string_view text, std::string_view language) {
    if (language.starts_with("ko")) return FindSpaceEnds(text);
    if (language.starts_with("ru")) {
        // Short words such as "в" belong to the next word. So a line may end at each space, except after a short word.
        std::vector<std::size_t> ends = FindSpaceEnds(text);
        std::erase_if(ends, [=](std::size_t end) {
            const bool isEndOfText = end == text.size();
            const std::size_t space = end - 1;
            return !isEndOfText && IsAfterShortWord(text, space);
        });
        return ends;
    }
    if (language.starts_with("ja")) {
        static const Iterator phrases = MakePhrases();
        if (phrases) return FindPhrases(text, *phrases);
    }
    if (language.starts_with("zh")) {
        static const Iterator words = MakeWords();
        if (words) return FindWords(text, *words);
    }
    return {};
}

}  // namespace Engine
