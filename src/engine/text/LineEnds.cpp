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

// In Russian, no line should end with a word of one or two letters, such as "в" or "не", because it belongs to the next word.
// Returns whether there is such a word before the space at this byte position.
bool IsAfterShortWord(std::string_view text, std::size_t space) {
    const std::string_view before = text.substr(0, space);
    const std::string_view word = before.substr(before.rfind(' ') + 1);
    if (word == "ли" || word == "же" || word == "бы") return false;   // these belong to the word before them
    int letterCount = 0;
    std::size_t at = 0;
    while (at < word.size() && letterCount < 3) {   // more letters needn't be counted
        UChar32 letter = 0;
        U8_NEXT(word.data(), at, word.size(), letter);   // reads a letter, and moves `at` behind it
        if (!u_isalpha(letter)) return false;
        ++letterCount;
    }
    return letterCount == 1 || letterCount == 2;
}

// Returns where lines may end in a Russian text, in bytes: at each space, except after short words.
std::vector<std::size_t> FindRussianLineEnds(std::string_view text) {
    std::vector<std::size_t> ends = FindSpaceEnds(text);
    std::erase_if(ends, [=](std::size_t end) {
        const bool isEndOfText = end == text.size();
        const std::size_t space = end - 1;
        return !isEndOfText && IsAfterShortWord(text, space);
    });
    return ends;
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

// The letters around a place where a line could end. They decide whether it may end there. In the text, their order is
// `secondBefore`, `before`, `after`, `secondAfter`, and the place is in the middle. At the ends of the text, some of them are 0.
struct Joint {
    // Reads the letters around the byte position `at`.
    Joint(std::string_view text, std::size_t at) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(text.data());
        const int end = static_cast<int>(text.size());
        int left = static_cast<int>(at);   // U8_PREV reads the letter that ends here, and moves `left` to its beginning
        if (left > 0) U8_PREV(bytes, 0, left, before);
        if (left > 0) U8_PREV(bytes, 0, left, secondBefore);
        int right = static_cast<int>(at);   // U8_NEXT reads the letter that begins here, and moves `right` to its end
        if (right < end) U8_NEXT(bytes, right, end, after);
        if (right < end) U8_NEXT(bytes, right, end, secondAfter);
    }
    UChar32 secondBefore = 0, before = 0, after = 0, secondAfter = 0;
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

// Returns true if a Japanese phrase ends before a letter in hiragana, the script for grammar. Most of these letters only continue
// the word before them. A new phrase begins after a particle, or with a polite prefix.
bool IsPhraseEndBeforeHiragana(const Joint& letters) {
    const bool beginsWithPolitePrefix = IsOneOf(letters.after, U"おご") && GetKind(letters.secondAfter) == Kind::Kanji;   // お願い
    if (beginsWithPolitePrefix) return true;
    const bool followsWord = GetKind(letters.secondBefore) != Kind::Mark;   // particles never stand alone
    const bool isParticle = followsWord && IsOneOf(letters.before, U"をがはにでへとのもて");
    const bool isPoliteVerb = letters.before == U'で' && letters.after == U'し';   // for example でした
    return isParticle && !isPoliteVerb;
}

// Returns true if a Japanese phrase ends between a letter in hiragana, the script for grammar, and one in another script. This is
// usually the case, because phrases end with their grammar. The exceptions are places within a word.
bool IsPhraseEndAfterHiragana(const Joint& letters) {
    // Two verbs can form a single word, for example 読み込む. The first one then ends with one of these letters.
    const bool isBetweenKanji = GetKind(letters.secondBefore) == Kind::Kanji && GetKind(letters.after) == Kind::Kanji;
    const bool isInsideVerb = isBetweenKanji && IsOneOf(letters.before, U"きぎしちびみり");
    const bool isEnding = IsOneOf(letters.after, U"目中") && GetKind(letters.secondAfter) != Kind::Kanji;   // for example ふたつ目
    const bool followsPolitePrefix = IsOneOf(letters.before, U"おご");                                      // for example お願い
    return !isInsideVerb && !isEnding && !followsPolitePrefix;
}

// Called for each boundary between Japanese words. Returns true if a phrase ends there, so that a new line may begin. A phrase is a
// word with its grammar, which a dictionary counts as further words: 挑戦|しま|しょう. Japanese has no spaces, so this depends on the
// letters around the boundary and their scripts.
bool IsPhraseEnd(const Joint& letters) {
    const Kind before = GetKind(letters.before), after = GetKind(letters.after);
    if (before == Kind::Mark || after == Kind::Mark) return true;
    if (after == Kind::Hiragana) return IsPhraseEndBeforeHiragana(letters);
    if (before == Kind::Hiragana) return IsPhraseEndAfterHiragana(letters);
    if (before == Kind::Kanji) {
        const bool isPrefix = GetKind(letters.secondBefore) != Kind::Kanji;   // a single kanji belongs to what follows it
        if (isPrefix) return false;
        if (after == Kind::Katakana) return true;
        // Otherwise, a kanji usually follows, which belongs to the same word. But 一度 ("once") often ends a phrase: もう一度|挑戦.
        return letters.before == U'度';
    }
    const bool beginsWithTwoKanji = after == Kind::Kanji && GetKind(letters.secondAfter) == Kind::Kanji;
    return before == Kind::Katakana && beginsWithTwoKanji;   // for example イベント|開始
}

// Returns true if a Japanese phrase ends here, although the dictionary sees no word boundary. This is the case after を, which is
// always a particle, and before polite prefixes: 一度|お願い.
bool IsPhraseEndInsideWord(const Joint& letters) {
    const bool followsParticle = letters.before == U'を' && GetKind(letters.after) != Kind::Mark;
    const bool beginsWithPolitePrefix = IsOneOf(letters.after, U"おご") && GetKind(letters.secondAfter) == Kind::Kanji;
    return followsParticle || (beginsWithPolitePrefix && GetKind(letters.before) == Kind::Kanji);
}

// Returns where Japanese phrases end, in bytes. A line should only end there, because a phrase is a word with its grammar.
// `iterator` finds words with a dictionary. But some of its words contain the end of a phrase, so this looks behind each letter.
std::vector<std::size_t> FindPhrases(std::string_view text, icu::BreakIterator& iterator) {
    std::vector<std::size_t> phraseEnds;
    std::size_t at = 0;
    for (const std::size_t wordEnd : FindBoundaries(text, iterator)) {
        while (at < wordEnd) {
            U8_FWD_1(text, at, wordEnd);     // moves `at` behind the next letter
            const Joint letters(text, at);   // the letters before and after this position
            const bool isPhraseEnd = at == wordEnd ? IsPhraseEnd(letters) : IsPhraseEndInsideWord(letters);
            if (isPhraseEnd) phraseEnds.push_back(at);
        }
    }
    return phraseEnds;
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

// Some languages have special rules for where a line may end. Returns these places in the text, in bytes. For all other languages,
// the result is empty.
std::vector<std::size_t> FindLineEnds(std::string_view text, std::string_view language) {
    if (language.starts_with("ko")) return FindSpaceEnds(text);   // only at spaces, and not after each syllable
    if (language.starts_with("ru")) return FindRussianLineEnds(text);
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
