#pragma once

#include <functional>
#include <optional>
#include <source_location>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"

// Helpers that play the game like a person: they wait, look, and tap on what is visible. Game time passes as fast as frames can be
// computed.
//
//     Play::For(1);
//     Play::Tap("PopupYesNo/Panel/Yes");
//     Play::Until([&] { return map->IsActivated(); });
namespace Corvex::Play {

inline constexpr double frame = 1.0 / 60;

// Simulates a slow device during its lifetime. Frames then have different lengths, `averageFrame` on average, and sometimes there
// is a very long frame. Normally there are 60 even frames per second. FRAMES=50 runs any test on a slow device with 50 milliseconds
// per frame.
class SlowPhone {
public:
    explicit SlowPhone(double averageFrame = 0.05);
    ~SlowPhone();

private:
    const double former;
};

void Step(double seconds = frame);   // on slow devices, one frame covers several calls

using Line = std::source_location;                                           // the line of the test that a failure reports

void For(double seconds);                                                    // plays for this time, but at least for one frame
bool Happens(const std::function<bool()>& isReached, double atMost = 30);    // returns false after a timeout, without a failure

// Like Happens(), but a timeout fails the test.
bool Until(const std::function<bool()>& isReached, double atMost = 30, Line line = Line::current());

// A path can begin at any object on the screen, for example "Menu/Title/Play" or "PopupYesNo/Panel/Yes".
Engine::Handle<Engine::SceneObject> Find(std::string_view path);             // null if the object isn't visible
inline bool IsShown(std::string_view path) { return static_cast<bool>(Find(path)); }
std::string DescribeScreen();                                                // describes the screen for messages of failed tests

// Taps on the center of the object, even if something else covers it. Then plays for 0.1 seconds, so that the game can react.
void Tap(std::string_view path, Line line = Line::current());
void Tap(const Engine::Transform& place);

// Returns the center of the object on the screen. Empty if the object is off the screen, or if a touch would hit something else.
std::optional<Engine::Vector2> FindTouchPoint(const Engine::Component& control);

}  // namespace Corvex::Play
