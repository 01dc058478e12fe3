#pragma once

#include <vector>

#include "engine/ui/ScrollView.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// The long map of a city, of which the screen shows a part. An offset is where its content lies: 0 shows the bottom of the
// city, and the further up, the more it is below 0. Levels are meant by their index; -1 is the bottom.
class MapScroll : public Engine::Component {
public:
    void SetHeight(float height);                  // of the content
    void SetLevels(std::vector<float> heights) { levels = std::move(heights); }   // where they stand in it
    void SetEnabledByMap(bool isEnabled);          // whether the player may scroll

    float GetOffset(int level) const;              // that shows it at half the height of the screen
    float GetOffsetOf(float y, float placeOnScreen = halfway) const;
    float GetCurrentOffset() const;

    // The map moves for as long as the player looks.
    using Steps = CommandLibrary::CommandEnumerator;
    Steps FocusView(Attention attention, int level, float speed = speedToNextLevel);   // units a second
    Steps FocusViewTo(Attention attention, float offset, float speed = speedToNextLevel);
    Steps FocusViewInTime(Attention attention, float offset, double seconds);
    void FocusViewInstantly(int level);
    void StopMovement() { scrollRect->StopMovement(); }

    Engine::Transform& GetContent() const { return *scrollRect->content; }

    void Describe(Engine::Fields& fields) override;

    static constexpr float baseOffset = 350;       // the height of the first level in the content

protected:
    void OnCreate() override;

private:
    static constexpr float speedToNextLevel = 600;
    static constexpr float halfway = 687;
    static constexpr double shortestGlide = 0.2;

    float GetLowestOffset() const;                 // the top of the city

    Engine::Handle<Engine::ScrollView> scrollRect;
    std::vector<float> levels;
};

}  // namespace Corvex
