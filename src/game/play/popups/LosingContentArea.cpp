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

// Tells whether the player falls back in the lighthouse event if they lose this level.
bool IsStreakAtStake(StreakEventSetting& streak, const LosingContent& content) {
    const bool isRunning = streak.CanClimb() && streak.TryValidate() && !streak.GetNoFallBack();
    return isRunning && (content.isTileSetMode || content.level->IsLevelNeverCompletedBefore());
}

void ShowPassCurrency(const Engine::Handle<Engine::Image>& icon) {
    icon->SetOverrideSprite(DataFramework::Get<BattlePassManager>()->LoadImages(BattlePassAddressableImgType::CityPassCurrency));
}

void ShowWatermark(const Engine::Handle<Engine::Image>& icon) {
    const MicroEvent* event = DataFramework::Get<TriggerManager>()->GetMicroEventsManager().GetCurrentWatermarkEvent();
    if (event) ShowSkinPicture(icon, MicroEventAddressable(event->skin).GetEventLoseLevelWatermarkSpriteAddress());
}

// Shows the globe that the player doesn't get because they lose the level. Globes are prizes for the first win in a level. The base
// of the globe shows the number of attempts.
void ShowGlobe(const Engine::Handle<Engine::Image>& icon, int retryCount) {
    const auto globe = icon->GetComponentInChildren<SnowGlobeItem>(true);
    icon->SetEnabled(false);
    globe->GetObject().SetActive(true);
    globe->UpdateGlobe(retryCount);
}

}  // namespace

void LostItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, icon, numberText, lostAnimator);
}

void LostItem::Show(const std::string& sprite, int amount) {
    icon->SetSprite(Engine::Sprite::Find(sprite));
    numberText->SetText(amount == 0 ? "" : fmt::to_string(amount));
}

void LostItem::PlayLose() { lostAnimator->Play("LostItem"); }

void LosingContentArea::Describe(Engine::Fields& fields) {
    AUTHORED(fields, itemTemplate, firstRow, secondRow);
}

// Lists what the player loses together with a level, in the order in which it is shown.
std::vector<LosingContentArea::Item> LosingContentArea::GetItems(const LosingContent& content) {
    if (!content.level || !content.levelContext) return {};
    UserProgress& progress = GetPlayer().GetProgress();
    // Once a level is lost, the saved streak is already reset. So only `content` tells whether the player had one.
    const bool isLuckyLevel = content.luckyStreakLevel > 0 &&
                              DataFramework::Get<LuckyStreakManager>()->IsLuckyStreakLevel(
                                  *content.levelContext, content.level->worldLevelIndex.worldIndex, /*checkProgress=*/false);
    const bool isInFestival = dynamic_cast<const EOCLevelContext*>(content.levelContext.get()) != nullptr;
    const bool hasBattlePass = !DataFramework::Get<BattlePassManager>()->HasEnded();
    const SuperBoosterSetting& superBooster = progress.GetEvent<SuperBoosterSetting>();
    const bool losesSuperBooster = superBooster.IsActive() && superBooster.GetShowLosingBooster();
    const auto showGlobe = [tries = content.lossesBeforeFirstWin.value_or(0)](auto& icon) { ShowGlobe(icon, tries); };
    const char* const boosterSprite =
        superBooster.GetCurrentBoosterType() == "Storm" ? "super_boosters/storm" : "super_boosters/bomb";

    // Whether each item is at stake, and the item. Amounts are displayed with their sign: "-3" for a loss, and "3" for what the
    // player has reached so far. Players aren't warned if they would only lose fireflies ("watermarks"). The globe is a prize for
    // the first win in a level, and shows how often the player has lost this level before.
    const std::pair<bool, Item> all[] = {
        {isLuckyLevel, {.sprite = "level/lost_luck", .amount = content.luckyStreakLevel}},
        {content.lossesBeforeFirstWin.has_value(), {.sprite = "snow_globe/globe", .adaptIcon = showGlobe}},
        {hasBattlePass && content.lostBattlePassPoints >= 1,
         {.sprite = "level/lost_pass", .amount = -content.lostBattlePassPoints, .adaptIcon = ShowPassCurrency}},
        {isInFestival && content.reachedEOCPoints > 0, {.sprite = "level/lost_flower", .amount = content.reachedEOCPoints}},
        {content.collectedWatermarks >= 1,
         {.sprite = "level/lost_mark", .amount = -content.collectedWatermarks, .needsWarning = false, .adaptIcon = ShowWatermark}},
        {IsStreakAtStake(progress.GetEvent<StreakEventSetting>(), content),
         {.sprite = "level/lost_streak", .amount = StreakEventSetting::strikeToLose}},   // always -1: a step back in the lighthouse
        {losesSuperBooster, {.sprite = boosterSprite}},
        {DataFramework::Get<MiniTournamentManager>()->CanLoseInLevel(), {.sprite = "level/lost_race"}},
    };
    std::vector<Item> items;
    for (const auto& [isAtStake, item] : all) {
        if (isAtStake) items.push_back(item);
    }
    return items;
}

// Up to four items are in one row. More items are in two rows, and the second row is never shorter than the first.
int LosingContentArea::GetFirstRowCount(int count) { return count < 5 ? count : count == 5 ? 2 : 3; }

// Fills the rows with everything that the player loses together with a level. The area is hidden if there is nothing to lose. If
// the level is already lost, the items disappear with an animation.
void LosingContentArea::Prepare(const LosingContent& content, bool isLevelLost) {
    for (const auto& item : items) item->GetObject().Destroy();
    items.clear();
    const std::vector<Item> lost = GetItems(content);
    const int inFirstRow = GetFirstRowCount(static_cast<int>(lost.size()));
    GetObject().SetActive(!lost.empty());
    needsWarning = std::ranges::any_of(lost, &Item::needsWarning);
    secondRow->GetObject().SetActive(std::ssize(lost) > inFirstRow);
    for (const Item& each : lost) {
        const auto& row = std::ssize(items) < inFirstRow ? firstRow : secondRow;
        const auto item = Engine::SceneObject::Instantiate(itemTemplate->GetObject(), row.Get()).GetComponent<LostItem>();
        item->Show(each.sprite, each.amount);
        if (each.adaptIcon) each.adaptIcon(item->GetIcon());
        items.push_back(item);
        if (!isLevelLost) continue;
        const auto lose = [item] {
            if (item) item->PlayLose();
        };
        // PopupManager runs this command, because the area isn't active yet.
        Commands::RunOn(Commands::Delayed(loseDelay, lose), Popup::PopupManager::GetInstance());
    }
}

}  // namespace Corvex::Zuzivaz
