#include "game/maps/MapScroll.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/menu/InterfaceSettingsButton.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(MapScroll)

void MapScroll::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, scrollView); }
void MapScroll::OnCreate() { InterfaceSettingsButton::CloseOnScroll(*scrollView); }

void MapScroll::SetHeight(float height) { GetContent().SetHeight(height); }
void MapScroll::SetEnabledByMap(bool isEnabled) { scrollView->SetEnabled(isEnabled); }

float MapScroll::GetLowestOffset() const {
    return std::min(scrollView->GetTransform().GetSize().y - GetContent().GetSize().y, 0.0f);
}

float MapScroll::GetOffsetOf(float y, float placeOnScreen) const {
    return glm::clamp(placeOnScreen - baseOffset - y, GetLowestOffset(), 0.0f);
}

float MapScroll::GetOffset(int level) const {
    if (level < 0 || levels.empty()) return 0;
    return GetOffsetOf(levels[std::min(level, static_cast<int>(levels.size()) - 1)]);
}

float MapScroll::GetCurrentOffset() const { return GetContent().GetAnchoredPosition().y; }

void MapScroll::FocusViewInstantly(int level) {
    StopMovement();
    GetContent().SetAnchoredPosition({0, GetOffset(level)});
}

CommandEnumerator MapScroll::FocusView(Attention attention, int level, float speed) {
    return FocusViewTo(std::move(attention), GetOffset(level), speed);
}

CommandEnumerator MapScroll::FocusViewTo(Attention attention, float offset, float speed) {
    const float target = glm::clamp(offset, GetLowestOffset(), 0.0f);
    const double seconds = std::max<double>(std::abs(target - GetCurrentOffset()) / speed, minScrollSeconds);
    return FocusViewInTime(std::move(attention), target, seconds);
}

// Scrolls the map smoothly to an offset, which is its vertical position. Stops if the player does something else, because
// `attention` is over then.
CommandEnumerator MapScroll::FocusViewInTime(Attention attention, float offset, double seconds) {
    if (attention.IsOver()) co_return;
    StopMovement();
    if (GetCurrentOffset() == offset) co_return;
    const CommandLibrary::Ref<float> currentOffset([this] { return GetCurrentOffset(); },
                                                   [this](float y) { GetContent().SetAnchoredPosition({0, y}); });
    // Runs until the lambda returns true: when the map has arrived, or when the player does something else.
    co_yield [attention, scroll = Commands::ChangeTo(currentOffset, offset, seconds, Ease::InOutSin())](double& deltaTime) mutable {
        return attention.IsOver() || scroll(deltaTime);
    };
}

}  // namespace Corvex
