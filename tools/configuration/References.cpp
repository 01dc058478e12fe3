#include "References.h"

#include <functional>
#include <regex>
#include <set>
#include <string>

#include <fmt/format.h>

#include "engine/core/CronSchedule.h"
#include "engine/core/Enum.h"
#include "engine/platform/Resources.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/config/records/Duration.h"
#include "game/foundation/extensions/Translation.h"
#include "game/words/BoostTypes.h"
#include "game/words/ChallengeType.h"

using Engine::Json;

namespace {

// Returns true if the value of a field is right.
using Test = std::function<bool(const std::string& text)>;

// Tests that one of the records has this id.
Test IsIdIn(const Json& records, const char* key = "id") {
    std::set<std::string> ids;
    for (const Json& record : records) ids.insert(record.at(key));
    return [ids](const std::string& text) { return ids.contains(text); };
}

template <class E>
bool IsNameOf(const std::string& text) {
    return Engine::FromName<E>(text).has_value();
}

// Tests that the game has a text with this key. The configuration leaves out the beginning of the key.
Test IsText(const std::string& keyStart) {
    return [keyStart](const std::string& text) { return Corvex::Translate(keyStart + text) != keyStart + text; };
}

Test IsOneOf(std::set<std::string> names) {
    return [names = std::move(names)](const std::string& text) { return names.contains(text); };
}

// Names of analytics events.
const std::set<std::string> reports = {
#define EVENT(name, Record) #name,
#define PLAIN_EVENT(name) #name,
#include "game/analytics/hub/AnalyticsEvents.inc"
};

// Returns true if there is a text or a positive number anywhere in the value.
bool HoldsSomething(const Json& value) {
    if (value.is_structured()) return std::ranges::any_of(value, HoldsSomething);
    return value.is_string() || value > 0;
}

// Tests that a bundle isn't empty. Bundles that don't exist pass this test, because another rule reports them.
Test IsFilled(const Json& bundles) {
    std::set<std::string> emptyIds;
    for (Json contents : bundles) {
        const std::string id = contents["id"];
        for (const char* key : {"id", "productId"}) contents.erase(key);
        if (!HoldsSomething(contents)) emptyIds.insert(id);
    }
    return [emptyIds](const std::string& text) { return !emptyIds.contains(text); };
}

// Returns true if the text is a cron schedule, such as "0 8 * * 1".
bool IsSchedule(const std::string& text) {
    try {
        Engine::CronSchedule schedule(text);
        return true;
    } catch (const std::invalid_argument&) {
        return false;
    }
}

bool IsDuration(const std::string& text) { return Corvex::Duration{text}.IsReadable(); }

// Returns the products of the store, or null if their file has mistakes.
Json ReadStore(Engine::AuthoredJson& authored) {
    const std::string path = "store/catalogue.json";
    Engine::AuthoredJson catalogue;
    catalogue.Read("assets/" + path, *Engine::Resources::ReadText(path));
    for (const std::string& mistake : catalogue.GetMistakes()) authored.Report("the store", mistake);
    return catalogue.GetMistakes().empty() ? catalogue.Get().at("products") : Json();
}

// What texts at certain places in the configuration must be. A path has the keys and indices that lead to a value, for example
// "offers.3.bundleIds.0".
struct Rule {
    std::regex paths;
    const char* mistake;   // is reported if the test fails
    Test isRight;
};

// Lists the fields that refer to something, such as a bundle, or that have a special format.
std::vector<Rule> GetRules(const Json& document, const Json& store) {
    const Test isProduct = IsIdIn(document.at("products")), isBundle = IsIdIn(document.at("bundles"));
    const Test isRule = IsIdIn(document.at("core").at("segmentations"));
    const std::string pathsOfBundleIds =
        R"(((ui|contentContainer)\..*([pP]roductIds?(\.\d+)?|tier\d_id|final|ByType\.\w+)|bundles\..*clubBundleId)"
        R"(|(?!bundles\.).*(bundleId|BundleId|undleIds\.\d+|tier\dId|onusBundles\.\w+))"
        R"(|events\..*(rewardBundles|consolationPrize|goldenRewardActivation)))";
    // These features only need the bundle's price, or fill the bundle themselves. So the bundle may be empty.
    const std::string exceptOfFeatures = R"((?!ui\.(continuePopup|giftPopup|piggyBank|tileSetEvent)\.))";
    return {
        {std::regex(R"((.*\.)?segmentationId|core\.config\.\d+\.segmentation)"), "no such rule", isRule},
        {std::regex(R"(products\..*storeId)"), "not in assets/store/catalogue.json", IsIdIn(store, "storeId")},
        {std::regex(R"(.*\.(start|end)Cron)"), "not a cron schedule", IsSchedule},
        {std::regex(R"(.*Duration\.time)"), "not a duration such as 00:30:00", IsDuration},
        {std::regex(R"(bundles\.\d+\.productId|baseProductIds\..*|ui\.(piggyBank|tileSetEvent)\..*ProductId)"),
         "no such product", isProduct},
        {std::regex(pathsOfBundleIds), "no such bundle", isBundle},
        {std::regex(exceptOfFeatures + pathsOfBundleIds), "the bundle is empty", IsFilled(document.at("bundles"))},
        {std::regex(R"(.*cityLocaTag)"), "no such text", IsText("worldName_")},
        {std::regex(R"(.*tileSetLocaTag)"), "no such text", IsText("tileSet_")},
        {std::regex(R"(.*(tagLocId|LocTag|LocalTag|textTopTag|textBottomTag|rewardTag|buttonTag|DesLoc|HeaderLoc))"),
         "no such text", IsText("")},
        {std::regex(R"(boostWinChanceChanges\..*boost)"), "no such booster", IsNameOf<Corvex::Zuzivaz::BoostTypes>},
        {std::regex(R"(events\..*\.booster)"), "no such booster",
         IsOneOf({"Highlight", "Bomb", "Hint", "UniqueExtraCombo", "Doggie", "ScoreBooster"})},
        {std::regex(R"(events\..*boosterType)"), "no such booster", IsOneOf({"Bomb", "Storm"})},
        {std::regex(R"(oomWithExtraBooster\..*booster\d)"), "no such booster", IsOneOf({"None", "Bomb", "Hint", "Dog"})},
        {std::regex(R"(filteredMobileAnalyticEvents\.\d+)"), "no such event", IsOneOf(reports)},
        {std::regex(R"(dynamicChallenges\..*challengeType)"), "no such task", IsNameOf<Corvex::Zuzivaz::ChallengeType>},
        {std::regex(R"(events\..*botType)"), "no such type of bot", IsNameOf<Corvex::MiniTournament::BotType>},
    };
}

// Applies the rules to a value of the configuration, and to everything in it. Also reports keys that have no effect.
void Check(Engine::AuthoredJson& authored, const std::vector<Rule>& rules, const Json& json, const std::string& path) {
    if (json.is_structured()) {
        for (const auto& [key, value] : json.items()) {
            Check(authored, rules, value, path.empty() ? key : path + "." + key);
        }
    }
    static const std::regex unread(   // the game's types have these fields, but no code uses them
        R"((.*\.)?(adUnitIdRewarded|adUnitId\w+IOS|additionalHeartProductId|boost5ProductId|finalRewardBundleId|finalTileSet)"
        R"(|firstFreeGoldProductId|freeExtraGift\w+|freeGiftCooldownSeconds|freeHeartAdCooldownMinutes|hardLevels|logGlyphWarnings)"
        R"(|minimumLevelIndexToWatchAd|minimumProgress|newHeartsPopup|winStreakCount))");
    if (std::regex_match(path, unread)) authored.Report(path, "the game ignores this key");
    if (!json.is_string() || json.get_ref<const std::string&>().empty()) return;
    const std::string text = json;
    for (const Rule& rule : rules) {
        if (std::regex_match(path, rule.paths) && !rule.isRight(text)) {
            authored.Report(path, fmt::format("{}: \"{}\"", rule.mistake, text));
        }
    }
}

// Checks the fields of each event. They depend on the event's type, so the check of the whole configuration doesn't cover
// them.
void CheckEvents(Engine::AuthoredJson& authored) {
    const auto report = [&](const std::string& path, const std::string& mistake) { authored.Report(path, mistake); };
    const Json& document = authored.Get();
    // The ids of events, by type and numericId. A player's progress is saved under that number, so it must be unique.
    std::map<std::pair<const Engine::JsonType*, Json>, Json> idsByNumber;
    for (std::size_t i = 0; i < document.at("events").size(); ++i) {
        const Json& event = document["events"][i];
        const std::string path = fmt::format("events.{}", i);
        if (const Engine::JsonType* type = Corvex::CorvexEvent::FindType(event)) {
            type->Check(event, path, report);
            // Read() would throw if a field had a wrong type.
            const auto record = authored.GetMistakes().empty() ? Corvex::CorvexEvent::Read(event) : nullptr;
            if (const char* fault = record ? record->FindFault() : nullptr) report(path, std::string("the event ") + fault);
            const Json number = event.value("numericId", Json()), id = event.value("id", Json());
            const auto [firstUser, isUnused] = idsByNumber.try_emplace({type, number}, id);
            if (number.is_null()) {
                report(path, "the event needs a numericId");
            } else if (!isUnused) {
                report(path + ".numericId", fmt::format("already used by the event {}", firstUser->second.dump()));
            }
        } else {
            authored.Report(path + ".type", "no such event");
        }
    }
}

// Reports records with the same keys. The game would only find one of them.
void CheckThatAllDiffer(Engine::AuthoredJson& authored, const std::string& path, const Json& records,
                        std::initializer_list<const char*> keys) {
    const auto getKey = [&](const Json& record) {
        Json key;
        for (const char* each : keys) key.push_back(record.value(each, Json(0)));   // a missing key counts as 0
        return key;
    };
    std::map<Json, int> counts;
    for (const Json& record : records) ++counts[getKey(record)];
    for (std::size_t i = 0; i < records.size(); ++i) {
        const Json key = getKey(records[i]);
        if (counts[key] == 1) continue;
        const char* name = *keys.begin();
        authored.Report(fmt::format("{}.{}.{}", path, i, name), fmt::format("duplicate {}: {}", name, key[0].dump()));
    }
}

// Reports duplicates in all lists whose records must differ.
void CheckThatAllDiffer(Engine::AuthoredJson& authored) {
    const Json& document = authored.Get();
    for (const char* list : {"bundles", "products"}) CheckThatAllDiffer(authored, list, document.at(list), {"id"});
    CheckThatAllDiffer(authored, "core.segmentations", document.at("core").at("segmentations"), {"id"});
    for (const char* list : {"offers", "microEvents"}) {
        CheckThatAllDiffer(authored, list, document.value(list, Json::array()), {"numericId", "variantId"});
    }
}

// Reports segmentation rules that no other part of the configuration mentions.
void CheckThatRulesAreUsed(Engine::AuthoredJson& authored) {
    const Json& rules = authored.Get()["core"]["segmentations"];
    const std::string text = authored.Get().dump();
    for (std::size_t i = 0; i < rules.size(); ++i) {
        const std::string id = rules[i]["id"].dump();
        const auto refers = [&](const char* key) { return text.find(fmt::format("\"{}\":{}", key, id)) != std::string::npos; };
        if (!refers("segmentationId") && !refers("segmentation")) {
            authored.Report(fmt::format("core.segmentations.{}", i), "unused rule: " + id);
        }
    }
}

}  // namespace

// Stops after mistakes in the store's catalogue, because the rules for products rely on it.
void CheckReferences(Engine::AuthoredJson& authored) {
    const Json store = ReadStore(authored);
    if (!authored.GetMistakes().empty()) return;
    CheckEvents(authored);
    CheckThatAllDiffer(authored);
    Check(authored, GetRules(authored.Get(), store), authored.Get(), "");
    CheckThatRulesAreUsed(authored);
}
