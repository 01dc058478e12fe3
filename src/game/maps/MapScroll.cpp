#include "game/maps/MapScroll.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/city/LevelButton.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(MapScroll)

void MapScroll::Describe(Engine::Fields& fields) { AUTHORED(fields, scrollRect); }

void MapScroll::SetHeight(float height) { GetContent().SetHeight(height); }
void MapScroll::SetEnabledByMap(bool isEnabled) { scrollRect->SetEnabled(isEnabled); }

float MapScroll::GetLowestOffset() const {
    return std::min(scrollRect->GetTransform().GetSize().y - GetContent().GetSize().y, 0.0f);
}

float MapScroll::GetOffsetOf(float y, float placeOnScreen) const {
    return glm::clamp(placeOnScreen - baseOffset - y, GetLowestOffset(), 0.0f);
}

float MapScroll::GetOffset(int level) const {
    const auto& buttons = GetComponent<LevelMapBehaviour>()->GetLevelButtons();
    if (level < 0 || buttons.empty()) return 0;
    const auto& button = buttons[std::min(level, static_cast<int>(buttons.size()) - 1)];
    return GetOffsetOf(button->GetTransform().GetLocalPosition().y);
}

float MapScroll::GetCurrentOffset() const { return GetContent().GetAnchoredPosition().y; }

void MapScroll::FocusViewInstantly(int level) {
    StopMovement();
    GetContent().SetAnchoredPosition({0, GetOffset(level)});
}

CommandEnumerator MapScroll::FocusView(int level, float speed) { return FocusViewTo(GetOffset(level), speed); }

CommandEnumerator MapScroll::FocusViewTo(float offset, float speed) {
    const float target = glm::clamp(offset, GetLowestOffset(), 0.0f);
    return FocusViewInTime(target, std::max<double>(std::abs(target - GetCurrentOffset()) / speed, shortestGlide));
}

CommandEnumerator MapScroll::FocusViewInTime(float offset, double seconds) {
    StopMovement();
    if (GetCurrentOffset() == offset) co_return;
    const CommandLibrary::Ref<float> place([this] { return GetCurrentOffset(); },
                                           [this](float y) { GetContent().SetAnchoredPosition({0, y}); });
    co_yield Commands::ChangeTo(place, offset, seconds, Ease::InOutSin());
}

}  // namespace Corvex
