#pragma once

#include <string_view>
#include <vector>

#include "engine/graphics/Image.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex::Zuzivaz {

// The dog in his basket, carried by a balloon for each strike that is left.
class StreakEventStrikeView : public Engine::Component {
public:
    void Init(int totalStrikes);
    void UpdateUI(int count);
    void SetMood(std::string_view mood) const;   // of the dog: "happy", "joy", "wow"

    CommandLibrary::CommandEnumerator RemoveStrike(int count);
    CommandLibrary::CommandEnumerator Tumble(double seconds) const;
    CommandLibrary::CommandEnumerator ShowFallEnd();
    CommandLibrary::CommandEnumerator ShowRefill(int from, int to);

    void Describe(Engine::Fields& fields) override;

private:
    void Place(int index, int count) const;      // a balloon among so many
    CommandLibrary::CommandDelegate Burst(int index) const;
    CommandLibrary::CommandDelegate Blow(int index) const;

    Engine::Handle<Engine::Image> dog;           // in his basket
    std::vector<Engine::Handle<Engine::SceneObject>> balloons;
    Engine::Handle<Engine::SceneObject> burst;   // flying shreds
    int total = 0, shown = 0;
};

}  // namespace Corvex::Zuzivaz
