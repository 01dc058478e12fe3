#include "game/month/Boards.h"

#include <algorithm>
#include <set>

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "game/board/model/GameModel.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/controller/DartMode.h"
#include "game/play/controller/Hints.h"
#include "game/play/views/GameView.h"
#include "game/play/views/TileView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using Zuzivaz::GameController;

namespace {

constexpr double minCalm = 1, lookInterval = 0.1;   // seconds
constexpr int looksPerSight = 10;

// Describes everything that decides what the board looks like.
std::string Describe(const GameController& board) {
    const Zuzivaz::GameModel& model = *board.GetModel();
    std::set<std::string> tiles;
    for (const auto& tile : model.GetAvailableTiles()) {
        const bool isHinted = std::ranges::count(board.GetHints().GetCurrentTiles(), tile) > 0;
        tiles.insert(fmt::format("{}{}{}", tile->ToString(), tile->hasLostPartner ? " darted" : "", isHinted ? " hinted" : ""));
    }
    std::string goods;
    for (const auto& [good, count] : GetPlayer().GetConsumables().GetCounts()) goods += fmt::format("{} ", count);
    const Engine::Vector2 screen = Engine::Screen::GetSize();
    const Engine::Rect view = Engine::Camera::GetMain()->GetWorldRect();
    return fmt::format("{} x {}; {:.2f} {:.2f} {:.2f}; {} {} {}; {}; {}", screen.x, screen.y, view.min.x, view.min.y,
                       view.size.x, model.GetGameScore(), model.GetMatchesDone(), model.GetTimedSecondsLeft(), goods,
                       fmt::join(tiles, " "));
}

// Returns true for differences that are random or change with time: sparkles, ads, an ending combo, a fading bomb light, hints for
// players who think for long, and power-ups that light up while few matches are left.
bool IsExpected(const std::string& difference) {
    constexpr std::string_view places[] = {"/Meter/Glitter/", "AdBanner/",      "/Top/Combo/",    "/ComboDroplet/",
                                           "Hud/BombRays/",   "/Top/Matches/", "/Buttons/Hint/",
                                           "/Look/Glow ",     "/Look/Rays "};
    return std::ranges::any_of(places, [&](std::string_view place) { return difference.find(place) != difference.npos; });
}

// Finds tiles that are partly outside the screen.
std::vector<std::string> FindCutTiles(const GameController& board) {
    std::vector<std::string> cut;
    const Engine::Camera& camera = *Engine::Camera::GetMain();
    const Engine::Vector2 screen = Engine::Screen::GetSize(), half = Zuzivaz::TileView::OrdinarySize * 0.45f;
    for (const auto& tile : board.GetView()->GetTilesInPlay()) {
        for (const Engine::Vector2 corner : {-half, half}) {
            const Engine::Vector2 at = camera.WorldToScreen(tile->GetTransform().TransformPoint(Engine::Vector3(corner, 0)));
            if (at.x >= 0 && at.y >= 0 && at.x <= screen.x && at.y <= screen.y) continue;
            cut.push_back(fmt::format("{} is cut at {:.0f} {:.0f}", tile->GetTileModel()->ToString(), at.x, at.y));
        }
    }
    return cut;
}

}  // namespace

Engine::Handle<GameController> Boards::FindCalm() {
    if (Zuzivaz::ZuzivazSceneManager::IsNull() || Popup::PopupManager::IsNull() || !Engine::Input::GetTouches().empty()) {
        return nullptr;
    }
    GameController& board = Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
    const bool isPlayed =
        board.GetModel() && board.GetModel()->GetGameState() == Zuzivaz::GameState::Ongoing && !board.GetBlockInput();
    if (!isPlayed || board.IsShowingMoves() || board.IsPaused() || board.GetDart().IsOn() ||
        !Popup::PopupManager::GetInstance().IsIdle()) {
        return nullptr;
    }
    const bool isChoosing =
        std::ranges::any_of(board.GetView()->GetTilesInPlay(), [](const auto& tile) { return tile->IsSelected(); });
    return isChoosing ? nullptr : &board;
}

std::vector<std::string> Boards::Look(double passed) {
    const auto found = FindCalm();
    if (!found) {
        calm = 0;
        now = {};
        return {};
    }
    calm += passed;
    if (now.GetLooks() == looksPerSight || calm < minCalm + lookInterval * now.GetLooks()) return {};
    now.Look();
    if (now.GetLooks() < looksPerSight) return {};
    if (auto cut = FindCutTiles(*found); !cut.empty()) return cut;
    if (board.Get() != found.Get() || level != found->GetCurrentLevelUUID()) known.clear();
    board = found;
    level = found->GetCurrentLevelUUID();
    if (known.empty()) first = now;
    const auto [same, isNew] = known.try_emplace(Describe(*found), now);
    std::vector<std::string> differences = isNew ? now.FindNewThings(first) : now.Compare(same->second);
    // These things may appear during a level: tiles that undo restores, lids of open trunks, and the background on wider screens.
    const auto isBoard = [](const std::string& each) {
        return each.starts_with("Board/Tiles/TileBounds") || each.starts_with("Board/Tiles/TrunkLid") ||
               each.starts_with("Board/LevelBackground");
    };
    if (isNew) std::erase_if(differences, isBoard);
    std::erase_if(differences, IsExpected);
    return differences;
}

}  // namespace Corvex
