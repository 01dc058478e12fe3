#pragma once

#include <functional>
#include <optional>
#include <source_location>
#include <string>
#include <string_view>

#include "engine/scene/Component.h"

// Plays as a person would: waits, looks, and taps what he sees. Time passes as fast as frames do.
//
//     Play::For(1);
//     Play::Tap("PopupYesNo/Panel/Yes");
//     Play::Until([&] { return map->IsActivated(); });
namespace Corvex::Play {

inline constexpr double frame = 1.0 / 60;

// As long as there is one: sixty even frames pass in a second on others. On this they last so long on average, no two are alike, and
// now and then the phone stands still. FRAMES=50 gives one to any test, with 50 milliseconds a frame.
class SlowPhone {
public:
    explicit SlowPhone(double averageFrame = 0.05);
    ~SlowPhone();

private:
    const double former;
};

void Step(double seconds = frame);   // on a slow phone one frame answers several calls

using Line = std::source_location;                                           // of the test, which its failure names

void For(double seconds);                                                    // one frame at least
bool Happens(const std::function<bool()>& isReached, double atMost = 30);    // tells, and fails nothing

// Or the test has failed.
bool Until(const std::function<bool()>& isReached, double atMost = 30, Line line = Line::current());

// Paths begin at any object of the screen: "Menu/Title/Play", "PopupYesNo/Panel/Yes".
Engine::Handle<Engine::SceneObject> Find(std::string_view path);             // what is shown there, if anything
inline bool IsShown(std::string_view path) { return static_cast<bool>(Find(path)); }
std::string DescribeScreen();                                                // for who wonders why a test has failed

// The middle of it, wherever its camera shows that.
void Tap(std::string_view path, Line line = Line::current());
void Tap(const Engine::Transform& place);
std::optional<Engine::Vector2> FindTouchPoint(const Engine::Component& control);   // none: a touch there would meet something else

}  // namespace Corvex::Play
