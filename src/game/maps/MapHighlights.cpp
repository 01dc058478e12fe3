#include "game/maps/MapHighlights.h"

#include <span>

#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/board/content/LevelData.h"
#include "game/events/tasks/ChallengeItem.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/DueTutorials.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/MapScroll.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/HighlightLayer.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/play/souvenirs/CollectionContainer.h"
#include "game/popups/framework/GoogleBackButtonManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupGetMoreStars.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;
using Zuzivaz::ChallengeType;

REGISTER_COMPONENT(MapHighlights)

namespace {

constexpr double fadeDuration = 0.3, popupCloseSeconds = 1.0333333;
constexpr ChallengeType metInAnyLevel[] = {ChallengeType::UsePowerUp, ChallengeType::UseBoost, ChallengeType::UseGold};
constexpr ChallengeType metAtFestival[] = {ChallengeType::Score, ChallengeType::Stars, ChallengeType::Matches,
                                       ChallengeType::WinLevels};

bool Contains(std::span<const ChallengeType> types, ChallengeType type) { return std::ranges::find(types, type) != types.end(); }

bool HaveBlueStarsBegun() {
    return DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar).CanParticipate();
}

}  // namespace

void MapHighlights::Describe(Engine::Fields& fields) {
    AUTHORED(fields, highlightLayer, collection);
}

LevelMapBehaviour& MapHighlights::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

void MapHighlights::OnCreate() {
    marks.changed = [self = Engine::Handle(this)](bool isShown) {
        if (self && !isShown) self->EndHighlight();
    };
    collection->bought.Add(this, &MapHighlights::Close);
    highlightLayer->GetBackButton()->clicked.Add(this, &MapHighlights::Close);
    DataFramework::Get<GoogleBackButtonManager>()->RegisterListener(this, BackButtonListener::MapHighlights);
}

void MapHighlights::OnEnable() {
    Zuzivaz::PopupGetMoreStars::queriedStars.Add(this, &MapHighlights::HighlightLevelsWithMissingStars);
    Zuzivaz::ChallengeItem::challengeRequested.Add(this, &MapHighlights::HighlightLevelsForChallenge);
    LevelButton::ticketWanted.Add(this, &MapHighlights::ShowWayThroughGate);
    InterfaceTicketUi::souvenirsWanted.Add(this, &MapHighlights::ShowCollection);
}

void MapHighlights::OnDisable() {
    Zuzivaz::PopupGetMoreStars::queriedStars.Remove(this, &MapHighlights::HighlightLevelsWithMissingStars);
    Zuzivaz::ChallengeItem::challengeRequested.Remove(this, &MapHighlights::HighlightLevelsForChallenge);
    LevelButton::ticketWanted.Remove(this, &MapHighlights::ShowWayThroughGate);
    InterfaceTicketUi::souvenirsWanted.Remove(this, &MapHighlights::ShowCollection);
    Close();
}

bool MapHighlights::OnGoogleBackButtonPressed() {
    const bool isUsed = IsHighlighting();
    Close();
    return !isUsed;
}

// --- Levels to highlight

// If every level helps with the challenge, opens the next level. Otherwise highlights the levels that help.
void MapHighlights::HighlightLevelsForChallenge(ChallengeType type) {
    const bool isForBlueStars = type == ChallengeType::BlueStars;
    const bool helpsAtFestival = isForBlueStars ? HaveBlueStarsBegun() : Contains(metAtFestival, type);
    const bool helpsAnyLevel = Contains(metInAnyLevel, type) || (GetMap().IsEOC() && helpsAtFestival);
    if (helpsAnyLevel && GetComponent<LevelEntry>()->PlayCurrentLevel()) return;
    Levels found;
    for (const auto& button : GetMap().GetLevelButtons()) {
        if (!button->GetData() || !button->IsUnlocked()) continue;
        const bool helps = isForBlueStars
                               ? button->CanGiveBlueStars()
                               : button->GetData()->HasGoal(button->GetLevelSetting().GetStarCount(),
                                                            helpsAnyLevel ? ChallengeType::WinLevels : type);
        if (helps) found.push_back(button);
    }
    ShowFound(found, "highlight_challenge", isForBlueStars ? "pu_messages_noBlueStars" : "pu_messages_noLevelForChallenge");
}

void MapHighlights::HighlightLevelsWithMissingStars() {
    const Attention request = Attention::Take();
    request.Keep(GetMap().HideControls());
    const auto show = [this, request] {
        if (!request) return;
        Levels found;
        for (const auto& button : GetMap().GetLevelButtons()) {
            if (button->IsUnlocked() && button->GetLevelSetting().GetStarCount() < 3) found.push_back(button);
        }
        ShowFound(found, "highlight_stars", "pu_messages_noLevelsForStars");
    };
    Commands::RunOn(Commands::Delayed(popupCloseSeconds, show), *this);
}

