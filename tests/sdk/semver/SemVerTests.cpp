#include <gtest/gtest.h>

#include <stdexcept>

#include "sdk/common/semver/Range.h"

namespace Vantor::CommonSdk::SemVer {
namespace {

// Returns the text of the parsed version, or "-" if it can't be parsed.
std::string Read(const char* text, bool loose) {
    try {
        return Version(text, loose).ToCleanText();
    } catch (const std::invalid_argument&) {
        return "-";
    }
}

TEST(VersionTests, LooseParsingAcceptsMoreVersions) {
    const struct {
        const char *text, *strict, *loose;
    } cases[] = {
        {" v1.2.3 ", "1.2.3", "1.2.3"},
        {"01.2.3", "-", "1.2.3"},
        {"=1.2.3", "-", "1.2.3"},
        {"1.2.3beta", "-", "1.2.3-beta"},
        {"1.2.3-alpha.01", "-", "1.2.3-alpha.1"},
        {"1.2.3-alpha..1", "1.2.3-alpha..1", "1.2.3-alpha..1"},
        {"1.2.3-a+b", "1.2.3-a+b", "1.2.3-a+b"},
        {"1.2", "-", "-"},
        {"1.2.3.4", "-", "1.2.3-.4"},
        {"1.2.3-", "-", "-"},
        {"20240101120000", "-", "-"},
        {"", "-", "-"},
    };
    for (auto& [text, strict, loose] : cases) {
        EXPECT_EQ(Read(text, false), strict) << text;
        EXPECT_EQ(Read(text, true), loose) << text;
    }
    EXPECT_EQ(Version(" v1.2.3 ").ToText(), " v1.2.3 ");
    EXPECT_THROW(Version("1.2.2147483648"), std::overflow_error);
}

TEST(VersionTests, VersionsCompareByPrecedence) {
    const char* ordered[] = {"0.9.9",        "1.0.0-alpha",   "1.0.0-alpha.1", "1.0.0-alpha.beta", "1.0.0-beta",
                             "1.0.0-beta.2", "1.0.0-beta.11", "1.0.0-rc.1",    "1.0.0",            "1.0.0+a",
                             "1.0.0-z+b",    "1.0.0+b",       "1.0.1",         "1.10.0",           "2.0.0"};
    for (std::size_t i = 0; i + 1 < std::size(ordered); ++i) {
        EXPECT_LT(Version(ordered[i]), Version(ordered[i + 1]));
        EXPECT_EQ(Version(ordered[i]), Version(ordered[i], true));
    }
    EXPECT_EQ(Version(1, 2, 3), Version("1.2.3"));
}

std::string Expand(const std::string& text) {
    try {
        return ComparatorSet(text).ToText();
    } catch (const std::exception& error) {
        return error.what();
    }
}

TEST(RangeTests, RangeShorthandExpandsToComparators) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ">=0.0.0"},
        {" ", ">=0.0.0"},
        {"*", ">=0.0.0"},
        {"1.2.3", "=1.2.3"},
        {"=1.2", ">=1.2.0 <1.3.0"},
        {"~1.2.3", ">=1.2.3 <1.3.0"},
        {"~1", ">=1.0.0 <2.0.0"},
        {"~0.2", ">=0.2.0 <0.3.0"},
        {"^1.2.3", ">=1.2.3 <2.0.0"},
        {"^0.2.3", ">=0.2.3 <0.3.0"},
        {"^0.0.3", ">=0.0.3 <0.0.4"},
        {"^0.0", ">=0.0.0 <0.1.0"},
        {"^0", ">=0.0.0 <1.0.0"},
        {"1.2.3 - 2.3.4", ">=1.2.3 <=2.3.4"},
        {"1.2 - 2.3", ">=1.2.0 <2.4.0"},
        {"1.2.3 - *", ">=1.2.3"},
        {">1.2", ">=1.3.0"},
        {"<=1.2", "<1.3.0"},
        {"<1.2", "<1.2.0"},
        {">*", "<0.0.0"},
        {"<=*", ">=0.0.0"},
        {">= 1.2.3 <2", ">=1.2.3 <2.0.0"},
        {"1.2.x 1.3.x", ">=1.2.0 <1.3.0 =1.3.0"},
        {"=>1.2.3", "Invalid comparator type: =>"},
        {"1.2.3 ! 2", "Invalid range specification: \"1.2.3 ! 2\""},
        {"~1.2.3.4!", "Invalid version string: \"1.2.3.4\""},
        {"^2147483647", "version number too large"},
        {"~x", "missing version number after '~' or '^'"},
    };
    for (auto& [text, expanded] : cases) EXPECT_EQ(Expand(text), expanded) << text;
}

TEST(RangeTests, RangeAcceptsOnlyMatchingVersions) {
    const struct {
        const char *range, *version;
        bool isSatisfied;
    } cases[] = {
        {">=1.2.3-beta.2", "1.2.3-beta.3", true}, {">=1.2.3-beta.2", "1.2.4", true},
        {">=1.2.3-beta.2", "1.2.4-beta.1", false}, {"1.2.3 || ", "7.0.0", true},
        {"1.x || 3.x", "3.1.4", true},             {"1.x || 3.x", "2.0.0", false},
        {">=1.2.3", "1.2.3+b", true},              {"1.2.3", "1.2.3+b", false},
        {"*", "nonsense", false},
    };
    for (auto& [range, version, isSatisfied] : cases) {
        EXPECT_EQ(Range(range).IsSatisfied(std::string(version)), isSatisfied) << range << ' ' << version;
    }
    EXPECT_TRUE(Range("=1.2.3").IsSatisfied("=1.2.3", true));
    EXPECT_THROW(Range("*").IsSatisfied("99999999999.0.0"), std::overflow_error);
    EXPECT_EQ(Range("^1").GetMaxSatisfying({"1.2.0", "v1.10.0", "x", "20240101120000", "2.0.0"}), "v1.10.0");
    EXPECT_EQ(Range("^1").GetMaxSatisfying({"2.0.0"}), std::nullopt);
}

TEST(RangeTests, RangesIntersectAndCompareInAnyOrder) {
    const auto intersect = [](const char* a, const char* b) { return Range(a).Intersect(Range(b)).ToText(); };
    EXPECT_EQ(intersect(">=1.0.0 <2.0.0", ">=1.5.0 <3.0.0"), ">=1.5.0 <2.0.0");
    EXPECT_EQ(intersect(">=2.0.0", "<1.0.0"), "<0.0.0");
    EXPECT_EQ(intersect(">=1.0.0 <=2.0.0", ">1.0.0 <2.0.0"), ">1.0.0 <2.0.0");
    EXPECT_EQ(intersect(">1.0.0 <2.0.0", ">=1.0.0 <=2.0.0"), ">1.0.0 <2.0.0");
    EXPECT_EQ(intersect("1.2.3 || 5.0.0", "^1 || <=5"), "=1.2.3 || =1.2.3 || =5.0.0");
    EXPECT_EQ(Range("1.x || 2.x"), Range("<3 >=2 || ^1"));
    EXPECT_NE(Range("1.x"), Range("1.x || 2.x"));
}

}  // namespace
}  // namespace Vantor::CommonSdk::SemVer
