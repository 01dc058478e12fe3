#include "game/lessons/overlay/FTUEPopup.h"

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/core/Strings.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/commands/Commands.h"
#include "game/lessons/overlay/FTUEOverlay.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Vector2;

REGISTER_COMPONENT(FTUEPopup)

namespace {

constexpr int framesBeforeFadeIn = 10;
constexpr double moveInDuration = 1, fadeInDuration = 0.15, moveOutDuration = 0.3;
// The bubble grows from this scale to 1, and slightly beyond. With a smaller value, the animation would overshoot so far that the
// bubble leaves the screen.
constexpr float firstScale = 0.75f;
constexpr float preferredGap = 24;   // between the bubble and the objects that it explains
// A visible bubble only moves if an object comes closer than this. Tapped tiles don't grow enough to move it.
constexpr float minGap = 12;
constexpr float step = 10;     // Place() tries a position every 10 units
constexpr float speed = 900;   // units per second, when the bubble moves out of the way

float GetOverlap(Engine::Rect a, Engine::Rect b) {
    const Vector2 common = glm::min(a.GetMax(), b.GetMax()) - glm::max(a.min, b.min);
    return common.x > 0 && common.y > 0 ? common.x * common.y : 0;
}

// Returns the area in which the rectangle overlaps the places. Each place is enlarged by a margin on all sides.
float GetOverlap(Engine::Rect rect, const std::vector<Engine::Rect>& places, float margin) {
    float area = 0;
    for (const Engine::Rect& place : places) area += GetOverlap(rect, {place.min - margin, place.size + 2 * margin});
    return area;
}

}  // namespace

Vector2 GetDirection(FTUEAnchorPosition position) {
    static constexpr Vector2 directions[] = {{0, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}};
    return directions[static_cast<int>(position)];
}

void FTUEPopup::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, text, character, bomb, tapToContinueText, buttons, okButton, yayButton, nayButton, yellowButton,
                yellowButtonText, baseHeight, withButtonHeight);
}

// Shows a speech bubble of a tutorial. If another one is still visible, hides that one first.
CommandEnumerator FTUEPopup::Show(FTUEPopupData data) {
    if (IsShown()) co_yield Hide();
    const int ownGeneration = ++generation;   // each call of Show() and Hide() has a new number
    Init(data);
    const auto group = GetComponent<Engine::CanvasGroup>();
    group->alpha = 0;   // invisible until the pause below is over
    GetTransform().SetLocalScale({firstScale, firstScale, 1});
    GetObject().SetActive(true);
    co_yield Commands::WaitForFrames(framesBeforeFadeIn);
    const bool wasCalledAgain = ownGeneration != generation;   // the tutorial has hidden this bubble, or shows another one
    if (wasCalledAgain) co_return;
    hasAppeared = true;
    co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::FTUEAppear), Commands::AlphaTo(group, 1, fadeInDuration),
                                Commands::ScaleTo(*this, 1, moveInDuration, Ease::OutElastic()));
}

// Lets the speech bubble disappear.
CommandEnumerator FTUEPopup::Hide() {
    const int ownGeneration = ++generation;   // each call of Show() and Hide() has a new number
    if (!IsShown()) co_return;
    AudioController::GetInstance().PlayPUSound(SoundEffectType::FTUEDisappear);
    co_yield Commands::Parallel(Commands::AlphaTo(GetComponent<Engine::CanvasGroup>(), 0, moveOutDuration),
                                Commands::ScaleTo(*this, firstScale, moveOutDuration));
    const bool wasCalledAgain = ownGeneration != generation;   // a newer call of Show() or Hide() decides about the bubble now
    if (!wasCalledAgain) GetObject().SetActive(false);
}

