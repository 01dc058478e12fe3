#pragma once

#include <vector>

#include "engine/ui/ScrollView.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Scrolls the map of a city, which is higher than the screen. An offset is the vertical position of the map: 0 shows the bottom
// of the city, and smaller values show higher parts. Level index -1 stands for the bottom.
class MapScroll : public Engine::Component {
public:
    void SetHeight(float height);                  // height of the whole map
    void SetLevels(std::vector<float> heights) { levels = std::move(heights); }   // vertical positions of the levels on the map
    void SetEnabledByMap(bool isEnabled);

    float GetOffset(int level) const;              // offset that shows the level in the middle of the screen
    // The offset that shows point `y` of the map at the height `placeOnScreen`, counted from the bottom of the screen.
    float GetOffsetOf(float y, float placeOnScreen = halfway) const;
    float GetCurrentOffset() const;

    // These coroutines scroll smoothly, and stop when `attention` is over.
    using Steps = CommandLibrary::CommandEnumerator;
    Steps FocusView(Attention attention, int level, float speed = speedToNextLevel);   // units per second
    Steps FocusViewTo(Attention attention, float offset, float speed = speedToNextLevel);
    Steps FocusViewInTime(Attention attention, float offset, double seconds);
    void FocusViewInstantly(int level);
    void StopMovement() { scrollView->StopMovement(); }

    Engine::Transform& GetContent() const { return *scrollView->content; }

    void Describe(Engine::Fields& fields) override;

    static constexpr float baseOffset = 350;       // distance from the bottom of the scrolled content up to the city's map

protected:
    void OnCreate() override;

private:
    static constexpr float speedToNextLevel = 600;
    static constexpr float halfway = 687;          // about the middle of the screen
    static constexpr double minScrollSeconds = 0.2;

    float GetLowestOffset() const;                 // the offset that shows the top of the city

    Engine::Handle<Engine::ScrollView> scrollView;
    std::vector<float> levels;
};

}  // namespace Corvex
