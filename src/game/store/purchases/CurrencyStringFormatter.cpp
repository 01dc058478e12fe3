#include "game/store/purchases/CurrencyStringFormatter.h"

#include <cmath>

namespace Corvex {
namespace {

constexpr std::string_view separators[] = {".", ",", " ", "\u066C", "\u066B", ""};

}  // namespace

std::string CurrencyStringFormatter::Write(double price, const Separators& separators) {
    const auto& [thousands, decimals] = separators;
    // Add a little before rounding down, because 19.99 is stored as a slightly smaller number.
    const auto hundredths = static_cast<long long>(std::floor(price * 100 + 1e-6));
    const long long whole = hundredths / 100;
    if (whole == 0 && decimals.empty()) return {};
    std::string text = fmt::to_string(whole);
    for (std::size_t at = text.size(); at > 3;) text.insert(at -= 3, thousands);
    if (!decimals.empty()) text += fmt::format("{}{:02}", decimals, hundredths % 100);
    return text;
}

std::optional<CurrencyStringFormatter::Separators> CurrencyStringFormatter::Find(double price,
                                                                                 const std::string& localizedPrice) {
    const auto fits = [&](const Separators& tried) {
        const std::string text = Write(price, tried);
        return !text.empty() && localizedPrice.find(text) != localizedPrice.npos;
    };
    if (found && fits(*found)) return found;
    for (const auto thousands : separators) {
        for (const auto decimals : separators) {
            if (fits({thousands, decimals})) return Separators(thousands, decimals);
        }
    }
    return {};
}

std::string CurrencyStringFormatter::AsFormattedPriceLike(double oldPrice, double price, const std::string& localizedPrice) {
    found = Find(price, localizedPrice);
    if (!found) return fmt::to_string(oldPrice);
    const std::string present = Write(price, *found), old = Write(oldPrice, *found);
    std::string text = localizedPrice;
    for (std::size_t at = 0; (at = text.find(present, at)) != text.npos; at += old.size()) {
        text.replace(at, present.size(), old);
    }
    return text;
}

}  // namespace Corvex
