#pragma once

#include <algorithm>
#include <chrono>
#include <thread>
#include <vector>

#include "NewPlayer.h"
#include "WorkedTime.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"
#include "engine/ui/Button.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/start/TitleTransition.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

// Goes from the title to the map and into a level, for a player who sees no ads. Frames are drawn in the same way as in a
// window.
class Tour {
public:
    static constexpr int level = 30;   // all power-ups are unlocked at this level
    static constexpr double frame = 1.0 / 60;

    static inline bool isPaintingSkipped = false;   // if set, textures are loaded, but nothing is drawn

    explicit Tour(int framesForEachPicture = 1) : framesForEachPicture(framesForEachPicture) {
        GetPlayer().GetSettings().SetIsPayer(true);
    }

    void OpenMap(int city) {
        auto& progress = GetPlayer().GetProgress();
        progress.SetMaxWorld(city);
        progress.SetMaxLevel(level);
        progress.UnlockProgressUpToMaxLevel();
        Engine::World::Get().LoadScene("MenuScene");
        Step(5);
        Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(city);
        map = Engine::World::Get().FindComponent<LevelMapBehaviour>(true);
        StepUntil([&] { return map->IsActivated(); });
        ClosePopups();
    }
    void ChooseLevel() {
        auto& popups = Popup::PopupManager::GetInstance();
        map->GetComponent<LevelEntry>()->PlayWorldLevel(level);
        StepUntil([&] { return popups.GetCurrentPopupName() == "PopupPlay"; });
        Step(60);
    }
    void PressPlay() {
        const auto& popup = Popup::PopupManager::GetInstance().GetCurrentPopup()->GetObject();
        popup.Find("Panel/Play")->GetComponent<Engine::Button>()->clicked();
    }

    void Step(int frames) {
        for (int i = 0; i < frames; ++i) {
            const double begin = GetWorkedMilliseconds();
            Engine::World::Get().Step(frame);
            if (++stepped % framesForEachPicture == 0) Engine::Renderer::Draw(&screen, Engine::Painting::ChangedAreas);
            works.push_back(GetWorkedMilliseconds() - begin);
            const auto left = std::chrono::duration<double, std::milli>(frame * 1000 - works.back());
            if (isInTime) std::this_thread::sleep_for(left);
        }
    }
    template <class Condition>
    void StepUntil(const Condition& isReached) {
        while (!isReached()) Step(1);
    }

    bool isInTime = false;   // if set, each frame takes 1/60 s as in the real game, so that other threads can do their work
    std::vector<double> works;   // CPU time of each frame, in milliseconds
    Engine::Texture screen{750, 1334};

private:
    // Closes all popups that open by themselves, until none has opened for 3 seconds.
    void ClosePopups() {
        auto& popups = Popup::PopupManager::GetInstance();
        for (int quiet = 0; quiet < 180; ++quiet) {
            if (popups.HasOpenPopup()) popups.ClosePopup();
            if (!popups.IsIdle() || map->IsLocked()) quiet = 0;
            Step(1);
        }
    }

    NewPlayer player;
    Engine::Handle<LevelMapBehaviour> map;
    int framesForEachPicture, stepped = 0;
};

}  // namespace Corvex
