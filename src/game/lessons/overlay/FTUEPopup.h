#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

enum class FTUEAnchorPosition {
    Center, UpperLeft, UpperCenter, UpperRight, RightCenter, LowerRight, LowerCenter, LowerLeft, LeftCenter
};
Engine::Vector2 GetDirection(FTUEAnchorPosition position);   // from the middle, -1 to 1

// What somebody says in a tutorial.
struct FTUEPopupData {
    // Each has its picture below art/lessons, by its name.
    enum class IconType { Girl, Dog, Match, Shuffle, Hint, Bomb, Combo, Starts, Ticket, Undo, Dart };

    std::string text;   // translated, with its highlights
    IconType characterIndex = IconType::Girl;
    Engine::Vector2 offset = {0, 0};                              // from that point of the screen
    FTUEAnchorPosition anchorPos = FTUEAnchorPosition::Center;
    std::vector<Engine::Handle<Engine::SceneObject>> about = {};   // what the player should see meanwhile
    bool withMask = false;
    bool showTapToContinue = false;

    // Buttons: those that do something show.
    std::function<void()> okAction = {}, yesAction = {}, noAction = {}, yellowAction = {};
    std::string yellowButtonText = {};
};

// Speaks to the player: a figure with a bubble. It moves up or down as far as it must to leave in view what it speaks of,
// and to stay in view itself when the screen changes.
class FTUEPopup : public Engine::Component {
public:
    // Whoever spoke before falls silent first.
    CommandLibrary::CommandEnumerator Show(FTUEPopupData data);
    CommandLibrary::CommandEnumerator Hide();
    bool IsShown() const { return GetObject().IsActiveSelf(); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override { Place(); }   // a board may still zoom

private:
    void Init(const FTUEPopupData& data);
    void InitButtons(const FTUEPopupData& data);
    void Place();

    Engine::Handle<Engine::Text> text, tapToContinueText, yellowButtonText;
    Engine::Handle<Engine::Image> character;
    Engine::Handle<Engine::SceneObject> bomb;   // goes off in the hand of who speaks of it
    Engine::Handle<Engine::SceneObject> buttons;
    Engine::Handle<Engine::Button> okButton, yayButton, nayButton, yellowButton;
    float baseHeight = 0, withButtonHeight = 0;
    int shows = 0;   // what an earlier one still does is over
    std::vector<Engine::Handle<Engine::SceneObject>> about;
    float anchor = 0, offset = 0;   // where it is wanted: from the middle, -1 to 1, and from there
    bool isVisible = false;
};

}  // namespace Corvex
