#include "game/maps/MapScroll.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/menu/MenuUI.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(MapScroll)

void MapScroll::Describe(Engine::Fields& fields) { AUTHORED(fields, scrollRect); }

void MapScroll::OnCreate() {
    scrollRect->changed.Add(*this, [this](Engine::Vector2) {
        if (const auto menuUi = GetComponentInParent<MenuUI>()) menuUi->GetSettings()->SetSettingsVisibilityNoSound(false);
    });
}

void MapScroll::SetHeight(float height) { GetContent().SetHeight(height); }
void MapScroll::SetEnabledByMap(bool isEnabled) { scrollRect->SetEnabled(isEnabled); }

float MapScroll::GetLowestOffset() const {
    return std::min(scrollRect->GetTransform().GetSize().y - GetContent().GetSize().y, 0.0f);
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

CommandEnumerator MapScroll::FocusViewInTime(Attention attention, float offset, double seconds) {
    if (attention.IsOver()) co_return;
    StopMovement();
    if (GetCurrentOffset() == offset) co_return;
    const CommandLibrary::Ref<float> place([this] { return GetCurrentOffset(); },
                                           [this](float y) { GetContent().SetAnchoredPosition({0, y}); });
    co_yield [attention, glide = Commands::ChangeTo(place, offset, seconds, Ease::InOutSin())](double& deltaTime) mutable {
        return attention.IsOver() || glide(deltaTime);
    };
}

}  // namespace Corvex
