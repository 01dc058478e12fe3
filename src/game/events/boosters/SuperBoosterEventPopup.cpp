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
    LIST_FIELDS(fields, activated, notActivated, background, progressBar, progressIcon, badge, flyingBadge, title, description,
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

// Celebrates that the player has earned a super booster. Its badge flies from the button on the map (`from`) to its place in the
// popup. There are two badges: a copy that flies, and the real one in the popup, which is hidden until the copy has arrived.
CommandEnumerator SuperBoosterEventPopup::FlyBadgeIntoPopup(Vector3 from) {
    co_yield Commands::WaitForSeconds(0.4);   // until the popup has opened
    Engine::Transform& flying = flyingBadge->GetTransform();
    flying.SetPosition(from);
    flying.SetLocalScale(Vector3(0.4f));   // as small as on the map
    flyingBadge->GetObject().SetActive(true);
    constexpr float flightSeconds = 2;
    const Vector3 controlPoint = from + Vector3(-0.2f, 2.5f, 0);   // above the start, so that the badge first rises
    co_yield Commands::Parallel(
        Commands::ScaleTo(flyingBadge, 1, flightSeconds, Ease::InOutSin()),
        Commands::MoveAlongBezier(flyingBadge, controlPoint, controlPoint, badge->GetTransform().GetPosition(), flightSeconds,
                                  Ease::InOutSin()));
    for (const auto& object : activatedObjects) object->SetActive(true);   // the real badge, with rays and confetti
    flyingBadge->GetObject().SetActive(false);
    AudioController::GetInstance().PlayAudio(SoundEffectType::ConfettiExplosion);
    co_yield Commands::PlayScaleHighlight(badge, 0.5f);
}

void SuperBoosterEventPopup::InfoButtonClicked() {
    if (!GetSetting().IsActive()) return ClosePopup();   // the event has ended meanwhile, so there is nothing to explain
    MarkSeen();
    PopupManager::GetInstance().ShowPopup<SuperBoosterEventHelp>(OpenFlags::ClearStack);
}

void SuperBoosterEventPopup::OnPlayButtonClicked() {
    Close([] { PopupManager::GetInstance().PlayCurrentLevel(); });
}

// --- SuperBoosterEventHelp

void SuperBoosterEventHelp::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, picture, title, upperText, middleText, bottomText, printText, fakeProgressText, fakeProgress);
}

// Explains an event in which players earn a strong booster by winning several levels.
void SuperBoosterEventHelp::OnEnable() {
    PopupBase::OnEnable();
    const SuperBoosterLook look = GetLook();   // there are two kinds of these boosters, with different pictures and texts
    picture->SetSprite(look.GetPicture("badge"));
    title->SetText(Translate(look.GetText("waiting_header")));

    // How many levels the player has to win. As an example, a progress bar shows 90 % of them.
    const int winsToEarn = std::max(GetSetting().GetWinsToActivate(), 1), exampleWins = winsToEarn * 9 / 10;
    upperText->SetText(Translate("pu_super_booster_help_upper", winsToEarn));
    fakeProgressText->SetText(fmt::format("{} / {}", exampleWins, winsToEarn));
    fakeProgress->SetFillAmount(static_cast<float>(exampleWins) / static_cast<float>(winsToEarn));

    // What the booster does. One kind is a storm, which clears a part of the board.
    middleText->SetText(Translate(look.GetText("help_middle")));
    const SuperBooster* event = GetSetting().GetCurrentConfig();
    const long clearedPercent = event ? std::lround(event->stormClearPercentage * 100) : 0;
    bottomText->SetText(Translate(look.GetText("help_bottom"), clearedPercent));
    printText->SetText(Translate(look.GetText("help_print")));   // small print: what happens after a lost level
}

// --- SuperBoosterEventEnd

void SuperBoosterEventEnd::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, boosterIcon, header, description);
}

// Players can earn a strong booster ("super booster") in an event. Tells them that the event is over, and why.
void SuperBoosterEventEnd::UpdatePopup(const PopupData& newData) {
    GetSetting().requireVisualUpdate = false;   // the map needn't show the end any more
    const auto data = Expect<SuperBoosterEventEndData>(newData);
    if (!data) return;
    const SuperBoosterLook look(data->boosterType);   // each kind of booster has its own picture and texts
    header->SetText(Translate(look.GetText("active_header")));
    // Either the player has earned the booster as often as possible, or the event's time is up.
    description->SetText(Translate(look.GetText(data->wasUsedUp ? "end_max" : "end_time")));
    boosterIcon->SetSprite(look.GetPicture("badge"));
}

}  // namespace Corvex::Zuzivaz
