#include "game/play/popups/LosingContentArea.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/content/EventAddressables.h"
#include "game/events/BattlePassManager.h"
#include "game/events/LuckyStreakManager.h"
#include "game/events/TriggerManager.h"
#include "game/events/offers/SkinnableText.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/mini/MiniTournamentManager.h"
#include "game/widgets/effects/SnowGlobeItem.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;

REGISTER_COMPONENT(LostItem)
REGISTER_COMPONENT(LosingContentArea)

namespace {

constexpr double loseDelay = 1.2;   // seconds until the items disappear, so that the player can see them first

// Tells whether losing this level costs the player a balloon in the lighthouse, an event. Balloons keep them from falling down.
bool IsStreakAtStake(StreakEventSetting& streak, const LosingContent& content) {
    const bool isRunning = streak.CanClimb() && streak.TryValidate() && !streak.GetNoFallBack();
    return isRunning && (content.isTileSetMode || content.level->IsLevelNeverCompletedBefore());
}

// Tells whether losing this level ends the player's lucky streak: a series of wins for which they get free boosters. If they have
// already lost the level, the saved streak is over, so only `content` tells whether they had one.
bool IsLuckyStreakAtStake(const LosingContent& content) {
    const int city = content.level->worldLevelIndex.worldIndex;
    return content.luckyStreakLevel > 0 &&
           DataFramework::Get<LuckyStreakManager>()->IsLuckyStreakLevel(*content.levelContext, city, /*checkProgress=*/false);
}

void ShowPassCurrency(const Engine::Handle<Engine::Image>& icon) {
    icon->SetOverrideSprite(DataFramework::Get<BattlePassManager>()->LoadImages(BattlePassAddressableImgType::CityPassCurrency));
}

void ShowWatermark(const Engine::Handle<Engine::Image>& icon) {
    const MicroEvent* event = DataFramework::Get<TriggerManager>()->GetMicroEventsManager().GetCurrentWatermarkEvent();
    if (event) ShowSkinPicture(icon, MicroEventAddressable(event->skin).GetEventLoseLevelWatermarkSpriteAddress());
}

// During a tournament, players get a snow globe when they win a level for the first time. This shows the globe that they don't get
// because they lose the level. The more often they have lost it before, the simpler the globe is.
void ShowGlobe(const Engine::Handle<Engine::Image>& icon, int earlierLosses) {
    const auto globe = icon->GetComponentInChildren<SnowGlobeItem>(/*withInactive=*/true);
    icon->SetEnabled(false);   // the globe consists of several pictures, which replace the icon
    globe->GetObject().SetActive(true);
    globe->UpdateGlobe(earlierLosses);
}

// Lets a lost item disappear, once the player has had time to see it.
void PlayLoseLater(const Engine::Handle<LostItem>& item) {
    const auto lose = [item] {
        if (item) item->PlayLose();   // null if the list has been replaced since
    };
    // PopupManager runs this command, because the item's popup isn't active yet.
    Commands::RunOn(Commands::Delayed(loseDelay, lose), Popup::PopupManager::GetInstance());
}

}  // namespace

void LostItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, icon, numberText, lostAnimator);
}

void LostItem::Show(const std::string& sprite, int amount) {
    icon->SetSprite(Engine::Sprite::Find(sprite));
    numberText->SetText(amount == 0 ? "" : fmt::to_string(amount));
}

void LostItem::PlayLose() { lostAnimator->Play("LostItem"); }

void LosingContentArea::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, itemTemplate, firstRow, secondRow);
}

