#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/board/content/LevelData.h"
#include "game/board/model/GameModel.h"
#include "game/debug/DebugMenu.h"
#include "game/debug/DebugRows.h"
#include "game/debug/sampler/GameViewExtractor.h"
#include "game/debug/sampler/SeedInfo.h"
#include "game/debug/sampler/StageEditorPopup.h"
#include "game/play/GameController.h"
#include "game/play/controller/AutoPlayer.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex {

// Wins, loses or plays the current level.
class InGameDebugTab : public DebugMenuTab {
public:
    // Shows information about the level that is being played, and its seeds, which determine where its tiles are.
    void Refresh() override {
        const auto autoPlayer = FindAutoPlayer();
        for (const auto& button : buttons) button->SetInteractable(static_cast<bool>(autoPlayer));
        ClearDebugRows(*seeds);
        if (!autoPlayer) return status->SetPlainText("No level is being played.");
        status->SetPlainText(autoPlayer->GetDebugText() + '\n' + autoPlayer->GetLevelInfo() +
                             "\n\nIts seeds, how often they are won, and how far a lost game comes:");
        const auto level = autoPlayer->GetComponent<Zuzivaz::GameController>()->GetCurrentLevel();
        for (const auto& interval : level->seedIntervals.intervals) {
            for (const Zuzivaz::Seed& seed : interval.seeds) {
                AddDebugRow<SeedInfo>(*seeds).UpdateContent(seed.seed, seed.winChance, seed.avgTilesPlayedWhenLostPCT);
            }
        }
    }
    void Win(int stars) {
        Act([stars](auto& player) { player.OnWinButtonTriggered(stars); });
    }
    void Lose() {
        Act([](auto& player) { player.OnLoseButtonTriggered(); });
    }
    void AutoPlay(float speed) {
        Act([speed](auto& player) { player.AutoPlay(speed); });
    }

    // Saves a picture of the level that the tester is playing.
    void ExtractView() {
        const auto level = FindRunningLevel();
        if (!level) return Refresh();   // shows the tester that no level is being played
        const auto file = GetComponent<GameViewExtractor>()->Extract(*level);
        status->SetPlainText(file.empty() ? "The picture can't be written." : "Saved as " + file.string());
    }
    void ShowSampler() {
        const auto controller = Engine::World::Get().FindComponent<Zuzivaz::GameController>();
        const auto level = controller ? controller->GetCurrentLevel() : nullptr;
        stageEditor->ShowSampler(level ? level->name : "Any level");
    }

    // This page of the debug menu is built from a template, a file that describes its texts and buttons. Lists what the template
    // can use: the members that it sets, and the methods that its buttons call.
    void Describe(Engine::Fields& fields) override {
        DebugMenuTab::Describe(fields);
        LIST_FIELDS(fields, status, buttons, seeds, stageEditor);
        fields.AddMethod("Win", &InGameDebugTab::Win);
        fields.AddMethod("Lose", &InGameDebugTab::Lose);
        fields.AddMethod("AutoPlay", &InGameDebugTab::AutoPlay);
        fields.AddMethod("ExtractView", &InGameDebugTab::ExtractView);
        fields.AddMethod("ShowSampler", &InGameDebugTab::ShowSampler);
    }

protected:
    void OnCreate() override { SeedInfo::onSeedClick.Add(this, &InGameDebugTab::OnSeedClick); }

private:
    void OnSeedClick(SeedInfo&) {   // only one seed is selected at a time
        for (const auto& seed : GetComponentsInChildren<SeedInfo>()) seed->DeSelect();
    }
    // Returns null if no level is running, or if the player can't play now, for example because a popup is open.
    static Engine::Handle<Zuzivaz::GameController> FindRunningLevel() {
        const auto controller = Engine::World::Get().FindComponent<Zuzivaz::GameController>();
        const bool isRunning = controller && controller->GetModel() &&
                               controller->GetModel()->GetGameState() == Zuzivaz::GameState::Ongoing;
        const bool canPlay = isRunning && !controller->GetBlockInput() && !Popup::PopupManager::GetInstance().HasOpenPopup();
        return canPlay ? controller : nullptr;
    }
    // Returns the part of the level that can play it for testers, or null if nobody can play now.
    static Engine::Handle<Zuzivaz::AutoPlayer> FindAutoPlayer() {
        const auto level = FindRunningLevel();
        return level ? level->GetComponent<Zuzivaz::AutoPlayer>() : nullptr;
    }
    // Closes the menu, and then lets the automatic player do something in the level.
    template <class Call>
    void Act(const Call& call) {
        const auto autoPlayer = FindAutoPlayer();
        if (!autoPlayer) return Refresh();
        debugMenu->CloseDebugMenu();
        call(*autoPlayer);
    }

    Engine::Handle<Engine::Text> status;
    std::vector<Engine::Handle<Engine::Button>> buttons;
    Engine::Handle<Engine::Transform> seeds;
    Engine::Handle<StageEditorPopup> stageEditor;
};
REGISTER_COMPONENT(InGameDebugTab)

}  // namespace Corvex
