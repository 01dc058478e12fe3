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
#include "game/widgets/input/Haste.h"
#include "services/partners/PartnerScreen.h"

namespace Corvex {

using Engine::Input;
using Engine::World;
using Popup::PopupManager;

namespace {

constexpr double longestWish = 5;        // seconds until what was asked for is there
constexpr double longestLogin = 15;
constexpr double shortestPause = 0.1;    // between two popups, or the second has swept the first one away
constexpr double betweenLooks = 0.1;     // at all that takes a while
constexpr double longestDeafness = 2, longestWithoutButton = 5;

// What belongs there though no tap has asked for it.
using Names = std::initializer_list<std::string_view>;
constexpr Names onBoards = {
    "PopupStageBanner", "PopupStageBannerFirstWins",                                 // how a level goes
    "PopupWinCeremony", "PopupContinue", "PopupContinueNoShuffle", "PopupFail",      // and how it ends
    "PopupPause",                                                                    // he has put the phone away
};
constexpr Names afterDeeds = {   // over another popup or page
    "GiftEffect", "GiftEffectPiggyBank", "PopupRewardsFly", "PopupWelcomeWeekRewardsFly", "PopupSpinWheelRewardsAnimation",
    "PopupSpinWheelRespin", "PopupDailySpinGolden", "PopupLadderOfferComplete", "PopupSaleResult", "PopupMoreAds",
    "PopupErrorCode",            // what he wanted can't be had
    "PopupAccountSheet",         // the phone's own, when the login has got that far
};
constexpr Names onTheWay = {     // into a level, or to a city
    "PopupStandardOffer", "PopupLadderOffer", "PopupPageLadderOffer",                // of boosters for it
    "PopupYesNo", "PopupErrorCode",                                                  // what it needs isn't there
};
constexpr Names news = {"PopupExperimentReload", "PopupProgressSelection"};          // to which no tap leads
constexpr std::string_view board = "a board", map = "the map", way = "the way into a level", curtain = "the curtain";

bool Has(Names names, std::string_view name) { return std::ranges::find(names, name) != names.end(); }

std::string GetScene() {
    if (!Zuzivaz::ZuzivazSceneManager::IsNull()) return std::string(board);
    const auto& bar = BottomUi::GetInstance();
    if (!bar || !bar->GetObject().IsActive() || bar->IsSelected<PageMaps>()) return "";
    return std::string(bar->GetSelectedPage()->GetTypeName());
}

bool ShowsToWait(const PopupManager& popups) {
    const auto& download = popups.GetDownloadProgressBar();
    return !popups.IsClear() || popups.IsCovered() || popups.GetInPlaneTransition() || popups.GetShowSpinner() ||
           FTUEManager::GetInstance()->IsRunning() || GoodsFlight::IsUnderWay() || (download && download->GetObject().IsActive());
}

template <class Control>
bool TakesTap(const Engine::Handle<Control>& control) {
    const auto button = control->template GetComponentInChildren<Engine::Selectable>();
    return button && button->IsInteractable() && !Zuzivaz::ButtonBlockManager::IsBlocked(UI::ButtonTag::None) &&
           Play::FindTouchPoint(*button);
}

bool Answers(const LevelMapBehaviour& map, const Engine::Handle<HighlightLayer>& marks) {
    if (marks && TakesTap(marks)) return true;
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
    const auto wayOut = World::Get().Find("DataFramework/AdTimeOut/Overlay");   // of one that has gone without a word
    const auto isScreen = [](const auto& root) { return root->IsActive() && root->template GetComponent<Services::PartnerScreen>(); };
    return (wayOut && wayOut->IsActive()) || std::ranges::any_of(World::Get().GetLastingScene().GetRoots(), isScreen);
}

void Onlooker::Forget() {
    wishes.clear();
    scene.clear();
    popups.clear();
    onTop = nullptr;
    wasCovered = isSettingOff = false;
    deaf = withoutPlayButton = 0;
}

void Onlooker::Look(double passed) {
    now += passed;
    FollowTouches();
    if (PopupManager::IsNull() || DataFramework::IsNull()) return;
    FollowScreen();
    FollowPopups();
    if (now < nextLook) return;
    nextLook = now + betweenLooks;
    const bool isAd = IsAdSeen();
    if (isAd || PopupManager::GetInstance().GetShowSpinner()) std::ranges::fill(wishes, now);   // he waits for it
    FollowMap(betweenLooks, isAd);
}

void Onlooker::Complain(const std::string& what, const std::string& details) {
    if (!complain || !told.insert(what).second) return;
    complain(fmt::format("{}{}; {}", what, details, DescribeTap()));
}

std::string Onlooker::DescribeTap() const { return fmt::format("the last tap was on {}, {:.1f} s before", tapped, now - tappedAt); }

// --- What he asks for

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

void Onlooker::Follow(std::string tap, bool isWish) {
    tapped = std::move(tap);
    tappedAt = now;
    if (tapped.find("PopupAccountSheet/") != tapped.npos) loggedInAt = now;
    isSettingOff = isWish && tapped.ends_with("PopupPlay/Panel/Play");
    if (isWish && !isSettingOff) wishes.push_back(now);
}

void Onlooker::FollowScreen() {
    const PopupManager& manager = PopupManager::GetInstance();
    const bool isCovered = manager.IsCovered();
    const std::string next = GetScene();
    if ((isCovered && !wasCovered) || next != scene) wishes.clear(), isSettingOff = false;
    if (next != scene) isHome = scene == board;   // a level of the page of events leads back there, and there he hears what is new
    wasCovered = isCovered;
    scene = next;
    std::erase_if(wishes, [this](double at) { return now - at > longestWish; });
}

// --- What comes

void Onlooker::FollowPopups() {
    const PopupManager& manager = PopupManager::GetInstance();
    const auto top = manager.GetCurrentPopup();
    if (top.Get() != onTop) {
        const auto known = std::ranges::find(popups, top.Get());
        if (!top || known != popups.end()) {   // what lay above has gone
            popups.erase(top ? known + 1 : popups.begin(), popups.end());
        } else {
            const std::string names = manager.GetStackedPopupNames();
            const std::size_t end = names.find(", ");
            const double pause = std::max(now - inViewAt, Engine::Clock::GetTime() - inViewTime);   // a tap hurries the latter
            const bool isSwept = end == names.npos && pause < shortestPause;
            if (end == names.npos) popups.clear();
            OnOpened(std::string(top->GetTypeName()), end != names.npos ? names.substr(end + 2) : isSwept ? inView : "");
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
    const bool isNews = Has(news, popup) && inView != "PopupYesNo";   // after which he may think better of it
    const bool isLogin = now - loggedInAt < longestLogin;      // it may bring friends, and then what is to be said of his account
    const bool isAsked = !isNews && (!wishes.empty() || Input::GetSelected() || isLogin || IsAskedWhetherToQuit());   // or he types
    if (isAsked && !wishes.empty()) wishes.erase(wishes.begin());
    const bool isLeaving = isSettingOff && now - tappedAt < longestWish;
    const std::string over(!below.empty() ? below : !scene.empty() && !isHome ? scene : wasCovered ? curtain : isLeaving ? way : map);
    if (tell) tell(fmt::format("{} opens over {}, {}; {}", popup, over, isAsked ? "asked" : "unasked", DescribeTap()));
    const bool isOnTheWay = over == curtain || over == way;
    const bool belongsThere = (scene == board && Has(onBoards, popup)) || Has(isOnTheWay ? onTheWay : over == board ? onBoards : afterDeeds, popup);
    if (isAsked || over == map || belongsThere) return;
    Complain(fmt::format("{} opens over {}, and no tap has asked for it", popup, over), fmt::format(": \"{}\"", ReadPopup()));
}

// --- The map

void Onlooker::FollowMap(double passed, bool isAd) {
    const PopupManager& manager = PopupManager::GetInstance();
    const auto city = World::Get().FindComponent<LevelMapBehaviour>();
    const bool isOpen = city && city->GetObject().IsActive() && scene.empty() && !WorldMapMenu::IsActive() && !city->IsEOC();
    const bool isInView = isOpen && !Zuzivaz::DragDetector::IsDraggingHorizontal();   // a finger may rest
    if (!isInView || isAd || ShowsToWait(manager)) {
        deaf = withoutPlayButton = 0;
        deafSince = never;
        return;
    }
    const bool isHis =
        Attention::Ask() && !city->IsLocked() && city->IsCurrentWorld() && GetPlayer().GetProgress().GetMaxLevel() > 0;
    const bool hasButton = city->GetQuickStartButton()->IsShown();
    withoutPlayButton = isHis && !hasButton ? withoutPlayButton + passed : 0;
    if (withoutPlayButton > longestWithoutButton) Complain("the map has no play button", "");

    const auto marks = World::Get().FindComponent<HighlightLayer>();
    if (Answers(*city, marks)) {
        if (tell && deaf > 0.5) tell(fmt::format("the map was deaf for {:.1f} s", deaf));
        deaf = 0;
        deafSince = never;
    } else {
        deafSince = std::min(deafSince, now);
        const bool isShow = Haste::IsOffered() || !(hasButton || marks);
        if (!isShow || touchedAt > deafSince) deaf += passed;
    }
    if (deaf <= longestDeafness) return;
    const char* controls = marks ? "marked levels" : hasButton ? "its play button" : "no play button";
    Complain("the map is deaf for two seconds", fmt::format(", with {}, {}locked", controls, city->IsLocked() ? "" : "not "));
}

}  // namespace Corvex
