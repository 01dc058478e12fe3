#include "game/Play.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <random>

#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "game/popups/framework/PopupManager.h"

namespace Corvex::Play {

using Engine::Camera;
using Engine::SceneObject;
using Engine::World;

namespace {

double averageFrame = std::getenv("FRAMES") ? std::atof(std::getenv("FRAMES")) / 1000 : 0;
double ahead = 0;   // seconds by which the drawn frames are ahead of the time passed to Step()
constexpr int framesPerTap = 3;   // finger down, finger up, reaction

double DrawFrame() {
    static std::mt19937 random;   // a separate generator, so that the game's random numbers stay the same
    const double share = std::uniform_real_distribution(0.0, 1.0)(random);
    return share < 0.01 ? Engine::Clock::longestFrame : averageFrame * (0.7 + 0.6 * share);
}

}  // namespace

SlowPhone::SlowPhone(double averageFrame) : former(std::exchange(Play::averageFrame, averageFrame)) { ahead = 0; }
SlowPhone::~SlowPhone() { averageFrame = former; }

void Step(double seconds) {
    if (averageFrame == 0) return World::Get().Step(seconds);
    ahead -= seconds;
    if (ahead > 0) return;
    const double length = std::max(-ahead, DrawFrame());
    ahead += length;
    World::Get().Step(length);
}

void For(double seconds) {
    ahead = 0;   // so that a long frame before this call doesn't shorten the wait
    int frames = std::max(1, static_cast<int>(std::lround(seconds / frame)));
    // On slow devices, Step() doesn't always draw a frame. So this waits until the game has had enough frames to react to a tap.
    const int answered = Engine::Clock::GetFrame() + std::min(frames, framesPerTap);
    for (; frames > 0 || Engine::Clock::GetFrame() < answered; --frames) Step();
}

bool Happens(const std::function<bool()>& isReached, double atMost) {
    for (int frames = static_cast<int>(atMost / frame); frames > 0; --frames, Step()) {
        if (isReached()) return true;
    }
    return isReached();
}

bool Until(const std::function<bool()>& isReached, double atMost, Line line) {
    const bool happens = Happens(isReached, atMost);
    if (!happens) ADD_FAILURE_AT(line.file_name(), line.line()) << "not within " << atMost << " s; " << DescribeScreen();
    return happens;
}

Engine::Handle<SceneObject> Find(std::string_view path) {
    const std::string_view first = path.substr(0, path.find('/'));
    Engine::Handle<SceneObject> found;
    const auto look = [&](SceneObject& each) {
        if (each.GetName() != first || !each.IsActive()) return;
        const auto object = first == path ? Engine::Handle(&each) : each.Find(path.substr(first.size() + 1));
        if (object && object->IsActive()) found = object;   // later objects are drawn on top
    };
    for (const auto& scene : World::Get().GetScenes()) {
        for (const auto& root : scene->GetRoots()) root->ForEachInTree(look);
    }
    return found;
}

std::string DescribeScreen() {
    std::string scenes;
    for (const auto& scene : World::Get().GetScenes()) scenes += scene->GetName() + ' ';
    const std::string popups = Popup::PopupManager::IsNull() ? "" : Popup::PopupManager::GetInstance().GetStackedPopupNames();
    return fmt::format("the screen shows {}and {}", scenes, popups.empty() ? "no popup" : popups);
}

void Tap(std::string_view path, Line line) {
    const auto target = Find(path);
    if (!target) GTEST_FAIL_AT(line.file_name(), line.line()) << path << " isn't shown; " << DescribeScreen();
    Tap(target->GetTransform());
}

void Tap(const Engine::Transform& place) {
    const Camera* camera = nullptr;
    for (const Camera* each : Camera::GetAll()) {
        if (!each->target && (each->layers >> place.GetObject().GetLayer() & 1)) camera = each;
    }
    ASSERT_TRUE(camera) << place.GetObject().GetPath() << " is seen by no camera";
    const auto middle = place.TransformPoint(Engine::Vector3(place.GetRect().GetCenter(), 0));
    Engine::Input::Tap(camera->WorldToScreen(middle));
    For(0.1);
}

std::optional<Engine::Vector2> FindTouchPoint(const Engine::Component& control) {
    const Engine::Transform& place = control.GetTransform();
    const Engine::Vector3 middle = place.TransformPoint(Engine::Vector3(place.GetRect().GetCenter(), 0));
    const Engine::Vector2 screen = Engine::Screen::GetSize();
    for (const Camera* camera : Camera::GetAll()) {
        const Engine::Vector2 at = camera->WorldToScreen(middle);
        const bool isSeen = !camera->target && at.x >= 0 && at.y >= 0 && at.x < screen.x && at.y < screen.y;
        const auto met = isSeen ? Engine::Input::Raycast(at) : nullptr;
        if (met && met->GetTransform().IsChildOf(place)) return at;
    }
    return std::nullopt;
}

}  // namespace Corvex::Play
