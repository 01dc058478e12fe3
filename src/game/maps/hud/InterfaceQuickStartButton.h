#pragma once

#include "engine/core/Event.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex {

// The large button that leads to the next level from anywhere on the map. Behind the last city it tells, too, when the next
// one or the next tournament comes.
class InterfaceQuickStartButton : public Engine::Component {
public:
    struct Look {
        bool isEOC = false;
        bool isMarkedHard = false;
        int levelIndex = 0;                 // what a click tells
        int levelNumber = 0;
        bool isTournamentEnded = false;     // of the levels that never end
        bool eocLevelReady = false;
        bool isLastWorldCompleted = false;
    };
    void UpdateButton(const Look& look);
    void Hide(bool animate);
    bool IsShown() const { return isShown == true; }

    Engine::Event<int> onQuickStarClicked;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void SetShown(bool shown, bool animate);
    void ShowPlayPu() { onQuickStarClicked(levelIndex); }
    std::string GetLevelText(const Look& look) const;
    std::string GetCountdown() const;

    Engine::Handle<UI::YieldButton> button;
    Engine::Handle<Engine::Text> playButtonText, levelTypeText, crusieText;
    Engine::SpriteRef normalButtonImage, hardButtonImage;
    Engine::Handle<Engine::SceneObject> lockImage;
    Engine::Handle<Engine::Text> eocTournamentStatus;   // may be missing

    std::optional<bool> isShown;                        // not decided at first
    int levelIndex = 0;
    CommandLibrary::CommandQueue countdown;
    CommandLibrary::CommandQueue scaling;
};

}  // namespace Corvex
