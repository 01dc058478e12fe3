#pragma once

#include <string_view>
#include <vector>

#include "engine/graphics/Image.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

// The dog in a basket that is carried by balloons. The player loses a balloon with each lost level, and falls after the last one.
class StreakEventStrikeView : public Engine::Component {
public:
    void Init(int totalStrikes);
    void ShowBalloons(int count);
    void SetMood(std::string_view mood) const;   // changes the dog's picture: "happy", "joy" or "wow"

    CommandLibrary::CommandEnumerator BurstBalloons(int remaining);
    CommandLibrary::CommandEnumerator Tumble(double seconds) const;
    CommandLibrary::CommandEnumerator ShowFallEnd();
    CommandLibrary::CommandEnumerator ShowRefill(int oldCount, int newCount);

    void Describe(Engine::Fields& fields) override;

private:
    void Place(int index, int count) const;   // moves a balloon to its place in a bunch of `count` balloons
    CommandLibrary::CommandDelegate Burst(int index) const;
    CommandLibrary::CommandDelegate Inflate(int index) const;

    Engine::Handle<Engine::Image> dog;
    std::vector<Engine::Handle<Engine::SceneObject>> balloons;
    Engine::Handle<Engine::SceneObject> burst;   // flying shreds of a balloon
    int total = 0, shownCount = 0;               // numbers of balloons
};

}  // namespace Corvex::Zuzivaz
