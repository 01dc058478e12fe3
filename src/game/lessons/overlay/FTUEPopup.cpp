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
constexpr float gap = 24;      // between the bubble and the objects that it explains
// A visible bubble only moves if an object comes closer than this. Tapped tiles don't grow enough to move it.
constexpr float gapBeforeMoving = 12;
constexpr float step = 10;     // Place() tries a position every 10 units
constexpr float speed = 900;   // units per second, when the bubble moves out of the way

float GetOverlap(Engine::Rect a, Engine::Rect b) {
    const Vector2 common = glm::min(a.GetMax(), b.GetMax()) - glm::max(a.min, b.min);
    return common.x > 0 && common.y > 0 ? common.x * common.y : 0;
}

}  // namespace

Vector2 GetDirection(FTUEAnchorPosition position) {
    static constexpr Vector2 directions[] = {{0, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}};
    return directions[static_cast<int>(position)];
}

void FTUEPopup::Describe(Engine::Fields& fields) {
    AUTHORED(fields, text, character, bomb, tapToContinueText, buttons, okButton, yayButton, nayButton, yellowButton,
             yellowButtonText, baseHeight, withButtonHeight);
}

// Lets the speech bubble appear. Gives up if another call of Show() or Hide() follows before it is visible.
CommandEnumerator FTUEPopup::Show(FTUEPopupData data) {
    if (IsShown()) co_yield Hide();
    const int ownGeneration = ++generation;
    Init(data);
    const auto group = GetComponent<Engine::CanvasGroup>();
    group->alpha = 0;
    GetTransform().SetLocalScale({firstScale, firstScale, 1});
    GetObject().SetActive(true);   // still transparent
    co_yield Commands::WaitForFrames(framesBeforeFadeIn);   // a short pause, also after an earlier speech bubble
    if (ownGeneration != generation) co_return;
    isVisible = true;
    co_yield Commands::Parallel(Commands::PlayAudio(SoundEffectType::FTUEAppear),
                                Commands::AlphaTo(group, 1, fadeInDuration),
                                Commands::ScaleTo(*this, 1, moveInDuration, Ease::OutElastic()));
}

// Lets the speech bubble disappear. If Show() is called in the meantime, the bubble stays active.
CommandEnumerator FTUEPopup::Hide() {
    const int ownGeneration = ++generation;
    if (!IsShown()) co_return;
    AudioController::GetInstance().PlayPUSound(SoundEffectType::FTUEDisappear);
    co_yield Commands::Parallel(Commands::AlphaTo(GetComponent<Engine::CanvasGroup>(), 0, moveOutDuration),
                                Commands::ScaleTo(*this, firstScale, moveOutDuration));
    if (ownGeneration == generation) GetObject().SetActive(false);
}

// Fills the speech bubble for a new text, and moves it to its place before it appears.
void FTUEPopup::Init(const FTUEPopupData& data) {
    text->SetText(data.text);
    character->SetSprite(Engine::Sprite::Find("lessons/" + Engine::ToLower(Engine::ToName(data.characterIndex))));
    bomb->SetActive(data.characterIndex == FTUEPopupData::IconType::Bomb);
    tapToContinueText->GetObject().SetActive(data.showTapToContinue);
    InitButtons(data);

    // Place() looks for a height at which the bubble doesn't cover the objects in `about`. The other two are the preferred height.
    about = data.about;
    anchor = GetDirection(data.anchorPos).y;
    offset = data.offset.y;
    isVisible = false;
    Place();
}

// Shows a button for each action that the lesson offers. The bubble is taller if it has buttons.
void FTUEPopup::InitButtons(const FTUEPopupData& data) {
    bool hasButtons = false;
    const auto offer = [&](const Engine::Handle<Engine::Button>& button, const std::function<void()>& action) {
        button->GetObject().SetActive(static_cast<bool>(action));
        button->clicked.Clear();
        if (action) button->clicked.Add(action);
        hasButtons |= static_cast<bool>(action);
    };
    offer(okButton, data.okAction);
    offer(yayButton, data.yesAction);
    offer(nayButton, data.noAction);
    offer(yellowButton, data.yellowAction);
    yellowButtonText->SetText(data.yellowButtonText);
    buttons->SetActive(hasButtons);
    GetTransform().SetHeight(hasButtons ? withButtonHeight : baseHeight);

    const float foot = hasButtons ? 108 : data.showTapToContinue ? 32 : 0;   // height of the buttons or of "tap to continue"
    text->GetTransform().SetOffsets({60, 49 + foot}, {-32, -21});   // margins: left and bottom, then right and top
}

// Moves the speech bubble to its preferred height. If it would cover an object that it explains (`about`), uses the nearest height
// where it doesn't. These objects may move. A visible bubble stays in place as long as possible, and then moves slowly.
void FTUEPopup::Place() {
    const FTUEOverlay& overlay = FTUEOverlay::GetInstance();
    const Engine::Rect screen = overlay.GetScreen();
    const Vector2 size = GetTransform().GetSize();
    std::vector<Engine::Rect> places;
    for (const auto& object : about) {
        if (object) places.push_back(overlay.GetPlace(*object));
    }

    const auto getCovered = [&](float y, float margin) {
        const Engine::Rect bubble = {Vector2(0, y) - size * 0.5f, size};
        float covered = 0;
        for (const Engine::Rect& place : places) {
            covered += GetOverlap(bubble, {place.min - margin, place.size + 2 * margin});
        }
        return covered;
    };
    const float lowest = screen.min.y + size.y * 0.5f, highest = std::max(lowest, screen.GetMax().y - size.y * 0.5f);
    const float current = GetTransform().GetAnchoredPosition().y;
    const bool canStay = getCovered(current, gapBeforeMoving) == 0 && lowest <= current && current <= highest;
    if (isVisible && canStay) return;

    const float preferred = anchor * GetTransform().GetParent()->GetSize().y * 0.5f + offset;
    // Covering an object is much worse than being far away from the preferred height.
    const auto getCost = [&](float y) { return std::abs(y - preferred) + 10 * getCovered(y, gap); };
    float best = glm::clamp(preferred, lowest, highest);
    for (float y = lowest; y <= highest; y += step) {
        if (getCost(y) < getCost(best)) best = y;
    }
    GetTransform().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    const float maxMove = speed * static_cast<float>(Engine::Clock::GetUnscaledDelta());
    GetTransform().SetAnchoredPosition({0, isVisible ? glm::clamp(best, current - maxMove, current + maxMove) : best});
}

}  // namespace Corvex
