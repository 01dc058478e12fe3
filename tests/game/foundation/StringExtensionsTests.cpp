#include "game/foundation/extensions/StringExtensions.h"

#include <gtest/gtest.h>

using Text = Corvex::Extension::StringExtensions;

TEST(StringExtensions, AmountsAreFormatted) {
    const std::string gap = "<size=80%>\u00a0</size>";
    EXPECT_EQ(Text::AsGoldString(1234567), "1" + gap + "234" + gap + "567");
    EXPECT_EQ(Text::AsGoldString(999), "999");
    EXPECT_EQ(Text::AsGoldString(-999), "-999");
    EXPECT_EQ(Text::AsGoldString(0), "0");
    EXPECT_EQ(Text::AsGoldCoinString(50, false), "50 <sprite=\"ShopCoin\" index=0>");
    EXPECT_EQ(Text::AsScoreString(50, true), "<sprite=\"BlueStar\" index=0> 50");
    EXPECT_EQ(Text::ToAmountText(120, 0, 99), "99+");
    EXPECT_EQ(Text::ToAmountText(5, 10, 99), "5/10");
    EXPECT_EQ(Text::ToAmountText(100, 150, 99), "99+/150");
}

TEST(StringExtensions, InputOfPlayersIsCleaned) {
    EXPECT_EQ(Text::RemoveEmojis("é😀€"), "é€");
    EXPECT_EQ(Text::RemoveLineBreaks("a\r\nb\tc"), "a b c");
    EXPECT_EQ(Text::Truncate("é😀a", 2), "é");
}

TEST(StringExtensions, NamesAreConvertedBetweenCases) {
    const std::tuple<std::string (*)(std::string_view), const char*, const char*> cases[] = {
        {Text::ToCamelCase, "TileSet", "tileSet"},           {Text::ToCamelCase, "École", "école"},
        {Text::UnderscoresToCamelCase, "item_received_gold", "itemReceivedGold"}, {Text::UnderscoresToCamelCase, "a_b_", "aB_"},
        {Text::SplitCamelCase, "tileSetID", "tile Set ID"},  {Text::SplitCamelCase, "HTTPServer", "HTTP Server"},
        {Text::SplitPascalCase, "tileSet", "Tile Set"},      {Text::SplitPascalCase, "", ""},
    };
    for (auto& [change, text, expected] : cases) EXPECT_EQ(change(text), expected);
    EXPECT_EQ(Text::ToProperCase("a tile set"), "A Tile Set");
}

TEST(StringExtensions, PositionsInTextsAreFound) {
    EXPECT_EQ(Text::IndexOfNth("a,b,c", ',', 2), 3);
    EXPECT_EQ(Text::IndexOfNth("a,b,c", ',', 3), -1);
    EXPECT_EQ(Text::IndexOfNth("a,b,c", ',', 0), -1);
    EXPECT_EQ(Text::AllIndicesOf("<h>x<h>", "<h>"), (std::vector{0, 4}));
    EXPECT_EQ(Text::AllIndicesOf("aaa", "aa"), std::vector{0});
    EXPECT_THROW(Text::AllIndicesOf("a", ""), std::invalid_argument);
    EXPECT_EQ(Text::RemoveExtension("a.b.png"), "a.b");
}

TEST(StringExtensions, InvalidPlaceholdersStayInTheText) {
    EXPECT_EQ(Text::FormatWith("{1} of {0}, {0}", 3, "a"), "a of 3, 3");
    EXPECT_EQ(Text::FormatWith("{2} {x} {", 3), "{2} {x} {");
}

TEST(StringExtensions, HexadecimalTextIsRead) {
    EXPECT_EQ(Text::HexToByteArray("0aFF"), (std::vector<std::uint8_t>{10, 255}));
    EXPECT_THROW(Text::HexToByteArray("0aF"), std::runtime_error);
    EXPECT_EQ(Text::HexToCharacter("0x1F600"), "😀");
    EXPECT_THROW(Text::HexToCharacter("1F60x"), std::invalid_argument);

    const std::string key(32, 'k');
    std::string cipher;
    for (const unsigned char byte : Engine::EncryptAes("light", key)) cipher += fmt::format("{:02x}", byte);
    EXPECT_EQ(Text::AesDecrypt(cipher, key), "light");
}

TEST(StringExtensions, UriQueryIsParsed) {
    EXPECT_EQ(Text::ParseUriQuery("?gift= 12 & from=a&&flag&code=Zm9v=="),
              (std::map<std::string, std::string>{{"gift", "12"}, {"from", "a"}, {"flag", ""}, {"code", "Zm9v=="}}));
}