void MapHighlights::ShowFound(const Levels& found, const char* explanation, const char* noneFound) {
    if (found.empty()) {
        Zuzivaz::ShowNotice(Translate(noneFound), Popup::OpenFlags::ClearStack);
        return;
    }
    Show(Translate(explanation));
    for (const auto& button : found) button->SetActiveHighlight(true);
    const int furthest = found.back()->GetData()->worldLevelIndex.levelIndex;
    Commands::RunOn(GetComponent<MapScroll>()->FocusView(attention, furthest), *this);
}

// Highlights levels with missing souvenirs. If no unlocked level has any, or the ticket is already
// complete, highlights the next level instead.
void MapHighlights::ShowCollection() {
    if (IsHighlighting() || !GetMap().IsLevelMapReady()) return;
    const bool needsLevels = InterfaceTicketUi::GetInstance()->TicketNeedsLevels();
    Show(Translate(needsLevels ? "pa_map_reachGate" : "highlight_souveniers"));
    if (needsLevels) {
        const int furthest = GetPlayer().GetProgress().GetMaxLevel();
        if (const auto button = GetMap().GetButton(furthest)) button->SetActiveHighlight(true);
    } else {
        for (const auto& button : GetMap().GetLevelButtons()) button->SetActiveHighlightForCollectibles();
    }
    Commands::RunOn(FadeCollection(true), *this);
    FocusClosestHighlightedButton();
}

void MapHighlights::FocusClosestHighlightedButton() {
    const MapScroll& scroll = *GetComponent<MapScroll>();
    const auto getDistance = [&](const auto& button) {
        const int level = button->GetData()->worldLevelIndex.levelIndex;
        return std::abs(scroll.GetOffset(level) - scroll.GetCurrentOffset());
    };
    Levels marked;
    std::ranges::copy_if(GetMap().GetLevelButtons(), std::back_inserter(marked), &LevelButton::IsHighlighted);
    if (marked.empty()) return;
    const auto closest = *std::ranges::min_element(marked, {}, getDistance);
    Commands::RunOn(GetComponent<MapScroll>()->FocusView(attention, closest->GetData()->worldLevelIndex.levelIndex), *this);
}

void MapHighlights::ShowWayThroughGate() {
    InterfaceTicketUi::GetInstance()->IsTicketOpenable() ? StartPressTicketFtue() : ShowCollection();
}

// Makes the ticket shine, and then starts the tutorial that explains it.
void MapHighlights::StartPressTicketFtue() {
    if (!attention.IsOver() && !IsHighlighting()) return;   // the tutorial is already about to start
    attention = Attention::Take();
    const auto shine = [] { InterfaceTicketUi::GetInstance()->AnimateButtonShine(); };
    const auto explain = [this] { DueTutorials::ShowTicket(std::exchange(attention, {})); };
    Commands::RunOn(Commands::Sequence(Commands::WaitForSeconds(0.4), Commands::Do(shine), Commands::WaitForSeconds(0.35),
                                       Commands::Do(explain)),
                    *this);
}

// --- Dark layer

void MapHighlights::Show(const std::string& explanation) {
    attention = Attention::Take();
    attention.Keep(GetMap().HideControls());
    attention.Keep(marks.Hold());
    highlightLayer->Show(explanation, GetMap().GetCityMap()->GetTransform());
    Commands::RunOn(highlightLayer->Fade(true), *this);
}

void MapHighlights::EndHighlight() {
    StopAllRoutines();
    for (const auto& button : GetMap().GetLevelButtons()) button->SetActiveHighlight(false);
    Commands::RunOn(highlightLayer->Fade(false), PopupManager::GetInstance());
    if (!collection->GetObject().IsActiveSelf()) return;
    collection->HideCurrencyBar();
    Commands::RunOn(FadeCollection(false), PopupManager::GetInstance());
    Commands::RunOn(Commands::Sequence(Commands::WaitForSeconds(1), Commands::Do(&DueTutorials::ShowOpenGate)), *this);
}

CommandEnumerator MapHighlights::FadeCollection(bool isShown) {
    const auto group = collection->GetComponent<Engine::CanvasGroup>();
    collection->GetObject().SetActive(true);
    group->isInteractable = false;
    group->alpha = isShown ? 0 : 1;
    co_yield Commands::AlphaTo(group, isShown ? 1 : 0, fadeDuration);
    collection->GetObject().SetActive(isShown);
    group->isInteractable = true;
}

}  // namespace Corvex
