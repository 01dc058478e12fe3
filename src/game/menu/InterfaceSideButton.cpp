#include "game/menu/InterfaceSideButton.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Ease.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::Ease;

REGISTER_COMPONENT(InterfaceSideButton)
REGISTER_COMPONENT(InterfaceSideButtonContainer)

namespace {

constexpr double glideDuration = 0.2, maxFrameTime = 0.05;   // in seconds

}  // namespace

void InterfaceSideButton::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, slotHeight, footerHeight, fromLevel, look, growsByItself);
}

void InterfaceSideButton::OnCreate() {
    if (fromLevel <= 1) return;
    GetPlayer().ProgressChanged().Add(this, &InterfaceSideButton::OnProgressChanged);
    OnProgressChanged({});
}

// Shows the button as soon as the player has reached the level that it needs.
void InterfaceSideButton::OnProgressChanged(const SettingTexts&) {
    const bool isReached = GetPlayer().GetProgress().GetMax() >= WorldLevelIndex{0, fromLevel - 1};
    GetObject().SetActive(isReached);
    if (isReached) GetPlayer().ProgressChanged().Remove(this, &InterfaceSideButton::OnProgressChanged);
}

bool InterfaceSideButton::IsSeen() const { return GetObject().IsActiveSelf() && (!look || look->IsActiveSelf()); }

void InterfaceSideButton::SetFooterHeight(float height) {
    if (height == footerHeight) return;
    footerHeight = height;
    activationStateChanged();   // the column must make room for the footer
}

// The buttons at the side of the map stand in a column without gaps. If this button has appeared or disappeared since the last
// frame, tells the column to arrange its buttons again.
void InterfaceSideButton::OnLateUpdate() {
    const bool isSeen = IsSeen();
    const bool hasChanged = isSeen != wasSeen;
    wasSeen = isSeen;
    if (hasChanged) activationStateChanged();
}

void InterfaceSideButtonContainer::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, sceneButtons); }

void InterfaceSideButtonContainer::OnCreate() {
    for (const auto& button : sceneButtons) {
        button->activationStateChanged.Add(this, &InterfaceSideButtonContainer::Rearrange);
    }
}

void InterfaceSideButtonContainer::OnStart() {
    PlaceButtons(/*isAnimated=*/false);
    StartRoutine(Zuzivaz::ResizeInNextFrame(*this));
}

// Called when the map's controls have moved away from the phone's notch and system bar. The column is shorter then.
void InterfaceSideButtonContainer::ResizeUI() { PlaceButtons(/*isAnimated=*/false); }

// Adds a button that isn't part of the template, for example for an event.
void InterfaceSideButtonContainer::AddButton(InterfaceSideButton& button) {
    // In case the button was added before.
    button.activationStateChanged.Remove(this, &InterfaceSideButtonContainer::Rearrange);
    std::erase(sceneButtons, &button);

    button.activationStateChanged.Add(this, &InterfaceSideButtonContainer::Rearrange);
    button.GetTransform().SetParent(&GetTransform(), /*keepWorldPlace=*/false);
    sceneButtons.push_back(&button);
    Rearrange();
}

// Buttons for events and offers stand in a column at the side of the map, and appear and disappear during the game. Places those
// that are visible now below each other. With `isAnimated`, they glide to their places, and new buttons grow there.
void InterfaceSideButtonContainer::PlaceButtons(bool isAnimated) {
    std::erase_if(sceneButtons, [](const auto& button) { return !button; });   // remove destroyed buttons
    const float slotScale = GetSlotScale();   // less than 1 if the buttons have to move closer together
    const auto visibleBefore = std::move(visibleButtons);
    visibleButtons.clear();
    std::vector<Move> moves;
    float y = 0;
    for (const auto& button : sceneButtons) {
        if (!button->IsSeen()) continue;
        const bool isNew = std::ranges::count(visibleBefore, button) == 0;
        moves.push_back(MakeMove(*button, y, isNew));
        visibleButtons.push_back(button);
        y -= button->GetSlotHeight() * slotScale + button->GetFooterHeight();   // the footer is a text below the button
    }
    gliding.Stop();
    if (isAnimated) {
        gliding = StartRoutine(Glide(std::move(moves)));
    } else {
        Show(moves, /*progress=*/1);   // at once in their new places
    }
}

// Describes how a button in the column moves to the height `y`. Buttons that were visible before glide there. New buttons appear
// there, and grow from nothing to their full size.
InterfaceSideButtonContainer::Move InterfaceSideButtonContainer::MakeMove(InterfaceSideButton& button, float y, bool isNew) {
    const Engine::Vector2 current = button.GetTransform().GetAnchoredPosition();
    const Engine::Vector2 end(current.x, y);
    return {.button = &button,
            .start = isNew ? end : current,
            .end = end,
            .startScale = isNew ? 0 : button.GetTransform().GetLocalScale().x};
}

// The buttons at the side of the map stand in a column. If there isn't enough room for all of them, they move closer together.
// Returns the factor for the distances between them, which is 1 if there is enough room.
float InterfaceSideButtonContainer::GetSlotScale() const {
    float distances = 0, lastDistance = 0, heightOfTexts = 0;
    for (const auto& button : sceneButtons) {
        if (!button->IsSeen()) continue;
        lastDistance = button->GetSlotHeight();   // from this button to the next one
        distances += lastDistance;
        heightOfTexts += button->GetFooterHeight();   // the text below a button needs its full height in any case
    }
    const float fromFirstToLast = distances - lastDistance;   // no button follows after the last one
    const float room = GetTransform().GetSize().y - heightOfTexts;
    const bool isTooLong = room > 0 && fromFirstToLast > room;   // columns without a height have unlimited room
    return isTooLong ? room / fromFirstToLast : 1;
}

// Moves the buttons smoothly to their new places. This uses the unscaled time. So it doesn't get faster while the player
// fast-forwards other animations on the map.
Engine::Routine InterfaceSideButtonContainer::Glide(std::vector<Move> moves) {
    double passed = 0;
    while (passed < glideDuration) {
        Show(moves, Ease::OutSin()(passed / glideDuration));
        co_await Engine::NextFrame{};
        // The game may freeze while it loads the new event. The buttons would jump if such a long frame counted completely.
        passed += std::min(Engine::Clock::GetUnscaledDelta(), maxFrameTime);
    }
    Show(moves, /*progress=*/1);
}

// Shows the buttons on their way. `progress` is 0 at the beginning and 1 at the end.
void InterfaceSideButtonContainer::Show(const std::vector<Move>& moves, double progress) {
    const auto share = static_cast<float>(progress);
    for (const Move& move : moves) {
        if (!move.button) continue;
        Engine::Transform& transform = move.button->GetTransform();
        transform.SetAnchoredPosition(glm::mix(move.start, move.end, share));
        if (move.button->GrowsByItself()) continue;   // the piggy bank has its own animation for that
        transform.SetLocalScale(Engine::Vector3(glm::mix(move.startScale, 1.0f, share)));
    }
}

}  // namespace Corvex
