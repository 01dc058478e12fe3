#include "game/foundation/extensions/OthersText.h"

#include <algorithm>

#include <gtest/gtest.h>

namespace Corvex::Extension {

TEST(OthersText, IsBroughtToItsLimitsOnce) {
    const struct {
        std::string written, line, message;
    } cases[] = {
        {"Ada", "Ada", "Ada"},
        {"\u202EAda\u200F \u2066Bob\u2069", "Ada Bob", "Ada Bob"},
        {" one\r\n\ttwo\u2028three ", "one two three", " one \n two three "},
        {"e\u0301\u0302\u0303\u0304\u0305\u0306", "e\u0301\u0302", "e\u0301\u0302"},
        {"\xFF\x01ok\x7F", "ok", "ok"},
        {"👨\u200D👩\u200D👧", "👨\u200D👩\u200D👧", "👨\u200D👩\u200D👧"},        // a family
        {"می\u200Cخواهم", "می\u200Cخواهم", "می\u200Cخواهم"},                    // "I want", of two parts
        {std::string(100'000, 'a'), std::string(20, 'a'), std::string(20, 'a')},
        {"eighteen letters, 👨\u200D👩\u200D👧", "eighteen letters,", "eighteen letters, "},   // it can't be cut
    };
    for (const auto& [written, line, message] : cases) {
        EXPECT_EQ(BringToLimits(written, 20), line);
        EXPECT_EQ(BringToLimits(line, 20), line);
        EXPECT_EQ(BringToLimits(written, 20, Lines::Several), message);
    }
    const std::string tower = BringToLimits(std::string(500, '\n'), 500, Lines::Several);
    EXPECT_LT(std::ranges::count(tower, '\n'), 20);
}

TEST(OthersText, ANameIsKeptAsItTravels) {
    EXPECT_EQ(OthersName("Ada%20%26%20Bob"), "Ada%20%26%20Bob");
    EXPECT_EQ(OthersName("Ada & Bob"), "Ada & Bob");
    EXPECT_EQ(OthersName("%E2%80%AEAda%0A"), "Ada");
    EXPECT_EQ(OthersName("Ada%E2%80%8Bhidden"), "Ada");
}

TEST(OthersText, ALetterOfSeveralIsCutWhole) {
    EXPECT_EQ(CutLetters("👨\u200D👩\u200D👧👨\u200D👩\u200D👧", 14), "👨\u200D👩\u200D👧");
    EXPECT_EQ(CutLetters("one two three four", 14), "one two three ");
}

}  // namespace Corvex::Extension
