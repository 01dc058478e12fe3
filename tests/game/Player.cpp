#include "game/Player.h"

#include <algorithm>
#include <array>
#include <optional>
#include <ranges>

#include <fmt/format.h>

#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "game/board/content/LevelData.h"
#include "game/board/sampling/SamplerLogic.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/lessons/overlay/FTUEOverlay.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceLandmarkUi.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/maps/world/GenericSign.h"
#include "game/maps/world/WorldMapMenu.h"
#include "game/menu/BottomUi.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/FBFriendsRanking.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"
#include "services/partners/PartnerScreen.h"

using namespace Corvex;
using namespace Corvex::Zuzivaz;
using Engine::Handle;
using Engine::Vector3;

namespace {

constexpr int framesBetweenTaps = 20, framesToRead = 100;
constexpr int framesPerTap = 3;   // on a slow phone, faster taps would wait in a queue, and hit the next screen

// Words in the names of buttons that the player prefers, in this order.
constexpr std::array<std::string_view, 10> wanted = {"Play", "Yes", "Accept", "Go", "Continue", "NextCloseButton",
                                                     "Claim", "Collect", "Ok", "Close"};

bool HasWord(std::string_view name, std::string_view word) {   // true for "Go" in "GoCloseButton", but not in "Gold"
    const auto at = name.find(word), end = at + word.size();
    return at != name.npos && (end == name.size() || !std::islower(static_cast<unsigned char>(name[end])));
}

auto GetRank(std::string_view button) {
    const auto found = std::ranges::find_if(wanted, [=](std::string_view each) { return HasWord(button, each); });
    return found - wanted.begin();
}

// Returns true for buttons that only distract from playing: friends and help.
bool LeadsAway(const Engine::Button& button) {
    const std::string& name = button.GetObject().GetName();
    return name.starts_with("Help") || name.starts_with("Info") || button.GetComponentInParent<FBFriendsRanking>();
}

// Returns the button of a landmark or a gate that can be claimed.
Handle<MapWidget> FindClaimable(const LevelMapBehaviour& map) {
    const auto landmark = map.GetComponentInChildren<InterfaceLandmarkUi>();
    if (landmark && landmark->IsClaimable()) return landmark;
    const auto ticket = map.GetComponentInChildren<InterfaceTicketUi>();
    return ticket && ticket->IsTicketOpenable() ? Handle<MapWidget>(ticket) : nullptr;
}

Handle<GameController> FindBoard() {
    if (ZuzivazSceneManager::IsNull()) return nullptr;
    GameController& controller = ZuzivazSceneManager::GetInstance().GetGameController();
    return controller.GetModel() && controller.GetView()->GetTilesInPlay().size() > 0 ? &controller : nullptr;
}

// Returns the middle of an object on the screen, or null if it isn't visible there.
std::optional<Engine::Vector2> FindOnScreen(const Engine::SceneObject& object) {
    const auto& cameras = Engine::Camera::GetAll();
    const auto shows = [&](const Engine::Camera* each) { return !each->target && (each->layers >> object.GetLayer() & 1); };
    const auto camera = std::find_if(cameras.rbegin(), cameras.rend(), shows);
    if (camera == cameras.rend()) return std::nullopt;
    const Engine::Transform& place = object.GetTransform();
    const Engine::Vector2 at = (*camera)->WorldToScreen(place.TransformPoint(Vector3(place.GetRect().GetCenter(), 0)));
    const Engine::Vector2 screen = Engine::Screen::GetSize();
    if (at.x < 0 || at.y < 0 || at.x > screen.x || at.y > screen.y) return std::nullopt;
    return at;
}

}  // namespace

void Player::Update() {
    ++frame;
    if (--pause > 0 || Engine::Clock::GetFrame() < nextTapFrame) return;
    pause = framesBetweenTaps;
    if (!LeaveTitle() && !CloseAd() && !LeavePartner() && !FollowTutorial() && !PressPopup() && !PlayBoard()) StartLevel();
}

bool Player::Tap(const Engine::SceneObject& object) {
    const auto place = FindOnScreen(object);
    if (!place) return false;
    Engine::Input::Tap(*place);
    nextTapFrame = Engine::Clock::GetFrame() + framesPerTap;
    return true;
}

void Player::Tell(const std::string& now) {
    if (now == lastMessage) {
        if (++sameTaps % 50 == 0 && !tell) fmt::print("{:6} no change after {} taps: {}\n", frame, sameTaps, now);
        return;
    }
    lastMessage = now;
    sameTaps = 0;
    if (tell) return tell(now);
    fmt::print("{:6} {}\n", frame, now);
    fflush(stdout);
}

bool Player::LeaveTitle() {
    const auto play = Engine::World::Get().Find("Menu/Title/Play");
    if (!play || !play->IsActive() || Popup::PopupManager::GetInstance().HasOpenPopup()) return false;
    Tell("title");
    Tap(*play);
    return true;
}

// Waits for about 17 seconds before it closes the ad. Otherwise the player would get no reward.
bool Player::CloseAd() {
    const auto close = Engine::World::Get().Find("AdScreen/Close");
    if (!close || !close->IsActive()) {
        // This button closes ads that have ended without a callback.
        const auto back = Engine::World::Get().Find("DataFramework/AdTimeOut/Overlay/Button");
        return back && back->IsActive() && Tap(*back);
    }
    Tell("ad");
    if (sameTaps > 50) Tap(*close);
    return true;
}

// Closes login and payment windows, which cover everything else.
bool Player::LeavePartner() {
    const auto partner = Engine::World::Get().FindComponent<Services::PartnerScreen>();
    const auto close = partner ? partner->GetObject().Find("Panel/CloseButton") : nullptr;
    return close && Tap(*close);
}

