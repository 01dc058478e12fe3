#include "GameDocument.h"

#include <algorithm>
#include <string>

#include <fmt/format.h>

#include "References.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"
#include "game/config/GameConfigurationData.h"
#include "game/config/documents/Faults.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/content/BattlePassAddressable.h"
#include "game/content/ContentCatalog.h"
#include "game/content/EventAddressables.h"
#include "game/content/OfferAddressables.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/ThemeAddressables.h"

using namespace Corvex;
using Engine::AuthoredJson;
using Engine::Json;
using Engine::Resources;

namespace {

using City = ContentContainer::City;

// --- Tasks

void CheckTasks(AuthoredJson& authored, const GameConfigurationData& document) {
    using Goal = MicroEvent::Goal;
    constexpr Goal uncounted[] = {Goal::WinHardLevels, Goal::WinHardLevelsWithoutLosing, Goal::MakeClubDonations,
                                  Goal::OpenPiggyBank};
    for (std::size_t i = 0; i < document.microEvents.size(); ++i) {
        const auto& goal = document.microEvents[i].goal;
        if (!goal || !goal->goal) continue;
        const bool isMissing = goal->goal == Goal::CollectWatermarks && document.watermarks.empty();
        if (isMissing || std::ranges::find(uncounted, *goal->goal) != std::end(uncounted)) {
            authored.Report(fmt::format("microEvents.{}.goal.goal", i),
                            isMissing ? "there are no watermarks to collect" : "the game never counts this goal");
        }
        if (goal->target <= 0) authored.Report(fmt::format("microEvents.{}.goal.target", i), "must be greater than 0");
    }
    const std::size_t cities = document.contentContainer->cities.size();
    for (std::size_t i = 0; i < document.dynamicChallenges.size(); ++i) {
        const DynamicChallenge& task = document.dynamicChallenges[i];
        const std::string row = fmt::format("dynamicChallenges.{}", i);
        if (task.goals.size() < 3) authored.Report(row + ".goals", "needs at least 3 goals, one for each task of the day");
        if (task.minWorld > static_cast<int>(cities)) {
            authored.Report(row + ".minWorld", fmt::format("there are only {} cities", cities));
        }
    }
}

// --- Looks

// Checks that there are pictures for all skins, tile sets and cities.
class Looks {
public:
    explicit Looks(AuthoredJson& authored) : authored(authored) {}

    void Check(const std::string& row, const BaseAddressable& look) {
        const std::string folder = look.GetAddress() + '/';
        const auto first = catalog.entries.lower_bound(folder);
        if (first == catalog.entries.end() || !first->first.starts_with(folder)) Report(row, look.GetAddress());
    }
    void CheckEvent(const std::string& row, const CorvexEvent& event) {
        if (const auto* theme = dynamic_cast<const Theme*>(&event)) {
            Check(row + ".addressableName", ThemeAddressable(theme->addressableName));
        } else if (const auto* pass = dynamic_cast<const BattlePass*>(&event)) {
            Check(row + ".skin", BattlePassAddressable(pass->skin));
        } else if (const auto* tower = dynamic_cast<const StreakEvent*>(&event)) {
            const bool isUsual = tower->skin.empty() || tower->skin == "lighthouse";
            if (!isUsual && !Resources::Find("art/streak_" + tower->skin + "/base.svg")) Report(row + ".skin", tower->skin);
        }
    }
    void CheckCity(const std::string& row, const City& city) {
        const CityAddressable content(city.cityName);
        Check(row + ".cityName", content);
        const Json world = Read("worlds/", content.GetCityDataAssetAddress());
        const Json pictures = Read("souvenirs/", content.GetCityAssetsAssetAddress());
        if (world.is_null() || pictures.is_null()) return;
        const auto check = [&](const char* key, std::size_t needed, const char* things, const char* folder, const Json& drawn) {
            if (needed <= drawn.size()) return;
            authored.Report(row + key, fmt::format("needs {} {}, but the city's file in assets/{} has {}", needed, things, folder,
                                                   drawn.size()));
        };
        std::size_t souvenirs = 0;
        for (const auto& gate : city.gates) souvenirs += gate.usedCollectablesAmount;
        check(".levelCount", city.levelCount, "levels", "worlds", world["levels"]);
        check(".gates", souvenirs, "souvenirs", "souvenirs", pictures);
    }

private:
    void Report(const std::string& row, const std::string& look) { authored.Report(row, "no pictures of " + look); }
    Json Read(const std::string& folder, const std::string& address) const {
        const auto entry = catalog.entries.find(address);
        return entry != catalog.entries.end() ? Json::parse(*Resources::ReadText(folder + entry->second.asset + ".json")) : Json();
    }

