#include "game/menu/BottomUiElement.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using CommandLibrary::Ref;
using Engine::Handle;
using Engine::Transform;

REGISTER_COMPONENT(BottomUiElement)

namespace {

constexpr float selectionOffset = 40;   // how far the selected icon is raised

// Moves `target` along one axis, so that another animation can move it along the other axis at the same time.
CommandDelegate MoveAlong(const Handle<Transform>& target, float Engine::Vector2::*axis, float end, double time) {
    const Ref<Engine::Vector2> position(target, &Transform::GetAnchoredPosition, &Transform::SetAnchoredPosition);
    return Commands::ChangeTo(PartOf(position, axis), end, time, Ease::OutPolynomial(5));
}

}  // namespace

void BottomUiElement::IconSprites::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, glowSprite, backgroundSprite, iconSprite);
}

void BottomUiElement::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, iconTrans, icon, outline, glow, text, eventContainer, button, iconElement);
}

void BottomUiElement::OnCreate() {
    basePos = iconTrans->GetAnchoredPosition().y;
    button->tag = UI::ButtonTag::MenuBar;
}

void BottomUiElement::SetSprites(const IconSprites& sprites) {
    outline->SetSprite(sprites.backgroundSprite);
    glow->SetSprite(sprites.glowSprite);
    icon->SetSprite(sprites.iconSprite);
}

void BottomUiElement::SetBaseWidth(float width) { GetTransform().SetWidth(width); }

// The menu has several pages, and a bar with a button for each of them. The button of the current page is selected: its icon is
// raised and glows, and the name of the page appears. Shows this without an animation.
void BottomUiElement::SetSelected(bool selected) {
    const float iconHeight = basePos + (selected ? selectionOffset : 0);
    iconTrans->SetAnchoredPosition({iconTrans->GetAnchoredPosition().x, iconHeight});
    glow->SetAlpha(selected ? 1 : 0);
    outline->SetAlpha(selected ? 0 : 1);   // buttons that aren't selected have an outline instead of the glow
    text->SetAlpha(selected ? 1 : 0);
    if (iconElement) iconElement->SetSelected(selected);   // some icons look different on the current page
}

// Returns an animation that changes the button's width and moves the button sideways.
CommandDelegate BottomUiElement::ResizeAndMove(float width, double time, float x) {
    const Ref<float> shownWidth([self = Handle(this)] { return self->GetTransform().GetSize().x; },
                                [self = Handle(this)](float value) { self->SetBaseWidth(value); });
    return Commands::Parallel(Commands::ChangeTo(shownWidth, width, time, Ease::OutPolynomial(5)),
                              MoveAlong(&GetTransform(), &Engine::Vector2::x, x, time));
}

// Shows whether the button is selected, and returns an animation for it: the icon rises or sinks, and the page's name fades in or
// out.
CommandDelegate BottomUiElement::SetSelected(bool selected, double time) {
    // Each button has a place for an event on its page. No event uses this place at the moment, so it stays hidden.
    if (eventContainer) eventContainer->GetObject().SetActive(false);
    if (iconElement) iconElement->SetSelected(selected);   // has an animation of its own
    const auto fade = [time](const auto& graphic, bool isShown) {
        return Commands::AlphaTo(graphic, isShown ? 1 : 0, time, Ease::OutPolynomial(5));
    };
    return Commands::Parallel(
        fade(text, selected), fade(glow, selected), fade(outline, !selected),
        MoveAlong(iconTrans, &Engine::Vector2::y, basePos + (selected ? selectionOffset : 0), time));
}

}  // namespace Corvex