// Lists what the player loses if they lose a level, in the order in which it is shown. All of it comes from events. Negative
// amounts are losses, and positive ones are what the player has reached so far.
std::vector<LosingContentArea::Item> LosingContentArea::GetItems(const LosingContent& content) {
    if (!content.level || !content.levelContext) return {};
    std::vector<Item> items;
    // The series of wins for which the player gets free boosters.
    if (IsLuckyStreakAtStake(content)) items.push_back({.sprite = "level/lost_luck", .amount = content.luckyStreakLevel});

    if (content.lossesBeforeFirstWin) {   // the first win would earn a snow globe, in a tournament
        const auto showGlobe = [losses = *content.lossesBeforeFirstWin](const auto& icon) { ShowGlobe(icon, losses); };
        items.push_back({.sprite = "snow_globe/globe", .adaptIcon = showGlobe});
    }

    const bool hasCityPass = !DataFramework::Get<BattlePassManager>()->HasEnded();
    if (hasCityPass && content.lostBattlePassPoints > 0) {
        items.push_back({.sprite = "level/lost_pass", .amount = -content.lostBattlePassPoints, .adaptIcon = ShowPassCurrency});
    }

    // "EOC" means "end of content": the Lantern Festival, with levels for players who have finished all cities.
    const bool isInFestival = dynamic_cast<const EOCLevelContext*>(content.levelContext.get()) != nullptr;
    if (isInFestival && content.reachedEOCPoints > 0) {
        items.push_back({.sprite = "level/lost_flower", .amount = content.reachedEOCPoints});
    }

    if (content.collectedWatermarks > 0) {   // fireflies, which are too unimportant for a warning
        items.push_back({.sprite = "level/lost_mark",
                         .amount = -content.collectedWatermarks,
                         .needsWarning = false,
                         .adaptIcon = ShowWatermark});
    }

    UserProgress& progress = GetPlayer().GetProgress();
    if (IsStreakAtStake(progress.GetEvent<StreakEventSetting>(), content)) {
        constexpr int lostBalloons = StreakEventSetting::strikeToLose;   // -1: each lost level costs one, in the lighthouse event
        items.push_back({.sprite = "level/lost_streak", .amount = lostBalloons});
    }

    // Players earn a super booster by several wins, and keep it until they fail to win a level.
    const SuperBoosterSetting& superBooster = progress.GetEvent<SuperBoosterSetting>();
    const bool hasOrJustLostBooster = superBooster.GetShowLosingBooster();
    if (superBooster.IsActive() && hasOrJustLostBooster) {
        const bool isStorm = superBooster.GetCurrentBoosterType() == "Storm";
        items.push_back({.sprite = isStorm ? "super_boosters/storm" : "super_boosters/bomb"});
    }

    const bool wouldLoseRace = DataFramework::Get<MiniTournamentManager>()->CanLoseInLevel();   // in the regatta
    if (wouldLoseRace) items.push_back({.sprite = "regatta/boat_0"});
    return items;
}

// Up to four items are in one row. More items are in two rows, and the second row is never shorter than the first.
int LosingContentArea::GetFirstRowCount(int count) { return count < 5 ? count : count == 5 ? 2 : 3; }

// Shows what the player loses together with a level, for example their progress in an event. Many items need a second row. If the
// level is already lost, the player sees how the items disappear.
void LosingContentArea::Prepare(const LosingContent& content, bool isLevelLost) {
    // Destroy() would keep the old items until the end of the frame, and the new ones would first be placed beside them.
    for (const auto& item : items) item->GetObject().DestroyImmediately();
    items.clear();
    const std::vector<Item> lost = GetItems(content);
    const int inFirstRow = GetFirstRowCount(static_cast<int>(lost.size()));
    GetObject().SetActive(!lost.empty());
    needsWarning = std::ranges::any_of(lost, &Item::needsWarning);   // before the player gives up
    secondRow->GetObject().SetActive(std::ssize(lost) > inFirstRow);
    for (const Item& each : lost) {
        const auto& row = std::ssize(items) < inFirstRow ? firstRow : secondRow;
        const auto item = Engine::SceneObject::Instantiate(itemTemplate->GetObject(), row.Get()).GetComponent<LostItem>();
        item->Show(each.sprite, each.amount);
        if (each.adaptIcon) each.adaptIcon(item->GetIcon());   // for example, the icon can depend on the event
        items.push_back(item);
        if (isLevelLost) PlayLoseLater(item);
    }
}

}  // namespace Corvex::Zuzivaz
