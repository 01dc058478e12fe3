#include "game/foundation/extensions/UntrustedText.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace Corvex::Extension {

TEST(UntrustedText, LimitedTextDoesntChangeIfItIsLimitedAgain) {
    const struct {
        std::string written, line, message;
    } cases[] = {
        {"Ada", "Ada", "Ada"},
        {"\u202EAda\u200F \u2066Bob\u2069", "Ada Bob", "Ada Bob"},
        {" one\r\n\ttwo\u2028three ", "one two three", " one \n two three "},
        {"e\u0301\u0302\u0303\u0304\u0305\u0306", "e\u0301\u0302", "e\u0301\u0302"},
        {"\xFF\x01ok\x7F", "ok", "ok"},
        {"👨\u200D👩\u200D👧", "👨\u200D👩\u200D👧", "👨\u200D👩\u200D👧"},        // one emoji of three parts
        {"می\u200Cخواهم", "می\u200Cخواهم", "می\u200Cخواهم"},                    // "I want", with an invisible character in it
        {std::string(100'000, 'a'), std::string(20, 'a'), std::string(20, 'a')},
        {"eighteen letters, 👨\u200D👩\u200D👧", "eighteen letters,", "eighteen letters, "},   // the emoji can't be cut
    };
    for (const auto& [written, line, message] : cases) {
        EXPECT_EQ(MakeTextSafe(written, 20), line);
        EXPECT_EQ(MakeTextSafe(line, 20), line);
        EXPECT_EQ(MakeTextSafe(written, 20, Lines::Several), message);
    }
    const std::string tower = MakeTextSafe(std::string(500, '\n'), 500, Lines::Several);
    EXPECT_LT(std::ranges::count(tower, '\n'), 20);
}

TEST(UntrustedText, EncodedNameIsKeptUnlessItHasHiddenCharacters) {
    EXPECT_EQ(UntrustedName("Ada%20%26%20Bob"), "Ada%20%26%20Bob");
    EXPECT_EQ(UntrustedName("Ada & Bob"), "Ada & Bob");
    EXPECT_EQ(UntrustedName("%E2%80%AEAda%0A"), "Ada");
    EXPECT_EQ(UntrustedName("Ada%E2%80%8Bhidden"), "Ada");
}

TEST(UntrustedText, EmojiOfSeveralPartsIsNeverCut) {
    EXPECT_EQ(CutLetters("👨\u200D👩\u200D👧👨\u200D👩\u200D👧", 14), "👨\u200D👩\u200D👧");
    EXPECT_EQ(CutLetters("one two three four", 14), "one two three ");
}

}  // namespace Corvex::Extension
