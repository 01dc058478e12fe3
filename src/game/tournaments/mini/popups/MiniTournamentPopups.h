#pragma once

#include <vector>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"

namespace Corvex {
class MiniTournamentLeaderboard;
class PrizeRows;
}

// What the race tells the player: its popups have no rules of their own. The first introduction leads to the help and from there
// to the race, later ones at once.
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
    void OnCloseButton() override;   // he doesn't want to race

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

// The race itself. Without data it is the one that runs, for as long as the regatta lasts.
class MiniTournamentEventPU : public PopupBase {
public:
    void ClosePU() override;
    float GetBgAlpha() const override { return 0.7f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;
    void OnDisable() override;
    void UpdatePopup(const PopupData& newData) override;

private:
    CommandLibrary::CommandEnumerator Congratulate();

    bool isRunning = false;
    Engine::RunningRoutine congratulation;

    std::vector<Engine::Handle<MiniTournamentLeaderboard>> stages;
    Engine::Handle<MiniTournamentLeaderboard> currentStage;
    Engine::Handle<Engine::Text> bottomText;
    Engine::Handle<Engine::SceneObject> wellDonePanel;
    Engine::Handle<Engine::Button> infoButton;
};

struct MiniTournamentEndPUData : PopupDataBase {
    std::string rewardId;        // of a bundle that the player has been given; empty: none
};

// The event is over.
class MiniTournamentEndPU : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.7f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<PrizeRows> reward;
    Engine::Handle<Engine::SceneObject> lostGo, consolationGo;   // with something for him, and without
};

// Another boat was first.
class MiniTournamentLostPU : public MiniTournamentEndPU {};

// The player has lost a level, and his wins in a row with it.
class MiniTournamentRaceLostPU : public PopupBase {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

private:
    Engine::Handle<Engine::Text> upperText;
};

}  // namespace Corvex::Zuzivaz