    AuthoredJson& authored;
    const ContentCatalog catalog = ContentCatalog::ListOwnFiles();
};

void CheckLooks(AuthoredJson& authored, const GameConfigurationData& document) {
    Looks looks(authored);
    for (std::size_t i = 0; i < document.offers.size(); ++i) {
        const CorvexOffer& offer = document.offers[i];
        for (const std::string& skin : offer.appearance.value_or(OfferAppearance()).skins) {
            const Addressable look = OfferAddressable::Get(offer, skin);
            if (look) looks.Check(fmt::format("offers.{}.appearance.skins", i), *look);
        }
    }
    for (std::size_t i = 0; i < document.microEvents.size(); ++i) {
        const MicroEvent& task = document.microEvents[i];
        if (task.showPopup || task.showIcon) looks.Check(fmt::format("microEvents.{}.skin", i), MicroEventAddressable(task.skin));
    }
    for (std::size_t i = 0; i < document.events.size(); ++i) {
        looks.CheckEvent(fmt::format("events.{}", i), *CorvexEvent::Read(document.events[i]));
    }
    const auto& tileSets = document.contentContainer->tileSets;
    for (std::size_t i = 0; i < tileSets.size(); ++i) {
        looks.Check(fmt::format("contentContainer.tileSets.{}.tileSetName", i), TileSetAddressable(tileSets[i].tileSetName));
    }
    const auto checkCities = [&](const char* list, const std::vector<City>& cities) {
        for (std::size_t i = 0; i < cities.size(); ++i) {
            if (cities[i].levelCount > 0) looks.CheckCity(fmt::format("{}.{}", list, i), cities[i]);
        }
    };
    checkCities("contentContainer.cities", document.contentContainer->cities);
    checkCities("contentContainer.shortCities", document.contentContainer->shortCities);
    checkCities("cityOverrider", document.cityOverrider);
}

// Cities must be sorted by their numbers. Otherwise, players would skip cities, and reach the festival too early.
void CheckOrder(AuthoredJson& authored, const char* list, const std::vector<City>& cities) {
    for (std::size_t i = 1; i < cities.size(); ++i) {
        if (cities[i - 1].cityId < cities[i].cityId) continue;
        authored.Report(fmt::format("contentContainer.{}.{}.cityId", list, i),
                        fmt::format("cities must be sorted by cityId: {} comes after {}", cities[i].cityId, cities[i - 1].cityId));
    }
}

// In the A/B test with short cities, the last city must be the same as for all other players.
void CheckShortCities(AuthoredJson& authored, const ContentContainer& content) {
    const std::string& last = content.cities.back().cityName;
    if (content.shortCities.empty() || content.shortCities.back().cityName == last) return;
    authored.Report("contentContainer.shortCities", "the last city must be the same as in contentContainer.cities: " + last);
}

// The shop doesn't show packs without a layout.
void CheckPackLayouts(AuthoredJson& authored, const GameConfigurationData& document) {
    const auto& products = document.ui.shopPopup.products;
    for (std::size_t i = 0; i < products.size(); ++i) {
        const std::string& id = products[i].bundlePackGoodsLayoutId;
        const bool isPack = products[i].productType == UserInterface::ProductType::Bundle;
        if (!isPack || std::ranges::count(document.bundlePackGoodsLayout, id, &BundlePackGoodsLayout::layoutId)) continue;
        authored.Report(fmt::format("ui.shopPopup.products.{}.bundlePackGoodsLayoutId", i),
                        fmt::format("no such layout: \"{}\"", id));
    }
}

void CheckLives(AuthoredJson& authored) {
    if (authored.Get().value("consumablesConfiguration", Json::object()).contains("heart")) return;
    authored.Report("consumablesConfiguration", "the group \"heart\" is missing, which has the number of lives");
}

}  // namespace

void CheckGameDocument(AuthoredJson& authored) {
    authored.Check(Engine::GetJsonType<GameConfigurationData>());
    if (!authored.GetMistakes().empty()) return;
    const auto document = Engine::FromJson<GameConfigurationData>(authored.Get());
    for (const Fault& fault : FindFaults(document)) authored.Report(fault.row, fault.reason);
    if (!authored.GetMistakes().empty()) return;
    CheckReferences(authored);
    if (!authored.GetMistakes().empty()) return;
    CheckLives(authored);
    CheckPackLayouts(authored, document);
    CheckTasks(authored, document);
    CheckOrder(authored, "cities", document.contentContainer->cities);
    CheckOrder(authored, "shortCities", document.contentContainer->shortCities);
    CheckShortCities(authored, *document.contentContainer);
    CheckLooks(authored, document);
}
