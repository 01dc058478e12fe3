#pragma once

#include "engine/core/Event.h"
#include "engine/text/Text.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/widgets/buttons/YieldButton.h"

namespace Corvex {

// The large button that starts the next level from anywhere on the map. At the Lantern Festival, it also shows
// when the next city or tournament starts.
class InterfaceQuickStartButton : public Engine::Component {
public:
    struct Look {
        bool isAtFestival = false;        // true for the button at the Lantern Festival
        bool isMarkedHard = false;
        int levelIndex = 0;               // passed to onQuickStartClicked
        int levelNumber = 0;
        bool isMasterLevel = false;       // levels of the Lantern Festival are called master levels
        // Only for the button at the festival.
        bool isTournamentEnded = false;
        bool isLevelLoaded = false;
    };
    void UpdateButton(const Look& look);
    void Hide(bool animate);
    bool IsShown() const { return isShown.value_or(false); }

    Engine::Event<int> onQuickStartClicked;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void Show();
    void ShowCountdown(bool hasCountdown);
    void ShowPlayPopup() { onQuickStartClicked(levelIndex); }
    std::string GetLevelText(const Look& look) const;
    std::string GetCountdown() const;

    Engine::Handle<UI::YieldButton> button;
    Engine::Handle<Engine::Text> playButtonText, levelTypeText, masterLevelText;
    Engine::SpriteRef normalButtonImage, hardButtonImage;
    Engine::Handle<Engine::SceneObject> lockImage;
    Engine::Handle<Engine::Text> eocTournamentStatus;   // null in some templates

    std::optional<bool> isShown;                        // empty until it is first shown or hidden
    int levelIndex = 0;
    CommandLibrary::CommandQueue countdown;
    CommandLibrary::CommandQueue scaling;
};

}  // namespace Corvex
