#include "game/events/boosters/SuperBoosterEventPopup.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/audio/AudioController.h"
#include "game/events/boosters/SuperBoosterLook.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector3;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(SuperBoosterEventPopup)
REGISTER_COMPONENT(SuperBoosterEventHelp)
REGISTER_COMPONENT(SuperBoosterEventEnd)

namespace {

SuperBoosterSetting& GetSetting() { return GetPlayer().GetProgress().GetEvent<SuperBoosterSetting>(); }
SuperBoosterLook GetLook() { return SuperBoosterLook(GetSetting().GetCurrentBoosterType()); }

}  // namespace

// --- SuperBoosterEventPopup

void SuperBoosterEventPopup::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, activated, notActivated, background, progressBar, progressIcon, badge, flyingBadge, title, description,
             progressText, activatedObjects, playButton, infoButton);
}

void SuperBoosterEventPopup::OnCreate() {
    PopupBase::OnCreate();
    playButton->clicked.Add(this, &SuperBoosterEventPopup::OnPlayButtonClicked);
    infoButton->clicked.Add(this, &SuperBoosterEventPopup::InfoButtonClicked);
}

void SuperBoosterEventPopup::OnFadedIn() {
    if (auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<EventInfoFTUE>()) tutorial->infoButton = infoButton;
}

// Shows how many levels the player still has to win to earn a super booster, or celebrates that they have earned it.
void SuperBoosterEventPopup::UpdatePopup(const PopupData& newData) {
    SuperBoosterSetting& setting = GetSetting();
    const bool isActivated = setting.GetBoosterActivated();
    const SuperBoosterLook look = GetLook();
    background->SetSprite(look.GetPicture(isActivated ? "active" : "waiting"));
    for (const auto& image : {progressIcon, badge, flyingBadge}) image->SetSprite(look.GetPicture("badge"));
    title->SetText(Translate(look.GetText(isActivated ? "active_header" : "waiting_header")));
    activated->SetActive(isActivated);
    notActivated->SetActive(!isActivated);
    flyingBadge->GetObject().SetActive(false);
    if (isActivated) {
        const auto data = newData.As<SuperBoosterEventPopupData>();   // null if the player has opened the popup
        ShowActivation(data ? std::optional(data->badgePos) : std::nullopt);
    } else {
        ShowProgress();
    }
    // Runs when the player closes the popup. If it disappears before that, for example because the game ends, it opens again.
    onSeen = [&setting, isActivated] {
        setting.SetHasSeenIntro(true);
        if (isActivated) setting.SetHasSeenActivation(true);
    };
    // This popup shows all changes, so the button on the map needn't do it, too.
    setting.requireVisualUpdate = false;
    setting.MarkProgressAsSeen();
}

// Shows how many levels the player still has to win until they get the super booster.
void SuperBoosterEventPopup::ShowProgress() {
    const int target = std::max(GetSetting().GetWinsToActivate(), 1), wins = GetSetting().GetCurrentWins();
    description->SetText(Translate(GetLook().GetText("waiting_text"), target - wins));
    progressText->SetText(fmt::format("{} / {}", wins, target));
    progressBar->SetFillAmount(static_cast<float>(wins) / static_cast<float>(target));
}

// Shows that the super booster is active. The first time, its badge flies from `badgePos` into the popup. Everything else then
// appears with the badge.
void SuperBoosterEventPopup::ShowActivation(std::optional<Vector3> badgePos) {
    description->SetText(Translate(GetLook().GetText("active_text")));
    const bool isNew = !GetSetting().GetHasSeenActivation();
    for (const auto& object : activatedObjects) object->SetActive(!isNew);
    if (!isNew) return;
    const Vector3 start = badgePos.value_or(badge->GetTransform().GetPosition());
    Commands::RunOn(FlyBadgeIntoPopup(start), PopupManager::GetInstance());
}

// Moves the badge along an arc from the map's button to its place in the popup.
CommandEnumerator SuperBoosterEventPopup::FlyBadgeIntoPopup(Vector3 from) {
    co_yield Commands::WaitForSeconds(0.4);   // until the popup has opened
    Engine::Transform& flying = flyingBadge->GetTransform();
    flying.SetPosition(from);
    flying.SetLocalScale(Vector3(0.4f));
    flyingBadge->GetObject().SetActive(true);
    const Vector3 controlPoint = from + Vector3(-0.2f, 2.5f, 0);   // above the start, so that the badge first rises
    co_yield Commands::Parallel(
        Commands::ScaleTo(flyingBadge, 1, 2, Ease::InOutSin()),
        Commands::MoveAlongBezier(flyingBadge, controlPoint, controlPoint, badge->GetTransform().GetPosition(), 2,
                                  Ease::InOutSin()));
    for (const auto& object : activatedObjects) object->SetActive(true);   // parts of the popup that were hidden until now
    flyingBadge->GetObject().SetActive(false);
    AudioController::GetInstance().PlayAudio(SoundEffectType::ConfettiExplosion);
    co_yield Commands::PlayScaleHighlight(badge, 0.5f);
}

void SuperBoosterEventPopup::InfoButtonClicked() {
    MarkSeen();
    PopupManager::GetInstance().ShowPopup<SuperBoosterEventHelp>(OpenFlags::ClearStack);
}

void SuperBoosterEventPopup::OnPlayButtonClicked() {
    Close([] { PopupManager::GetInstance().PlayCurrentLevel(); });
}

// --- SuperBoosterEventHelp

void SuperBoosterEventHelp::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, picture, title, upperText, middleText, bottomText, printText, fakeProgressText, fakeProgress);
}

// Explains the event: how many wins a super booster needs, shown with a bar that is almost full, and what the booster does.
void SuperBoosterEventHelp::OnEnable() {
    PopupBase::OnEnable();
    const SuperBooster* event = GetSetting().GetCurrentConfig();
    const SuperBoosterLook look = GetLook();
    picture->SetSprite(look.GetPicture("badge"));
    title->SetText(Translate(look.GetText("waiting_header")));
    const int target = std::max(GetSetting().GetWinsToActivate(), 1), example = target * 9 / 10;
    upperText->SetText(Translate("pu_super_booster_help_upper", target));
    fakeProgressText->SetText(fmt::format("{} / {}", example, target));
    fakeProgress->SetFillAmount(static_cast<float>(example) / static_cast<float>(target));
    middleText->SetText(Translate(look.GetText("help_middle")));
    const long clearedPercent = event ? std::lround(event->stormClearPercentage * 100) : 0;   // pairs that a storm clears
    bottomText->SetText(Translate(look.GetText("help_bottom"), clearedPercent));
    printText->SetText(Translate(look.GetText("help_print")));   // small print: what happens after a lost level
}

// --- SuperBoosterEventEnd

void SuperBoosterEventEnd::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, boosterIcon, header, description);
}

// Tells the player why the event is over: its time is up, or they have had the super booster as often as possible.
void SuperBoosterEventEnd::UpdatePopup(const PopupData& newData) {
    GetSetting().requireVisualUpdate = false;   // the map needn't show the end any more
    const auto data = Expect<SuperBoosterEventEndData>(newData);
    if (!data) return;
    const SuperBoosterLook look(data->boosterType);
    header->SetText(Translate(look.GetText("active_header")));
    const bool isTimeUp = !data->wasUsedUp;
    description->SetText(Translate(look.GetText(isTimeUp ? "end_time" : "end_max")));
    boosterIcon->SetSprite(look.GetPicture("badge"));
}

}  // namespace Corvex::Zuzivaz