// Prepares the speech bubble of a tutorial before it appears: its text, its buttons, the picture of the speaker, and its place.
void FTUEPopup::Init(const FTUEPopupData& data) {
    text->SetText(data.text);
    character->SetSprite(Engine::Sprite::Find("lessons/" + Engine::ToLower(Engine::ToName(data.characterIndex))));
    bomb->SetActive(data.characterIndex == FTUEPopupData::IconType::Bomb);   // an animated bomb in the speaker's hand
    tapToContinueText->GetObject().SetActive(data.showTapToContinue);
    InitButtons(data);

    explainedObjects = data.about;   // the bubble must not cover these
    // The preferred height, measured from the top, the center or the bottom of the screen. The bubble never moves to the left or
    // right, so x doesn't matter.
    preferredAnchor = GetDirection(data.anchorPos).y;
    preferredOffset = data.offset.y;
    hasAppeared = false;   // so that Place() moves the bubble there at once
    Place();
}

// Shows the buttons of a tutorial's speech bubble. Each button is only visible if the tutorial has set an action for it. Then makes
// the bubble high enough for its buttons, and leaves room for them below the text.
void FTUEPopup::InitButtons(const FTUEPopupData& data) {
    InitButton(*okButton, data.okAction);
    InitButton(*yayButton, data.yesAction);
    InitButton(*nayButton, data.noAction);
    InitButton(*yellowButton, data.yellowAction);
    yellowButtonText->SetText(data.yellowButtonText);
    const bool hasButtons = data.okAction || data.yesAction || data.noAction || data.yellowAction;
    buttons->SetActive(hasButtons);
    GetTransform().SetHeight(hasButtons ? withButtonHeight : baseHeight);

    const float tapToContinueHeight = data.showTapToContinue ? 32 : 0;
    const float heightBelowText = hasButtons ? 108 : tapToContinueHeight;
    text->GetTransform().SetOffsets(/*leftBottom=*/{60, 49 + heightBelowText}, /*rightTop=*/{-32, -21});
}

// Shows the button if the tutorial has set an action for it, and hides it otherwise.
void FTUEPopup::InitButton(Engine::Button& button, const std::function<void()>& action) {
    button.GetObject().SetActive(static_cast<bool>(action));
    button.clicked.Clear();   // removes the action of the previous speech bubble
    if (action) button.clicked.Add(action);
}

// Called in each frame. Moves the speech bubble of a tutorial up or down, so that it doesn't cover the objects that it explains.
// These may move, for example when the board zooms. A visible bubble stays in place as long as possible, and then moves slowly.
void FTUEPopup::Place() {
    const Engine::Rect screen = FTUEOverlay::GetInstance().GetScreen();
    const Vector2 size = GetTransform().GetSize();
    const std::vector<Engine::Rect> places = FindExplainedPlaces();
    const auto getCoveredArea = [&](float y, float margin) {   // if the bubble were at the height `y`
        return GetOverlap({Vector2(0, y) - size * 0.5f, size}, places, margin);
    };
    const float lowest = screen.min.y + size.y * 0.5f, highest = std::max(lowest, screen.GetMax().y - size.y * 0.5f);
    const float current = GetTransform().GetAnchoredPosition().y;
    const bool canStay = getCoveredArea(current, minGap) == 0 && lowest <= current && current <= highest;
    if (hasAppeared && canStay) return;

    // Try all heights. The best one is close to the preferred height, but not covering the objects is much more important.
    const float preferred = preferredAnchor * GetTransform().GetParent()->GetSize().y * 0.5f + preferredOffset;
    const auto getCost = [&](float y) { return std::abs(y - preferred) + 10 * getCoveredArea(y, preferredGap); };
    float best = glm::clamp(preferred, lowest, highest);
    for (float y = lowest; y <= highest; y += step) {
        if (getCost(y) < getCost(best)) best = y;
    }
    const float maxMove = speed * static_cast<float>(Engine::Clock::GetUnscaledDelta());
    const float next = hasAppeared ? glm::clamp(best, current - maxMove, current + maxMove) : best;
    GetTransform().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});   // measures positions from the center of the screen
    GetTransform().SetAnchoredPosition({0, next});
}

// Returns where the player sees the objects that the speech bubble explains.
std::vector<Engine::Rect> FTUEPopup::FindExplainedPlaces() const {
    std::vector<Engine::Rect> places;
    for (const auto& object : explainedObjects) {
        if (object) places.push_back(FTUEOverlay::GetInstance().GetPlace(*object));
    }
    return places;
}

}  // namespace Corvex
