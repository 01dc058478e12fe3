#include "game/events/streak/LuckyStreakRewardSetter.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(LuckyStreakRewardSetter)

namespace {

constexpr std::pair<std::string_view, const char*> pictures[] = {
    {"Highlight", "goods/boost_highlight"}, {"Bomb", "goods/bomb"},          {"Hint", "goods/hint"},
    {"Doggie", "goods/boost_bunny"},        {"ScoreBooster", "goods/boost_score"}, {"UniqueExtraCombo", "goods/boost_score"},
};

}  // namespace

// Returns the picture of a booster that players get for winning several levels in a row. If an event has turned their bombs into
// super bombs, they see a super bomb.
Engine::SpriteRef LuckyStreakRewardSetter::FindPicture(const std::string& booster) {
    const bool isSuperBooster = GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>().IsActivatedForBooster(booster);
    if (isSuperBooster) return Engine::Sprite::Find("super_boosters/bomb");   // only bombs have a super version
    const auto picture = std::ranges::find(pictures, booster, &std::pair<std::string_view, const char*>::first);
    return picture == std::end(pictures) ? nullptr : Engine::Sprite::Find(picture->second);
}

void LuckyStreakRewardSetter::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, rewardImages); }

// Shows a picture for each booster that the current lucky streak has as a reward.
void LuckyStreakRewardSetter::OnEnable() {
    const LuckyStreak* event = GetPlayer().GetProgress().GetEvent<LuckyStreakSetting>().GetCurrentConfig();
    const std::size_t count = event ? std::min(event->rankedRewards.size(), rewardImages.size()) : 0;
    for (std::size_t i = 0; i < count; ++i) {
        if (const auto picture = FindPicture(event->rankedRewards[i].booster)) rewardImages[i]->SetSprite(picture);
    }
}

}  // namespace Corvex::Zuzivaz
