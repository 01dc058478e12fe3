#include "game/config/liveops/CorvexEvent.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "engine/core/JsonRecord.h"
#include "game/config/segmentation/SegmentationData.h"

namespace Corvex {
namespace {

using EventTypes = CorvexEvent::EventTypes;

// Connects a type of events in the configuration with the class of its records.
struct Kind {
    EventTypes type;
    const Engine::JsonType& (*getType)();
    std::shared_ptr<CorvexEvent> (*read)(const Engine::Json& entry);
};

template <class Event>
constexpr Kind kind = {Event::eventType, &Engine::GetJsonType<Event>,
                       [](const Engine::Json& entry) -> std::shared_ptr<CorvexEvent> {
                           return std::make_shared<Event>(Engine::FromJson<Event>(entry));
                       }};

constexpr Kind kinds[] = {
    kind<Theme>, kind<BattlePass>, kind<LuckyStreak>, kind<Comeback>, kind<DogChallenge>, kind<LuckyWheel>, kind<AdStreak>,
    kind<WelcomeWagon>, kind<WelcomeWeek>, kind<BoosterSale>, kind<PiggySale>, kind<Survey>, kind<LevelDifficultyABTest>,
    kind<ShortLevelABTest>, kind<PLBAdsEvent>, kind<DifficultyParamsEvent>, kind<StreakEvent>, kind<SuperBooster>,
    kind<BoostersQuickSale>, kind<MiniTournament>,
};

// Returns true for the name of an enumerator, such as "EventTypes::Theme". For a value without an enumerator, the compiler
// provides a cast instead of a name, such as "(EventTypes)20".
constexpr bool HasName(std::string_view value) { return value.rfind("::") > value.rfind(')'); }
constexpr auto typeAfterLastKind = static_cast<EventTypes>(std::size(kinds));
static_assert(!HasName(Engine::ListEnumValues<EventTypes, typeAfterLastKind>()), "add the record of each event type to 'kinds'");

// Returns null if the entry has no type, or one that this version of the game doesn't know.
const Kind* FindKind(const Engine::Json& entry) {
    std::optional<EventTypes> type;
    if (entry.contains("type")) Engine::ReadJson(entry["type"], type);
    const auto found = std::ranges::find(kinds, type, &Kind::type);
    return found == std::end(kinds) ? nullptr : found;
}

// Returns the smallest lower bound of all ranges, or an empty optional if no range has one.
std::optional<int> GetSmallestMin(const SegmentationData::Ranges<Range>& ranges) {
    std::optional<int> smallest;
    for (const Range& range : *ranges) {
        if (range.min) smallest = std::min(smallest.value_or(*range.min), *range.min);
    }
    return smallest;
}

}  // namespace

std::shared_ptr<CorvexEvent> CorvexEvent::Read(const Engine::Json& entry) {
    const Kind* found = FindKind(entry);
    return found ? found->read(entry) : nullptr;
}

const Engine::JsonType* CorvexEvent::FindType(const Engine::Json& entry) {
    const Kind* found = FindKind(entry);
    return found ? &found->getType() : nullptr;
}

std::string CorvexEvent::GetConfigurableType() const { return type ? Engine::ToName(*type) : std::string(); }

// Returns how many points the player of the city pass needs from each level to the next. `pointsRequired` has the totals.
std::vector<int> BattlePass::GetPointsToNextLevels() const {
    std::vector<int> pointsToNextLevel;
    for (std::size_t i = 1; i < pointsRequired.size(); ++i) {
        pointsToNextLevel.push_back(pointsRequired[i] - pointsRequired[i - 1]);
    }
    pointsToNextLevel.push_back(0);   // there is no level after the last one
    return pointsToNextLevel;
}

std::string BattlePass::GetRewardId(int level, bool paid) const {
    return fmt::format("{}{:02}", paid ? RewardsPaidBundlePrefix : RewardsFreeBundlePrefix, level);
}

// Returns all rewards that this city pass can give: for each level one for all players, and one for those who have paid. The brand
// reward is an additional one at the last level.
std::vector<std::string> BattlePass::GetRewardIds() const {
    std::vector<std::string> ids = {GetBrandRewardId()};
    for (int level = 0; level < std::ssize(pointsRequired); ++level) {
        for (const bool isPaid : {false, true}) ids.push_back(GetRewardId(level, isPaid));
    }
    return ids;
}

const std::string& DogChallenge::GetRewardBundleId() const {
    return stormEvent.enable ? stormEvent.rewardBundleId : rewardBundleId;
}

// Players get this wheel of fortune when they have reached a certain level. Returns this level, counted from 0. It is a part of the
// rule that says which players get the wheel. Rules can count levels from 0 (`level`) or from 1 (`actualLevel`).
int LuckyWheel::GetMinLevel() const {
    const SegmentationData* rule = GetSegmentation();
    if (!rule) return 0;
    if (rule->level) return GetSmallestMin(rule->level).value_or(0);
    if (rule->actualLevel) return GetSmallestMin(rule->actualLevel).value_or(1) - 1;
    return 0;
}

std::vector<std::string> LuckyWheel::GetRewardIds() const {
    std::vector<std::string> ids = {goldenRewardActivation};
    for (const Reward& reward : rewards) ids.push_back(reward.bundleId);
    return ids;
}

// Returns all bundles that the gift of the day can contain during the week.
std::vector<std::string> WelcomeWeek::GetRewardIds() const {
    std::vector<std::string> ids = rewardBundleIds;
    for (const auto* moreIds : {&finalContributionBundleIds, &rewardAdditionalBundleIds}) {
        ids.insert(ids.end(), moreIds->begin(), moreIds->end());
    }
    return ids;
}

const char* WelcomeWeek::FindFault() const {
    const bool hasAll =
        rewardBundleIds.size() == days && finalContributionBundleIds.size() == days && rewardAdditionalBundleIds.size() == days;
    return hasAll ? nullptr : "doesn't have a reward for each day";
}

std::vector<std::string> StreakEvent::GetRewardIds() const {
    std::vector<std::string> ids;
    for (const CheckPoint& checkPoint : checkpoints) ids.push_back(checkPoint.bundleId);
    return ids;
}

const char* StreakEvent::FindFault() const {
    if (strikesCount > maxStrikes) return "has more than three balloons";
    const bool isAnyTooHigh = std::ranges::any_of(checkpoints, [this](auto& each) { return each.nodeId > nodesCount; });
    return isAnyTooHigh ? "has a checkpoint above its last floor" : nullptr;
}

// Returns the floors of the lighthouse (streak event) that are checkpoints. The first and the last floor always are, even if the
// configuration doesn't list them.
std::vector<StreakEvent::CheckPoint> StreakEvent::GetValidCheckPoints() const {
    std::vector<CheckPoint> valid = checkpoints;
    for (const int node : {0, nodesCount}) {
        if (std::ranges::find(valid, node, &CheckPoint::nodeId) == valid.end()) valid.push_back({node, ""});
    }
    std::erase_if(valid, [this](auto& checkpoint) { return checkpoint.nodeId < 0 || checkpoint.nodeId > nodesCount; });
    std::ranges::stable_sort(valid, {}, &CheckPoint::nodeId);
    return valid;
}

MiniTournament::BotType MiniTournament::BotConfig::GetBotType() const {
    return Engine::FromName<BotType>(botType).value_or(BotType::Easy);
}

const char* MiniTournament::FindFault() const {
    if (stageConfigs.size() > maxStages) return "has more than three races";
    const bool doBotsFit = std::ranges::all_of(stageConfigs, [](const StageConfig& stage) {
        return stage.numberOfEasyBots + stage.numberOfMediumBots + stage.numberOfHardBots <= maxBots;
    });
    if (!doBotsFit) return "has a race with more than four other boats";
    const bool canEnd = std::ranges::all_of(stageConfigs, [](const StageConfig& stage) { return stage.numberOfWins > 0; });
    return canEnd ? nullptr : "has a race without numberOfWins";
}

}  // namespace Corvex
