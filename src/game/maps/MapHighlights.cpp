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
constexpr ChallengeType possibleInEveryLevel[] = {ChallengeType::UsePowerUp, ChallengeType::UseBoost, ChallengeType::UseGold};
constexpr ChallengeType possibleAtFestival[] = {ChallengeType::Score, ChallengeType::Stars, ChallengeType::Matches,
                                                ChallengeType::WinLevels};

bool Contains(std::span<const ChallengeType> types, ChallengeType type) { return std::ranges::find(types, type) != types.end(); }

bool HaveBlueStarsBegun() {
    return DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar).CanParticipate();
}

}  // namespace

void MapHighlights::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, highlightLayer, collection);
}

LevelMapBehaviour& MapHighlights::GetMap() const { return *GetComponent<LevelMapBehaviour>(); }

// This class darkens the map, and highlights levels that the player is looking for, for example those with missing souvenirs. Here,
// it prepares everything that ends such a highlight.
void MapHighlights::OnCreate() {
    // Show() takes a token, and the highlight lasts as long as this token exists. It is destroyed when the player does something
    // else, or when Close() is called. `changed` is called then.
    highlight.changed = [self = Engine::Handle(this)](bool hasToken) {
        if (self && !hasToken) self->EndHighlight();
    };
    // This panel shows which souvenirs are missing, and sells them. After a purchase, the player needn't look for them any more.
    collection->bought.Add(this, &MapHighlights::Close);
    highlightLayer->GetBackButton()->clicked.Add(this, &MapHighlights::Close);   // a button on the screen
    // The back button of the phone. OnGoogleBackButtonPressed() also calls Close().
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
    const bool wasHighlighting = IsHighlighting();
    Close();
    return !wasHighlighting;   // true if the next listener should handle the press
}

// --- Levels to highlight

// Called when the player has tapped a daily challenge, for example "win levels" or "collect teddies", or wants blue stars for a
// tournament. Helps them to find a level for it. If every level is suitable, opens the next one. If not, highlights those that are.
void MapHighlights::HighlightLevelsForChallenge(ChallengeType type) {
    if (!IsEveryLevelSuitable(type)) return HighlightSuitableLevels(type);
    const bool hasOpenedLevel = GetComponent<LevelEntry>()->PlayCurrentLevel();
    if (hasOpenedLevel) return;
    // The next level is in another city. So highlight the levels of this city. All are suitable for "win levels", except the first
    // levels of the game, which don't count for challenges.
    HighlightSuitableLevels(ChallengeType::WinLevels);
}

// Returns true if the player can make progress with a challenge in every level of this map. At the Lantern Festival, which follows
// the last city, this is true for more challenges than in a city.
bool MapHighlights::IsEveryLevelSuitable(ChallengeType type) const {
    const bool isForBlueStars = type == ChallengeType::BlueStars;
    const bool isPossibleAtFestival = isForBlueStars ? HaveBlueStarsBegun() : Contains(possibleAtFestival, type);
    return Contains(possibleInEveryLevel, type) || (GetMap().IsLanternFestival() && isPossibleAtFestival);
}

// Highlights the levels of this city in which the player can make progress with a challenge, or win blue stars for a tournament.
void MapHighlights::HighlightSuitableLevels(ChallengeType type) {
    const bool isForBlueStars = type == ChallengeType::BlueStars;
    const auto isSuitable = [=](const LevelButton& button) {
        if (isForBlueStars) return button.CanGiveBlueStars();
        const int starCount = button.GetLevelSetting().GetStarCount();   // a challenge to win stars needs levels that lack some
        return button.GetData()->HasGoal(starCount, type);
    };
    Levels suitable;
    for (const auto& button : GetMap().GetLevelButtons()) {
        if (button->GetData() && button->IsUnlocked() && isSuitable(*button)) suitable.push_back(button);
    }
    const bool isOutsideTournament = isForBlueStars && !HaveBlueStarsBegun();
    const char* noneFound = isOutsideTournament ? "pu_messages_noBlueStars" : "pu_messages_noLevelForChallenge";
    ShowFound(suitable, /*explanation=*/"highlight_challenge", noneFound);
}

