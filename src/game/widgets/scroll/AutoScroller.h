#pragma once

#include "engine/ui/ScrollView.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex::Zuzivaz {

// Scrolls a vertical list to an item. Items must be anchored to the upper edge of the content.
class AutoScroller : public Engine::Component {
public:
    CommandLibrary::CommandDelegate ScrollToItem(Engine::Handle<Engine::Transform> item, float offset, double scrollTime,
                                                 CommandLibrary::CommandEase ease = {}) const;
    void SnapToItem(const Engine::Transform& item, float offset) const;
    void SnapToTop() const { scrollRect->SetNormalizedPosition({0, 1}); }
    void SnapToBottom() const { scrollRect->SetNormalizedPosition({0, 0}); }

    const Engine::Handle<Engine::Transform>& GetScrollViewContentRect() const { return scrollRect->content; }
    float GetTargetPosition(const Engine::Transform& item, float offset) const;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::ScrollView> scrollRect;
};

}  // namespace Corvex::Zuzivaz
