#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <vector>

#include <gtest/gtest.h>

#include "engine/scene/World.h"
#include "engine/text/Amounts.h"
#include "engine/text/LineEnds.h"
#include "engine/text/Markup.h"
#include "engine/text/Text.h"
#include "engine/text/TextLayout.h"
#include "engine/text/Typeface.h"

namespace Engine {
namespace {

// Returns the text with its formats in brackets, for example "a [b80% text]".
std::string Spell(const std::string& markup) {
    const MarkedText marked = MarkedText::Parse(markup);
    std::string spelled;
    std::size_t begin = 0;
    for (auto& [end, format] : marked.stretches) {
        std::string notes;
        if (format.isBold) notes += "b";
        if (format.sizeShare != 1) notes += fmt::format("{}%", std::lround(format.sizeShare * 100));
        if (format.size > 0) notes += fmt::format("{}", format.size);
        if (format.color) notes += "c";
        if (format.link >= 0) notes += "#" + marked.links[format.link];
        const std::string stretch = marked.text.substr(begin, end - begin);
        spelled += notes.empty() ? stretch : "[" + notes + " " + stretch + "]";
        begin = end;
    }
    return spelled;
}

TEST(Text, MarkupCanBeNestedAndInvalidTagsStayText) {
    const std::pair<const char*, const char*> cases[] = {
        {"a <b>b</b> c", "a [b b] c"},
        {"1<size=80%> </size>234", "1[80%  ]234"},
        {"<b>x<size=40>y</b>z</size>w", "[b x][b40 y][40 z]w"},
        {"<color=#ffe0a0>a</color><color=yellow>b</color><color=nonsense>c", "[c a][c b]<color=nonsense>c"},
        {"<link=id1>here</link> or <link=\"id2\">there</link>", "[#id1 here] or [#id2 there]"},
        {"I <3 you > me </b> & you", "I <3 you > me </b> & you"},
        {"a < b", "a < b"},
    };
    for (auto& [markup, spelled] : cases) EXPECT_EQ(Spell(markup), spelled);
    const std::string hostile = "<b>&lt;Tom & Jerry 1940</b>";
    EXPECT_EQ(MarkedText::Parse(Text::Escape(hostile)).text, hostile);
}

TEST(Text, DigitsOfAmountsAreSeparatedWithSmallSpaces) {
    const std::string space = "<size=80%>\u00a0</size>";
    const std::pair<std::string, std::string> cases[] = {
        {"2700", "2" + space + "700"},
        {"Sale!\n3750 <sprite=\"Coin1000\" index=0>", "Sale!\n3" + space + "750 <sprite=\"Coin1000\" index=0>"},
        {"x1500 + 1000000", "x1" + space + "500 + 1" + space + "000" + space + "000"},
        {"#2767", "#2" + space + "767"},
        {"12" + space + "500 Gold", "12" + space + "500 Gold"},   // already separated
        {"3035.53 KB / 14012.95 KB", "3035.53 KB / 14012.95 KB"},
        {"Bernd1986 0420 #4711 1-5020 3.14159 999", "Bernd1986 0420 #4711 1-5020 3.14159 999"},
        {Text::Escape("Anna 1986") + " has won 1986", Text::Escape("Anna 1986") + " has won 1" + space + "986"},
    };
    for (const auto& [text, written] : cases) EXPECT_EQ(GroupDigits(text), written);
}

TEST(Text, PreferredSizeAndLinksAreFound) {
    World::Reset();
    SceneObject& object = SceneObject::Create("Text");
    object.GetTransform().SetSize({300, 100});
    Text& text = object.AddComponent<Text>();

    text.SetText("Some words that need more than one line");
    const Vector2 unbroken = text.GetPreferredSize(), broken = text.GetPreferredSize(300);
    EXPECT_GT(unbroken.x, 600);
    EXPECT_LE(broken.x, 300);
    EXPECT_NEAR(broken.y, 3 * unbroken.y, 0.1f);

    text.SetFontSize(40);
    text.alignment = TextAlignment::Left;
    text.anchor = TextAnchor::Top;
    text.SetText("See <link=terms>these terms</link>");
    EXPECT_EQ(text.GetLinkAt({-140, 30}), "");
    EXPECT_EQ(text.GetLinkAt({0, 30}), "terms");
    EXPECT_EQ(text.GetLinkAt({0, -40}), "");
}

TEST(Text, AutoSizedTextBreaksNoWords) {
    World::Reset();
    SceneObject& object = SceneObject::Create("Text");
    Text& text = object.AddComponent<Text>();
    text.autoSize = true;
    text.SetText("<link=word>Taken</link>");
    for (float width = 60; width < 120; width += 0.7f) {
        object.GetTransform().SetSize({width, 200});
        EXPECT_EQ(text.GetLinkAt({0, 0}), "word") << width;
        EXPECT_EQ(text.GetLinkAt({0, 0.28f * width}), "") << width;   // there is no second line, because the word isn't broken
    }
}

// Returns the width of each line.
std::vector<float> Break(const MarkedText& text, float width, float alignment) {
    std::map<float, std::pair<float, float>, std::greater<>> lines;   // left and right end of each line, by baseline
    for (const auto& glyph : TextLayout(text, {&FontStyle::Get("Body"), 36, width, alignment}).glyphs) {
        const float x = glyph.origin.x;
        auto& [begin, end] = lines.try_emplace(glyph.origin.y, x, x).first->second;
        begin = std::min(begin, x);
        end = std::max(end, x);
    }
    std::vector<float> widths;
    for (const auto& [baseline, line] : lines) widths.push_back(line.second - line.first);
    return widths;
}

TEST(Text, CenteredTextHasNoShortLastLine) {
    const MarkedText text = MarkedText::Parse("The sea is calm, the sun is low, and all the lamps are lit by now.");
    int lonely = 0;
    for (float width = 300; width < 900; width += 7) {
        const auto left = Break(text, width, 0), centered = Break(text, width, 0.5f);
        ASSERT_EQ(centered.size(), left.size()) << width;
        EXPECT_LE(std::ranges::max(centered), width);
        lonely += left.back() < 0.3f * std::ranges::max(left);
        EXPECT_GT(centered.back(), 0.3f * std::ranges::max(centered)) << width;
    }
    EXPECT_GT(lonely, 5);
}

TEST(Text, TextThatDoesNotFitEndsWithAnEllipsis) {
    const std::string texts[] = {"Somebody wrote much more than anybody would like to read here", std::string(1000, 'W'),
                                 "Each of these\nthoughts is\nworth a line\nof its own"};
    for (const std::string& text : texts) {
        for (const int most : {1, 2}) {
            const TextLayout cut(MarkedText::Parse(text), {.font = &FontStyle::Get("Body"), .width = 300, .maxLines = most});
            EXPECT_EQ(cut.lineCount, most);
            EXPECT_LE(cut.width, 300);
            EXPECT_GT(cut.width, 200);
        }
    }
}

TEST(Text, WordsAndPhrasesThatAreWiderThanALineAreSplit) {
    const std::pair<const char*, const char*> cases[] = {
        {"en", "See https://lantern-harbor.example/invitation"},
        {"en", " \u0E49\u0644"},   // an accent after a space
        {"ko", "감사합니다–...화이팅"},
        {"ko", "ㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋㅋ"},
        {"ja", "ログインありがとうございます！"},
        {"zh-CN", "加油！wwwwwwwwwwwwwwwwwwww"},
    };
    constexpr float widestLetter = 50;
    for (const auto& [language, text] : cases) {
        TextLayout::SetLanguage(language);
        const MarkedText marked = MarkedText::Parse(text);
        for (float width = 1; width < 400; width += 3) {
            const TextLayout layout(marked, {.font = &FontStyle::Get("Body"), .width = width});
            EXPECT_LE(layout.width, std::max(width, widestLetter)) << text;
        }
    }
    TextLayout::SetLanguage("en");
}

TEST(Text, TextRunsLeftToRightEvenIfItStartsWithAnArabicName) {
    const std::string name = "\u0645\u062D\u0645\u062F\u0631\u0636\u0627";   // "Mohammadreza" in Persian
    const TextLayout layout(MarkedText::Parse(name + " has left the club."), {.font = &FontStyle::Get("Body")});
    const auto first = std::ranges::min_element(layout.glyphs, {}, [](const auto& glyph) { return glyph.origin.x; });
    EXPECT_LT(first->byte, name.size());
}

TEST(Text, DigitsAndSignsHaveTheSameFontAsTheLetters) {
    const std::tuple<const char*, const char*, std::size_t> cases[] = {
        {"ru", "Ещё 40 уровней, VIP!", 1}, {"en", "40 more levels!", 1}, {"en", "Ольга has won 40 levels!", 2},
        {"zh-CN", "欢迎来到 Lantern Harbor！", 2}, {"zh-TW", "歡迎來到 Lantern Harbor！", 2}};
    for (const auto& [language, text, fontCount] : cases) {
        TextLayout::SetLanguage(language);
        for (const char* style : {"Body", "Headline"}) {
            std::set<const Typeface*> fonts;
            const TextLayout layout(MarkedText::Parse(text), {&FontStyle::Get(style)});
            for (const auto& glyph : layout.glyphs) fonts.insert(glyph.typeface);
            EXPECT_EQ(fonts.size(), fontCount) << style << ": " << text;
        }
    }
    TextLayout::SetLanguage("en");
}

TEST(Text, LettersCanFillSeveralTextures) {
    const TextLayout layout(MarkedText::Parse("A"), {&FontStyle::Get("Body")});
    const auto& glyph = layout.glyphs.front();
    std::set<Texture*> textures;
    for (float size = 100; size < 200; ++size) {
        textures.insert(glyph.typeface->Draw(glyph.index, {size})->sprite->texture.get());
    }
    EXPECT_GT(textures.size(), 1);
}

TEST(Text, LinesEndBetweenPhrases) {
    const std::tuple<const char*, const char*> cases[] = {
        {"ja", "さっき|ライフを|お願いしたばかりです。|少し|お待ちください。"},
        {"ja", "もう一度|挑戦しましょう。"},
        {"ja", "少し待ってからもう一度|お試しください。"},
        {"ja", "ごほうびを|もらいましょう！"},
        {"ja", "あと|24レベルで、|ふたつ目の|プレゼント"},
        {"ja", "読み込めませんでした。"},
        {"ja", "週末|トーナメント|開始！"},
        {"zh-CN", "通过|第25关|，|点亮|灯笼"},
        {"ko", "별을 |더 |모으면 |열려요."},
        {"ru", "Я не знал, |что |в порту |ждёт |яхта. |Можно |ли |ей плыть |на юг?"},
        {"en", "To the next harbour"},
    };
    for (const auto& [language, marked] : cases) {
        std::string text = marked, found;
        std::erase(text, '|');
        std::size_t begin = 0;
        for (const std::size_t end : FindLineEnds(text, language)) {
            if (begin > 0) found += '|';
            found += text.substr(begin, end - begin);
            begin = end;
        }
        EXPECT_EQ(found + text.substr(begin), marked);
    }
}

}  // namespace
}  // namespace Engine
