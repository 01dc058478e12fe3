#include "game/widgets/scroll/AutoScroller.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEase;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using CommandLibrary::Ref;
using Engine::Handle;
using Engine::Transform;

REGISTER_COMPONENT(AutoScroller)

void AutoScroller::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, scrollRect); }

float AutoScroller::GetTargetPosition(const Transform& item, float offset) const {
    return item.GetSize().y * 0.5f - (GetScrollViewContentRect()->GetSize().y + item.GetAnchoredPosition().y) - offset;
}

// Scrolls a vertical list until an item is in its middle, or `offset` away from there.
CommandDelegate AutoScroller::ScrollToItem(Handle<Transform> item, float offset, double scrollTime,
                                           CommandEase ease) const {
    if (!item) return Commands::None();
    const auto content = GetScrollViewContentRect();
    const Ref<float> contentY([content] { return content->GetAnchoredPosition().y; },
                              [content](float y) { content->SetAnchoredPosition({content->GetAnchoredPosition().x, y}); });
    return Commands::ChangeTo(contentY, GetTargetPosition(*item, offset), scrollTime, ease ? ease : Ease::InOutSin());
}

void AutoScroller::SnapToItem(const Transform& item, float offset) const {
    const auto& content = GetScrollViewContentRect();
    content->SetAnchoredPosition({content->GetAnchoredPosition().x, GetTargetPosition(item, offset)});
}

}  // namespace Corvex::Zuzivaz
