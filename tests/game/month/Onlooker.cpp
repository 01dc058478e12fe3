#include "game/month/Onlooker.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "engine/ui/Selectable.h"
#include "game/Play.h"
#include "game/content/DownloadProgressBar.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/HighlightLayer.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageMaps.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/views/TileView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/ButtonBlockManager.h"
#include "game/widgets/input/DragDetector.h"
#include "game/widgets/input/FastForward.h"
#include "services/partners/PartnerScreen.h"

namespace Corvex {

using Engine::Input;
using Engine::World;
using Popup::PopupManager;

namespace {

// All times are in seconds.
constexpr double maxTapDelay = 5;      // a popup that opens later isn't the result of the tap
constexpr double maxLoginTime = 15;
constexpr double minPause = 0.1;       // if the next popup opens sooner, it counts as opened over the previous one
constexpr double lookInterval = 0.1;   // between two checks of the map, which are too slow for each frame
constexpr double maxUnresponsive = 2, maxWithoutPlayButton = 5;

// Popups that may open without a tap.
using Names = std::initializer_list<std::string_view>;
constexpr Names onBoards = {
    "PopupStageBanner", "PopupStageBannerFirstWins",                                 // during a level
    "PopupWinCeremony", "PopupContinue", "PopupContinueNoShuffle", "PopupFail",      // at the end of a level
    "PopupPause",                                                                    // when the game resumes
};
constexpr Names results = {   // may open over another popup or page
    "GiftEffect", "GiftEffectPiggyBank", "PopupRewardsFly", "PopupWelcomeWeekRewardsFly", "PopupSpinWheelRewardsAnimation",
    "PopupSpinWheelRespin", "PopupDailySpinGolden", "PopupLadderOfferComplete", "PopupSaleResult", "PopupMoreAds",
    "PopupErrorCode",            // says that something isn't available
    "PopupAccountSheet",         // the device's own window for logins
};
constexpr Names onTheWay = {     // while a level or a city is loaded
    "PopupStandardOffer", "PopupLadderOffer", "PopupPageLadderOffer",                // offers of boosters
    "PopupYesNo", "PopupErrorCode",                                                  // missing content
};
constexpr Names news = {"PopupExperimentReload", "PopupProgressSelection"};          // these always open by themselves
constexpr std::string_view board = "a board", map = "the map", way = "the way into a level", curtain = "a transition";

bool Has(Names names, std::string_view name) { return std::ranges::find(names, name) != names.end(); }

std::string GetScene() {
    if (!Zuzivaz::ZuzivazSceneManager::IsNull()) return std::string(board);
    const auto& bar = BottomUi::GetInstance();
    if (!bar || !bar->GetObject().IsActive() || bar->IsSelected<PageMaps>()) return "";
    return std::string(bar->GetSelectedPage()->GetTypeName());
}

// Returns true if the player can see that they must wait, or if something covers the map.
bool IsVisiblyBusy(const PopupManager& popups) {
    const auto& download = popups.GetDownloadProgressBar();
    return !popups.IsClear() || popups.IsCovered() || popups.GetInPlaneTransition() || popups.GetShowSpinner() ||
           FTUEManager::GetInstance()->IsRunning() || GoodsFlight::IsWatched() || (download && download->GetObject().IsActive());
}

template <class Control>
bool TakesTap(const Engine::Handle<Control>& control) {
    const auto button = control->template GetComponentInChildren<Engine::Selectable>();
    return button && button->IsInteractable() && !Zuzivaz::ButtonBlockManager::IsBlocked(UI::ButtonTag::None) &&
           Play::FindTouchPoint(*button);
}

bool CanBeTapped(const LevelMapBehaviour& map, const Engine::Handle<HighlightLayer>& highlights) {
    if (highlights && TakesTap(highlights)) return true;
    const auto& play = map.GetQuickStartButton();
    if (play->IsShown() && TakesTap(play) && !map.IsLocked()) return true;
    return !map.IsLocked() &&
           std::ranges::any_of(map.GetLevelButtons(), [](const auto& level) { return TakesTap(level); });
}

std::string ReadPopup() {
    const auto popup = PopupManager::GetInstance().GetCurrentPopup();
    const auto place = popup ? popup->GetObject().Find("Panel/Text") : nullptr;
    const auto text = place ? place->GetComponent<Engine::Text>() : nullptr;
    return text ? text->GetText() : "";
}

}  // namespace

bool Onlooker::IsAskedWhetherToQuit() { return ReadPopup() == Translate("pu_quitGame_text"); }

bool Onlooker::IsAdSeen() {
    const auto wayOut = World::Get().Find("DataFramework/AdTimeOut/Overlay");   // a button that closes ads without a callback
    const auto isScreen = [](const auto& root) {
        return root->IsActive() && root->template GetComponent<Services::PartnerScreen>();
    };
    return (wayOut && wayOut->IsActive()) || std::ranges::any_of(World::Get().GetLastingScene().GetRoots(), isScreen);
}

void Onlooker::Forget() {
    pendingTaps.clear();
    scene.clear();
    popups.clear();
    onTop = nullptr;
    wasCovered = isLevelStarting = false;
    unresponsive = withoutPlayButton = 0;
}

void Onlooker::Look(double passed) {
    now += passed;
    FollowTouches();
    if (PopupManager::IsNull() || DataFramework::IsNull()) return;
    FollowScreen();
    FollowPopups();
    if (now < nextLook) return;
    nextLook = now + lookInterval;
    const bool isAd = IsAdSeen();
    // Taps don't expire during ads and spinners.
    if (isAd || PopupManager::GetInstance().GetShowSpinner()) std::ranges::fill(pendingTaps, now);
    FollowMap(lookInterval, isAd);
}

void Onlooker::Complain(const std::string& what, const std::string& details) {
    if (!complain || !reported.insert(what).second) return;
    complain(fmt::format("{}{}; {}", what, details, DescribeTap()));
}

std::string Onlooker::DescribeTap() const { return fmt::format("the last tap was on {}, {:.1f} s before", tapped, now - tappedAt); }

// --- Which taps may still open something

void Onlooker::FollowTouches() {
    if (Input::IsBackPressed()) Follow("the back button", true);
    for (const Engine::Touch& touch : Input::GetTouches()) {
        if (touch.phase != Engine::TouchPhase::Began) continue;
        const auto met = touch.id == 0 ? Input::GetPressed() : Input::Raycast(touch.position);
        const auto control = met ? met->GetComponentInParent<Engine::Selectable>() : nullptr;
        touchedAt = now;
        Follow(met ? met->GetPath() : "nothing", control && control->IsInteractable());
    }
}

void Onlooker::Follow(std::string tap, bool isOnControl) {
    tapped = std::move(tap);
    tappedAt = now;
    if (tapped.find("PopupAccountSheet/") != tapped.npos) loggedInAt = now;
    const bool mustChooseFirst = DataFramework::IsNotNull() && GetPlayer().GetCloudSync().MustPlayerChoose();   // see PopupPlay
    isLevelStarting = isOnControl && tapped.ends_with("PopupPlay/Panel/Play") && !mustChooseFirst;
    if (isOnControl && !isLevelStarting) pendingTaps.push_back(now);
}

void Onlooker::FollowScreen() {
    const PopupManager& manager = PopupManager::GetInstance();
    const bool isCovered = manager.IsCovered();
    const std::string next = GetScene();
    if ((isCovered && !wasCovered) || next != scene) pendingTaps.clear(), isLevelStarting = false;
    if (next != scene) isBackFromLevel = scene == board;   // popups may open by themselves on the first page after a level
    wasCovered = isCovered;
    scene = next;
    std::erase_if(pendingTaps, [this](double at) { return now - at > maxTapDelay; });
}

// --- Popups that open without a tap

void Onlooker::FollowPopups() {
    const PopupManager& manager = PopupManager::GetInstance();
    const auto top = manager.GetCurrentPopup();
    if (top.Get() != onTop) {
        const auto known = std::ranges::find(popups, top.Get());
        if (!top || known != popups.end()) {   // popups have closed, and none has opened
            popups.erase(top ? known + 1 : popups.begin(), popups.end());
        } else {
            const std::string names = manager.GetStackedPopupNames();
            const std::size_t end = names.find(", ");
            const double pause = std::max(now - inViewAt, Engine::Clock::GetTime() - inViewTime);   // taps can speed up GetTime()
            const bool isReplacement = end == names.npos && pause < minPause;
            if (end == names.npos) popups.clear();
            OnOpened(std::string(top->GetTypeName()), end != names.npos ? names.substr(end + 2) : isReplacement ? inView : "");
            popups.push_back(top.Get());
        }
        onTop = top.Get();
    }
    if (!top) return;
    inView = top->GetTypeName();
    inViewAt = now;
    inViewTime = Engine::Clock::GetTime();
}

void Onlooker::OnOpened(const std::string& popup, const std::string& below) {
    // If the player answers "No" when asked to confirm a choice, the popup with the choice opens again.
    const bool isNews = Has(news, popup) && inView != "PopupYesNo";
    const bool isLogin = now - loggedInAt < maxLoginTime;   // a login may open several popups
    // If a text field is selected, the player may have opened the popup by typing.
    const bool isAsked = !isNews && (!pendingTaps.empty() || Input::GetSelected() || isLogin || IsAskedWhetherToQuit());
    if (isAsked && !pendingTaps.empty()) pendingTaps.erase(pendingTaps.begin());
    const bool isLeaving = isLevelStarting && now - tappedAt < maxTapDelay;
    const std::string over(!below.empty() ? below : !scene.empty() && !isBackFromLevel ? scene :
                           wasCovered ? curtain : isLeaving ? way : map);
    if (tell) tell(fmt::format("{} opens over {}, {}; {}", popup, over, isAsked ? "after a tap" : "by itself", DescribeTap()));
    const bool isOnTheWay = over == curtain || over == way;
    const bool belongsThere = (scene == board && Has(onBoards, popup)) ||
                              Has(isOnTheWay ? onTheWay : over == board ? onBoards : results, popup);
    if (isAsked || over == map || belongsThere) return;
    Complain(fmt::format("{} opens over {} without a tap", popup, over), fmt::format(": \"{}\"", ReadPopup()));
}

// --- Maps that ignore taps

void Onlooker::FollowMap(double passed, bool isAd) {
    const PopupManager& manager = PopupManager::GetInstance();
    const auto city = World::Get().FindComponent<LevelMapBehaviour>();
    const bool isOpen =
        city && city->GetObject().IsActive() && scene.empty() && !WorldMapMenu::IsActive() && !city->IsLanternFestival();
    // While the player drags a page sideways, the map may be partly off the screen.
    const bool isInView = isOpen && !Zuzivaz::DragDetector::IsDraggingHorizontal();
    if (!isInView || isAd || IsVisiblyBusy(manager)) {
        unresponsive = withoutPlayButton = 0;
        unresponsiveSince = never;
        return;
    }
    const bool isFree =
        Attention::IfPlayerIsFree() && !city->IsLocked() && city->IsCurrentWorld() && GetPlayer().GetProgress().GetMaxLevel() > 0;
    const bool hasButton = city->GetQuickStartButton()->IsShown();
    withoutPlayButton = isFree && !hasButton ? withoutPlayButton + passed : 0;
    if (withoutPlayButton > maxWithoutPlayButton) Complain("the map has no play button", "");

    const auto highlights = World::Get().FindComponent<HighlightLayer>();
    if (CanBeTapped(*city, highlights)) {
        if (tell && unresponsive > 0.5) tell(fmt::format("the map ignored taps for {:.1f} s", unresponsive));
        unresponsive = 0;
        unresponsiveSince = never;
    } else {
        unresponsiveSince = std::min(unresponsiveSince, now);
        const bool waitsForTap = FastForward::IsOffered() || !(hasButton || highlights);
        if (!waitsForTap || touchedAt > unresponsiveSince) unresponsive += passed;
    }
    if (unresponsive <= maxUnresponsive) return;
    const char* controls = highlights ? "highlighted levels" : hasButton ? "its play button" : "no play button";
    Complain("the map ignores taps for two seconds", fmt::format(", with {}, {}locked", controls, city->IsLocked() ? "" : "not "));
}

}  // namespace Corvex