// A popup tells the player how many stars they need for the next landmark. Called when they tap its button to find more stars.
// Highlights the levels in which they have fewer than three stars, as soon as the popup has closed.
void MapHighlights::HighlightLevelsWithMissingStars() {
    const Attention request = Attention::TakeFromOthers();   // ends when the player does something else
    // The buttons and counters of the map would appear when the popup closes, only to disappear again for the highlight.
    request.KeepUntilOver(GetMap().HideControls());
    const auto show = [this, request] {
        const bool isStillWanted = !request.IsOver();
        if (isStillWanted) ShowFound(FindLevelsWithMissingStars(), "highlight_stars", "pu_messages_noLevelsForStars");
    };
    Commands::RunOn(Commands::Delayed(popupCloseSeconds, show), *this);
}

MapHighlights::Levels MapHighlights::FindLevelsWithMissingStars() const {
    constexpr int maxStars = 3;
    Levels found;
    for (const auto& button : GetMap().GetLevelButtons()) {
        if (button->IsUnlocked() && button->GetLevelSetting().GetStarCount() < maxStars) found.push_back(button);
    }
    return found;
}

// Called when the player looks for certain levels, for example those with missing stars. `found` contains these levels. Highlights
// them on the darkened map, and scrolls to the last one. If there are none, tells the player so. `explanation` and `noneFound` are
// the keys of translated texts.
void MapHighlights::ShowFound(const Levels& found, const char* explanation, const char* noneFound) {
    if (found.empty()) {
        Zuzivaz::ShowNotice(Translate(noneFound), Popup::OpenFlags::ClearStack);
        return;
    }
    Show(Translate(explanation));   // darkens the map
    for (const auto& button : found) button->SetActiveHighlight(true);
    const int lastLevel = found.back()->GetData()->worldLevelIndex.levelIndex;
    // Show() has set `attention`, which ends when the player does something else. The map stops scrolling then.
    Commands::RunOn(GetComponent<MapScroll>()->FocusView(attention, lastLevel), *this);
}

// Players collect souvenirs in levels to complete a ticket, which opens the next gate on the road. Called when they look for more
// souvenirs. Highlights levels that have some, and opens a panel that shows and sells the souvenirs.
void MapHighlights::ShowCollection() {
    if (IsHighlighting() || !GetMap().IsLevelMapReady()) return;
    // True if no unlocked level has missing souvenirs, or if the ticket is complete, but the player hasn't reached the gate yet. In
    // both cases, they have to win the next level, so highlight that.
    const bool mustWinMoreLevels = InterfaceTicketUi::GetInstance()->MustWinMoreLevels();
    Show(Translate(mustWinMoreLevels ? "pa_map_reachGate" : "highlight_souveniers"));   // darkens the map, and shows this text
    if (mustWinMoreLevels) {
        const int furthest = GetPlayer().GetProgress().GetMaxLevel();
        if (const auto button = GetMap().GetButton(furthest)) button->SetActiveHighlight(true);
    } else {
        for (const auto& button : GetMap().GetLevelButtons()) button->SetActiveHighlightForCollectibles();
    }
    Commands::RunOn(FadeCollection(/*isShown=*/true), *this);
    FocusClosestHighlightedButton();
}