bool Player::FollowTutorial() {
    const FTUEBehaviour* tutorial = FTUEManager::GetInstance()->GetCurrent();
    if (!tutorial) return false;
    const FTUEOverlay& overlay = FTUEOverlay::GetInstance();
    const auto said = overlay.GetObject().Find("Screen/Popup/Bubble/Text")->GetComponent<Engine::Text>()->GetText();
    const auto target = overlay.GetTarget();
    const bool hasTiles = tutorial->allowedTiles && !tutorial->allowedTiles->empty();
    if (target && (overlay.HasNewPopup() || !overlay.CanTouch(*target))) return PressPopup();
    if (!target && !hasTiles) {
        if (Popup::PopupManager::GetInstance().HasOpenPopup()) return PressPopup();   // the lesson waits until the popup closes
        const auto board = FindBoard();
        const bool throwsDart = board && board->GetPowerUpManager()->GetDart()->IsAiming();
        return tutorial->isGameBlocked && !throwsDart;
    }

    const std::string now = fmt::format("{}: {} > {}", tutorial->name, overlay.GetPopup().IsShown() ? said : "",
                                        target ? target->GetName() : "tile");
    if (now != lastMessage) {   // the text is new, so the player needs time to read it
        Tell(now);
        pause = framesToRead;
        return true;
    }
    if (sameTaps == 0) look();
    Tell(now);
    if (target) {
        const auto yes = target->Find("Bubble/Buttons/Yay");
        Tap(yes ? *yes : *target);
    } else if (const auto board = FindBoard()) {
        const auto& tiles = *tutorial->allowedTiles;
        if (const auto tile = (*board->GetView())[tiles[sameTaps % tiles.size()]]) Tap(tile->GetObject());
    }
    return true;
}

bool Player::PressPopup() {
    auto& popups = Popup::PopupManager::GetInstance();
    if (!popups.HasOpenPopup()) return false;
    const auto popup = popups.GetCurrentPopup();
    if (!popup || popups.IsAnimating()) return true;
    const std::string name(popup->GetTypeName());
    if (name == "PopupShop" && name != lastMessage) tooExpensive.insert(pressed);
    Tell(name);
    auto buttons = popup->GetComponentsInChildren<Engine::Button>();
    std::erase_if(buttons, [&](const auto& each) {
        const std::string& button = each->GetObject().GetName();
        return !each->IsInteractable() || !each->IsActiveAndEnabled() || LeadsAway(*each) || tooExpensive.contains(name + button) ||
               (!startsLevels && name == "PopupPlay" && button == "Play");
    });
    if (buttons.empty()) {
        if (sameTaps > 5) Engine::Input::PressBack();
        return true;
    }
    std::ranges::stable_sort(buttons, {}, [](const auto& each) { return GetRank(each->GetObject().GetName()); });
    const auto& button = buttons[sameTaps / 3 % buttons.size()]->GetObject();
    pressed = name + button.GetName();
    Tap(button);
    pause = 3 * framesBetweenTaps;
    return true;
}

bool Player::PlayBoard() {
    const auto board = FindBoard();
    if (!board) return false;
    pause = framesBetweenTaps / 3;
    Tell(fmt::format("level {}, {} tiles", board->GetCurrentLevel()->absoluteLevelNumber,
                     board->GetModel()->GetAvailableTiles().size()));
    if (board->GetBlockInput()) return true;
    try {
        const auto move = Sampling::DumbSamplerLogic::Pick(*board->GetModel());
        const auto tap = [&](const auto& tile) { Tap((*board->GetView())[tile->GetBounds().position]->GetObject()); };
        if (move.specialToTake) {
            tap(move.specialToTake);
        } else {
            const bool isSelected = (*board->GetView())[move.pairToTake->item1->GetBounds().position]->IsSelected();
            tap(isSelected ? move.pairToTake->item2 : move.pairToTake->item1);
        }
    } catch (const Sampling::NoMoveError&) {}
    return true;
}

void Player::StartLevel() {
    const auto world = Engine::World::Get().FindComponent<WorldMapMenu>();
    const bool isInWorld = world && WorldMapMenu::IsActive();
    const auto map = Engine::World::Get().FindComponent<LevelMapBehaviour>(true);
    if (!isInWorld && (!map || !map->GetObject().IsActive() || !map->IsLevelMapReady())) return;
    Tell(fmt::format("{}, level {}", isInWorld ? "world" : "map", GetPlayer().GetProgress().GetCurrentLevelNumber()));
    if (sameTaps < 10) return;   // first waits for popups that open by themselves
    tooExpensive.clear();
    const auto claimable = isInWorld ? nullptr : FindClaimable(*map);
    if (claimable && sameTaps < 15 && Tap(claimable->GetObject())) return;
    if (playsOn && !playsOn()) return;
    if (isInWorld) {
        if (const auto city = world->GetCitySign(GetPlayer().GetProgress().GetMaxWorld())) Tap(city->GetObject());
        return;
    }
    // At a closed gate, the play button highlights the levels with missing souvenirs. One of them is played again, but not one that
    // is below the explanation.
    for (const auto& level : map->GetLevelButtons() | std::views::reverse) {
        const auto place = level->IsHighlighted() ? FindOnScreen(level->GetObject()) : std::nullopt;
        const auto touched = place ? Engine::Input::Raycast(*place) : nullptr;
        const bool isCovered = !touched || !touched->GetTransform().IsChildOf(level->GetTransform());
        if (!isCovered && Tap(level->GetObject())) return;
    }
    const auto button = map->GetComponentInChildren<InterfaceQuickStartButton>();
    if (button && !Tap(button->GetObject())) Tap(BottomUi::GetInstance()->GetElement<PageMaps>()->GetButton()->GetObject());
}
