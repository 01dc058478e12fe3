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
Engine::Vector2 GetDirection(FTUEAnchorPosition position);   // from the center; x and y are -1, 0 or 1

// The contents of a speech bubble.
struct FTUEPopupData {
    // The picture beside the bubble, for example art/lessons/girl.svg.
    enum class IconType { Girl, Dog, Match, Shuffle, Hint, Bomb, Combo, Starts, Ticket, Undo, Dart };

    std::string text;   // translated, with highlights: see Lesson::Say()
    IconType characterIndex = IconType::Girl;
    Engine::Vector2 offset = {0, 0};   // from `anchorPos`; x is ignored: the bubble is centered
    FTUEAnchorPosition anchorPos = FTUEAnchorPosition::Center;
    std::vector<Engine::Handle<Engine::SceneObject>> about = {};   // objects that the bubble shouldn't cover
    bool withMask = false;
    bool showTapToContinue = false;

    // The bubble has a button for each action that is set.
    std::function<void()> okAction = {}, yesAction = {}, noAction = {}, yellowAction = {};
    std::string yellowButtonText = {};
};

// A speech bubble with a picture of the speaker. It moves up or down to stay on the screen without
// covering the objects that it explains.
class FTUEPopup : public Engine::Component {
public:
    // Hides the previous speech bubble first.
    CommandLibrary::CommandEnumerator Show(FTUEPopupData data);
    CommandLibrary::CommandEnumerator Hide();
    bool IsShown() const { return GetObject().IsActiveSelf(); }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnUpdate() override { Place(); }   // the explained objects may move, for example while the board zooms

private:
    void Init(const FTUEPopupData& data);
    void InitButtons(const FTUEPopupData& data);
    static void InitButton(Engine::Button& button, const std::function<void()>& action);
    void Place();
    std::vector<Engine::Rect> FindExplainedPlaces() const;

    Engine::Handle<Engine::Text> text, tapToContinueText, yellowButtonText;
    Engine::Handle<Engine::Image> character;
    Engine::Handle<Engine::SceneObject> bomb;   // the animated bomb in the speaker's hand, for IconType::Bomb
    Engine::Handle<Engine::SceneObject> buttons;
    Engine::Handle<Engine::Button> okButton, yayButton, nayButton, yellowButton;
    float baseHeight = 0, withButtonHeight = 0;
    int generation = 0;   // lets a stale Show() or Hide() notice that a newer one has started
    std::vector<Engine::Handle<Engine::SceneObject>> explainedObjects;
    // The preferred height: `preferredOffset` units above the bottom (`preferredAnchor` is -1), the center (0) or the top (1) of
    // the screen.
    float preferredAnchor = 0, preferredOffset = 0;
    bool hasAppeared = false;   // false during the short pause before the bubble fades in
};

}  // namespace Corvex
