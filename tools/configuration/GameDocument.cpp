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

// Reports small tasks and daily tasks that players could never finish.
void CheckTasks(AuthoredJson& authored, const GameConfigurationData& document) {
    using Goal = MicroEvent::Goal;
    constexpr Goal uncounted[] = {Goal::WinHardLevels, Goal::WinHardLevelsWithoutLosing, Goal::MakeClubDonations,
                                  Goal::OpenPiggyBank};
    for (std::size_t i = 0; i < document.microEvents.size(); ++i) {
        const auto& goal = document.microEvents[i].goal;
        if (!goal || !goal->goal) continue;
        const std::string goalPath = fmt::format("microEvents.{}.goal.goal", i);
        const bool isCounted = std::ranges::find(uncounted, *goal->goal) == std::end(uncounted);
        if (!isCounted) authored.Report(goalPath, "the game never counts this goal");
        if (goal->goal == Goal::CollectWatermarks && document.watermarks.empty()) {
            authored.Report(goalPath, "there are no watermarks to collect");
        }
        if (goal->target <= 0) authored.Report(fmt::format("microEvents.{}.goal.target", i), "must be greater than 0");
    }
    const std::size_t cities = document.contentContainer->cities.size();
    for (std::size_t i = 0; i < document.dynamicChallenges.size(); ++i) {
        const DynamicChallenge& task = document.dynamicChallenges[i];
        const std::string path = fmt::format("dynamicChallenges.{}", i);
        if (task.goals.size() < 3) authored.Report(path + ".goals", "needs at least 3 goals, one for each task of the day");
        if (task.minWorld > static_cast<int>(cities)) {
            authored.Report(path + ".minWorld", fmt::format("there are only {} cities", cities));
        }
    }
}

// --- Looks

// Checks that there are pictures for all skins, tile sets and cities. `path` is the place in the configuration that needs them.
class Looks {
public:
    explicit Looks(AuthoredJson& authored) : authored(authored) {}

    // Reports the address of a skin, a tile set or a city if the catalog has no content for it.
    void Check(const std::string& path, const BaseAddressable& look) {
        const std::string folder = look.GetAddress() + '/';
        const auto firstInFolder = catalog.entries.lower_bound(folder);   // the entries are sorted by their address
        const bool exists = firstInFolder != catalog.entries.end() && firstInFolder->first.starts_with(folder);
        if (!exists) Report(path, look.GetAddress());
    }
    // Checks the pictures of events that can have different ones.
    void CheckEvent(const std::string& path, const CorvexEvent& event) {
        if (const auto* theme = dynamic_cast<const Theme*>(&event)) {
            Check(path + ".addressableName", ThemeAddressable(theme->addressableName));
        } else if (const auto* pass = dynamic_cast<const BattlePass*>(&event)) {
            Check(path + ".skin", BattlePassAddressable(pass->skin));
        } else if (const auto* streak = dynamic_cast<const StreakEvent*>(&event)) {
            const bool isDefault = streak->skin.empty() || streak->skin == "lighthouse";   // these pictures are part of the game
            if (!isDefault && !Resources::Find("art/streak_" + streak->skin + "/base.svg")) Report(path + ".skin", streak->skin);
        }
    }
    // Checks that the city has a map, and as many levels and souvenirs as the configuration says.
    void CheckCity(const std::string& path, const City& city) {
        const CityAddressable content(city.cityName);
        Check(path + ".cityName", content);
        const Json world = Read("worlds/", content.GetCityDataAssetAddress());
        const Json souvenirs = Read("souvenirs/", content.GetCityAssetsAssetAddress());
        if (world.is_null() || souvenirs.is_null()) return;
        const auto requireAtLeast = [&](std::size_t needed, const Json& existing, const char* key, const char* things,
                                        const char* folder) {
            if (needed <= existing.size()) return;
            authored.Report(path + key, fmt::format("needs {} {}, but the city's file in assets/{} has {}", needed, things, folder,
                                                    existing.size()));
        };
        std::size_t neededSouvenirs = 0;
        for (const auto& gate : city.gates) neededSouvenirs += gate.usedCollectablesAmount;
        requireAtLeast(city.levelCount, world["levels"], ".levelCount", "levels", "worlds");
        requireAtLeast(neededSouvenirs, souvenirs, ".gates", "souvenirs", "souvenirs");
    }

private:
    void Report(const std::string& path, const std::string& look) { authored.Report(path, "no pictures of " + look); }
    // Reads the file that belongs to an address in the catalog. Null if the address doesn't exist.
    Json Read(const std::string& folder, const std::string& address) const {
        const auto entry = catalog.entries.find(address);
        return entry != catalog.entries.end() ? Json::parse(*Resources::ReadText(folder + entry->second.asset + ".json")) : Json();
    }

    AuthoredJson& authored;
    const ContentCatalog catalog = ContentCatalog::ListOwnFiles();
};

// Reports everything in the configuration for which there are no pictures.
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

// Players only get the last souvenir for the game's first gate when they have won level 20: see
// CollectionSetting::ChooseForFirstGate(). So an earlier gate would never open.
void CheckFirstGate(AuthoredJson& authored, const char* list, const std::vector<City>& cities) {
    constexpr int firstPossibleLevel = 20;
    if (cities.empty() || cities.front().gates.empty() || cities.front().gates.front().levelNumber >= firstPossibleLevel) return;
    authored.Report(fmt::format("contentContainer.{}.0.gates.0.levelNumber", list),
                    fmt::format("the first gate must not come before level {}", firstPossibleLevel));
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
        const bool hasLayout = std::ranges::count(document.bundlePackGoodsLayout, id, &BundlePackGoodsLayout::layoutId) > 0;
        if (!isPack || hasLayout) continue;
        authored.Report(fmt::format("ui.shopPopup.products.{}.bundlePackGoodsLayoutId", i),
                        fmt::format("no such layout: \"{}\"", id));
    }
}

void CheckLives(AuthoredJson& authored) {
    if (authored.Get().value("consumablesConfiguration", Json::object()).contains("heart")) return;
    authored.Report("consumablesConfiguration", "the group \"heart\" is missing, which has the number of lives");
}

}  // namespace

// Stops after each group of checks that finds mistakes, because the next group relies on them.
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
    CheckFirstGate(authored, "cities", document.contentContainer->cities);
    CheckFirstGate(authored, "shortCities", document.contentContainer->shortCities);
    CheckShortCities(authored, *document.contentContainer);
    CheckLooks(authored, document);
}
