#pragma once

#include <cstdint>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include <fmt/format.h>

#include "engine/core/Encoding.h"
#include "engine/core/Enum.h"

namespace Corvex::Extension {

enum class StringComparison { Ordinal, OrdinalIgnoreCase };

// All strings are UTF-8. Positions and lengths are in bytes.
class StringExtensions {
public:
    // Amounts with icons, as markup
    static std::string AsGoldString(std::int64_t v);   // digits in groups of three, with narrow gaps
    static std::string AsAssetString(const std::string& text, const std::string& asset, bool inFront);
    static std::string AsAssetString(std::int64_t v, const std::string& asset, bool inFront);
    static std::string AsGoldCoinString(std::int64_t v, bool inFront) { return AsAssetString(v, "ShopCoin", inFront); }
    static std::string AsScoreString(std::int64_t v, bool inFront) { return AsAssetString(v, "BlueStar", inFront); }
    static std::string LimitAmountText(int amount, int limit);                // "99+"
    static std::string ToAmountText(int amount, int maxAmount, int limit);    // "5/10"
    static std::string UnknownIfEmpty(const std::string& text) { return text.empty() ? "Unknown" : text; }

    // Texts that players enter
    static std::string RemoveEmojis(std::string_view text);       // removes all characters above U+FFFF
    static std::string RemoveLineBreaks(std::string_view text);
    static std::string Truncate(std::string_view text, int length) { return Engine::CutUtf16Units(text, length); }

    // Capitalization
    static std::string ToCamelCase(std::string_view text);        // "TileSet" becomes "tileSet"
    static std::string UnderscoresToCamelCase(std::string_view text);   // "tile_set" becomes "tileSet"
    static std::string ToProperCase(const std::string& text);     // "tile set" becomes "Tile Set"
    static std::string SplitCamelCase(std::string_view text);     // "tileSet" becomes "tile Set"
    static std::string SplitPascalCase(std::string_view text);    // "tileSet" becomes "Tile Set"
    static std::string ToUpperAt(std::string_view text, std::size_t index);
    static std::string ReplaceAt(std::string_view text, std::size_t index, char unit);

    // Search. Functions that return a position return -1 if nothing was found.
    static bool IsNullOrEmpty(std::string_view text) { return text.empty(); }
    static bool IsPrefix(std::string_view text, std::string_view prefix) { return text.starts_with(prefix); }
    static bool IsPostfix(std::string_view text, std::string_view postfix) { return text.ends_with(postfix); }
    static bool Contains(const std::string& source, const std::string& toCheck, StringComparison comparison);
    static int IndexOfNth(std::string_view text, char unit, int n);
    static std::vector<int> AllIndicesOf(std::string_view text, std::string_view search);

    // Paths. RemoveLastOccurance() returns the text before the last occurrence of `what`, and throws if there is none.
    static std::string RemoveLastOccurance(std::string_view text, std::string_view what);
    static std::string RemoveExtension(std::string_view text) { return RemoveLastOccurance(text, "."); }
    static std::string NormalizePath(std::string_view text, char from = '/', char to = '\\');

    // Replaces the placeholders {0}, {1} and so on. Accepts any format: placeholders without an argument stay as they are.
    template <class... T>
    static std::string FormatWith(std::string_view format, const T&... arguments) {
        return Fill(format, {fmt::format("{}", arguments)...});
    }
    static std::string Fill(std::string_view format, const std::vector<std::string>& arguments);

    template <class E>
    static E ToEnum(std::string_view text) {
        if (const auto value = Engine::FromName<E>(text)) return *value;
        throw std::invalid_argument("unknown enum value: " + std::string(text));
    }
    template <class E>
    static E ParseEnum(std::string_view text) {
        return ToEnum<E>(text);
    }

    static std::string HexToCharacter(std::string_view text);     // "0x1F600" becomes the character U+1F600
    static int GetHexVal(char unit);
    static std::vector<std::uint8_t> HexToByteArray(std::string_view hex);
    static std::string AesDecrypt(std::string_view cipher, std::string_view key);   // `cipher` is hexadecimal
    static std::map<std::string, std::string> ParseUriQuery(std::string_view query);
};

}  // namespace Corvex::Extension
