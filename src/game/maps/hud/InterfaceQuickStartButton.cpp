#include "game/maps/hud/InterfaceQuickStartButton.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/TimeHelper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/eoc/EOCTournament.h"

namespace Corvex {

using CommandLibrary::CommandQueue;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(InterfaceQuickStartButton)

void InterfaceQuickStartButton::Describe(Engine::Fields& fields) {
    AUTHORED(fields, button, playButtonText, levelTypeText, crusieText, normalButtonImage, hardButtonImage, lockImage,
             eocTournamentStatus);
}

void InterfaceQuickStartButton::OnCreate() {
    Assertions::Assert::IsTrue(normalButtonImage && hardButtonImage, "normalButtonImage != null && hardButtonImage != null");
    button->clicked.Add(this, &InterfaceQuickStartButton::ShowPlayPu);
}

void InterfaceQuickStartButton::OnUpdate() {
    const double delta = Engine::Clock::GetDelta();
    countdown.Update(delta);
    scaling.Update(delta);
}

void InterfaceQuickStartButton::Hide(bool animate) { SetShown(false, animate); }

void InterfaceQuickStartButton::SetShown(bool shown, bool animate) {
    if (isShown == shown) return;
    isShown = shown;
    Engine::Transform& place = GetTransform();
    scaling = CommandQueue();
    if (shown) {
        GetObject().SetActive(true);
        place.SetLocalScale(Engine::Vector3(0));
        scaling.Enqueue(Commands::ScaleTo(place, 1, 0.1, Ease::OutBounce()));
    } else if (animate) {
        scaling.Enqueue(Commands::ScaleTo(place, 0, 0.1, Ease::OutSin()), Commands::SetActive(GetObject(), false));
    } else {
        GetObject().SetActive(false);
    }
}

void InterfaceQuickStartButton::UpdateButton(const Look& look) {
    levelIndex = look.levelIndex;
    SetShown(true, false);
    if (!look.isEOC && lockImage) {
        lockImage->SetActive(GetPlayer().GetProgress().IsClosedGateReached());
    }
    button->SetButtonEnabledSprite(look.isMarkedHard ? hardButtonImage : normalButtonImage);
    playButtonText->SetFont(look.isMarkedHard ? "VioletButton" : "GreenButton");
    playButtonText->SetText(GetLevelText(look));
    levelTypeText->GetObject().SetActive(look.isMarkedHard);
    levelTypeText->SetText(Translate("quick_play_button_level_hard"));
    crusieText->GetObject().SetActive(look.isLastWorldCompleted);
    crusieText->SetText(Translate("eoc_quick_play_button_level"));

    countdown = CommandQueue();
    if (!eocTournamentStatus) return;
    eocTournamentStatus->SetEnabled(look.isEOC && !look.isTournamentEnded);
    eocTournamentStatus->SetText("");
    if (!look.isEOC || look.isTournamentEnded) return;
    countdown.Enqueue(Commands::RepeatForever(Commands::Do([this] { eocTournamentStatus->SetText(GetCountdown()); }),
                                              Commands::WaitForSeconds(1)));
}

std::string InterfaceQuickStartButton::GetLevelText(const Look& look) const {
    if (look.isEOC && look.isTournamentEnded) return Translate("pu_tournamentEnd_header");
    if (look.isEOC && !look.eocLevelReady) return Translate("generic_server_unreachable");
    return Translate("quick_play_button_level", look.levelNumber);
}

std::string InterfaceQuickStartButton::GetCountdown() const {
    if (!Zuzivaz::EOCTournament::IsCurrent()) return {};
    const auto* next = GetConfiguration().GetFirstUnreleasedCity();
    const std::chrono::milliseconds left =
        next ? std::chrono::milliseconds(next->releaseTimestamp - Engine::Clock::GetUnixMilliseconds())
             : DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserEOC).GetRemainingTimeSpan();
    if (left < std::chrono::milliseconds(0)) return {};
    return Translate(next ? "eoc_next_city_status" : "eoc_next_tournament_status",
                     TimeHelper::GenerateTimeString("", left, "", false, true));
}

}  // namespace Corvex