// Scrolls to the highlighted level that is closest to the visible part of the map. Stops if the player does something else, because
// `attention` is over then.
void MapHighlights::FocusClosestHighlightedButton() {
    MapScroll& scroll = *GetComponent<MapScroll>();
    const auto getDistance = [&](const auto& button) {
        const int level = button->GetData()->worldLevelIndex.levelIndex;
        return std::abs(scroll.GetOffset(level) - scroll.GetCurrentOffset());
    };
    Levels highlighted;
    std::ranges::copy_if(GetMap().GetLevelButtons(), std::back_inserter(highlighted), &LevelButton::IsHighlighted);
    if (highlighted.empty()) return;
    const auto closest = *std::ranges::min_element(highlighted, {}, getDistance);
    Commands::RunOn(scroll.FocusView(attention, closest->GetData()->worldLevelIndex.levelIndex), *this);
}

// Called when the player wants to pass a closed gate. If its ticket is complete, explains how to use the ticket. Otherwise shows
// where to find the missing souvenirs.
void MapHighlights::ShowWayThroughGate() {
    if (InterfaceTicketUi::GetInstance()->IsTicketOpenable()) {
        ExplainTicket();
    } else {
        ShowCollection();
    }
}

// Gates block the road on the map. The player opens a gate with a ticket, which they complete by collecting souvenirs. Called when
// they want to pass a gate, and have already completed the ticket. Makes the ticket shine, and then starts a tutorial about it.
void MapHighlights::ExplainTicket() {
    // This object only holds `attention` while it highlights levels, or while the tutorial is about to start after an earlier tap.
    const bool isAboutToExplain = !attention.IsOver() && !IsHighlighting();
    if (isAboutToExplain) return;   // ignore the second tap
    attention = Attention::TakeFromOthers();   // also ends the highlighting of levels
    const auto makeTicketShine = [] { InterfaceTicketUi::GetInstance()->AnimateButtonShine(); };
    // The tutorial doesn't start if `attention` is over, because the player has turned to something else.
    const auto startTutorial = [this] { DueTutorials::ShowTicket(std::exchange(attention, {})); };
    Commands::RunOn(Commands::Sequence(Commands::WaitForSeconds(0.4), Commands::Do(makeTicketShine),
                                       Commands::WaitForSeconds(0.35), Commands::Do(startTutorial)),
                    *this);
}

// --- Dark layer

// Darkens the map and shows a text. The caller then highlights some levels, which stand out on the dark map. All this ends when the
// player does something else, because `attention` is over then.
void MapHighlights::Show(const std::string& explanation) {
    attention = Attention::TakeFromOthers();
    // The attention keeps two tokens until it is over. The first one hides the buttons and counters of the map. When the second one
    // is destroyed, EndHighlight() is called.
    attention.KeepUntilOver(GetMap().HideControls());
    attention.KeepUntilOver(highlight.Hold());
    highlightLayer->Prepare(explanation, GetMap().GetCityMap()->GetTransform());   // adds a dark layer to the city's map
    Commands::RunOn(highlightLayer->Fade(/*isShown=*/true), *this);
}

// While levels are highlighted, the rest of the map is dark, and a panel may show which souvenirs the player is looking for. Called
// when the player has closed all this, or does something else. Lets the map look as usual again.
void MapHighlights::EndHighlight() {
    StopAllRoutines();   // for example, the map may still be scrolling to a highlighted level
    for (const auto& button : GetMap().GetLevelButtons()) button->SetActiveHighlight(false);
    // These fades run on PopupManager. On this component, they would stop when the map is hidden or the next highlight ends.
    Commands::RunOn(highlightLayer->Fade(/*isShown=*/false), PopupManager::GetInstance());
    const bool wasCollectionOpen = collection->GetObject().IsActiveSelf();
    if (!wasCollectionOpen) return;
    collection->HideCurrencyBar();
    Commands::RunOn(FadeCollection(/*isShown=*/false), PopupManager::GetInstance());
    // The player may have bought the last missing souvenir in the panel. In that case, a tutorial explains how to open the gate.
    Commands::RunOn(Commands::Sequence(Commands::WaitForSeconds(1), Commands::Do(&DueTutorials::ShowOpenGate)), *this);
}

// Fades the panel with the souvenirs in or out. The player can't use the panel meanwhile.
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
