#pragma once

#include <vector>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex {
class MiniTournamentLeaderboard;
class PrizeRows;
}

// The popups of the boat race. MiniTournamentManager decides when they open.
namespace Corvex::Zuzivaz {

struct MiniTournamentIntroPopupData : PopupDataBase {
    int currentStage = 0;
};

class MiniTournamentIntroPU : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.7f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void UpdatePopup(const PopupData& newData) override;
    void OnCloseButton() override;   // players who close the popup decline to race

private:
    std::vector<Engine::Handle<Engine::SceneObject>> stages;
    Engine::Handle<Engine::Button> okButton;
};

class MiniTournamentHelpPU : public PopupBase {
protected:
    void OnCreate() override;
};

struct MiniTournamentEventPUData : PopupDataBase {
    int currentStage = 0;
    bool playerWin = false;
};

// Shows a race. Without data, it shows the current race, and closes when the event ends.
class MiniTournamentEventPU : public PopupBase {
public:
    void ClosePopup() override;
    float GetBgAlpha() const override { return 0.7f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    void ShowStage(int stageIndex, bool hasPlayerJustWon);
    CommandLibrary::CommandEnumerator Congratulate();

    bool showsCurrentRace = false;
    Engine::RunningRoutine congratulation;

    std::vector<Engine::Handle<MiniTournamentLeaderboard>> stages;
    Engine::Handle<MiniTournamentLeaderboard> currentStage;
    Engine::Handle<Engine::Text> bottomText;
    Engine::Handle<Engine::SceneObject> wellDonePanel;
    Engine::Handle<Engine::Button> infoButton;
};

struct MiniTournamentEndPUData : PopupDataBase {
    std::string rewardId;        // ID of the bundle that the player has received, or empty
};

// Tells the player that the event is over.
class MiniTournamentEndPU : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.7f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<PrizeRows> reward;
    Engine::Handle<Engine::SceneObject> textWithReward, textWithoutReward;
};

// Tells the player that another boat has won.
class MiniTournamentLostPU : public MiniTournamentEndPU {};

// Tells the player that they have lost the race, because they lost a level.
class MiniTournamentRaceLostPU : public PopupBase {
public:
    MiniTournamentRaceLostPU() { hidesPopupsBelow = true; }   // the popup of the lost level is a bit larger

    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> upperText;
};

}  // namespace Corvex::Zuzivaz
