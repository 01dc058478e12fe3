#include "game/popups/framework/Toast.h"

#include <algorithm>

#include "engine/core/Encoding.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex::Popup {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(Toast)

namespace {

constexpr float travel = 800;   // distance from the screen's centre to a position outside of the screen
constexpr double moveDuration = 0.2;
constexpr double secondsPerCharacter = 0.05;
constexpr double minReadingSeconds = 1.5;   // Chinese, Japanese and Korean texts have few characters, but each of them says more

// Returns how long a message is visible. If the caller ignores some characters, it wants a short time, so there is no minimum.
double GetReadingSeconds(const std::string& text, int ignoreCharCount) {
    const double seconds = (Engine::CountUtf16Units(text) - ignoreCharCount) * secondsPerCharacter;
    return ignoreCharCount == 0 ? std::max(seconds, minReadingSeconds) : seconds;
}

}  // namespace

void Toast::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, toastText); }

// Shows a short message, which moves in from below, and leaves at the top. The longer the text, the longer it stays. Callers can
// shorten this time: `ignoreCharCount` characters then don't count. At the moment, no caller does that.
void Toast::Show(const std::string& text, int ignoreCharCount) {
    StopAllRoutines();   // an earlier message may still be moving
    // Each new message comes from below, so that the player notices it. But the same one stays if they tap a button again.
    const bool isRepeated = GetObject().IsActive() && toastText->GetText() == text;
    if (!isRepeated) GetTransform().SetLocalPosition({0, -travel, 0});   // below the screen
    toastText->SetText(text);
    GetObject().SetActive(true);
    constexpr bool isLocal = true;
    // In unscaled time, so that players who fast-forward an animation can still read the text.
    Commands::RunOnUnscaled(Commands::Sequence(Commands::MoveTo(this, {0, 0, 0}, moveDuration, Ease::InSin(), isLocal),
                                               Commands::WaitForSecondsIfAny(GetReadingSeconds(text, ignoreCharCount)),
                                               Commands::MoveBy(this, {0, travel, 0}, moveDuration, Ease::InSin(), isLocal),
                                               Commands::SetActive(GetObject(), false)),
                            *this);
}

}  // namespace Corvex::Popup
