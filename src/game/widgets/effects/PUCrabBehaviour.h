#pragma once

#include "engine/graphics/Image.h"

namespace Corvex {

// A crab that sits on the upper edge of popups. Its expression matches the popup's message.
class PUCrabBehaviour : public Engine::Component {
public:
    enum class ExpressionEnum { Happy, PointRight, PointLeft, Alarmed };
    enum class AnchorEnum { Left, Center, Right };

    ExpressionEnum GetExpression() const { return expression; }
    void SetExpression(ExpressionEnum newExpression);
    AnchorEnum GetAnchor() const { return anchor; }
    void SetAnchor(AnchorEnum newAnchor);

    void SetVisible(bool visible) { GetImage().SetEnabled(visible); }
    void EnableImage() { SetVisible(true); }

    // These functions move the crab's parent behind or in front of the popup's background.
    void PutBehindBackground() { GetTransform().GetParent()->SetSiblingIndex(0); }
    void PutInFrontBackground() { GetTransform().GetParent()->SetSiblingIndex(1); }

    void Describe(Engine::Fields& fields) override;
    void OnFieldsChanged() override;

protected:
    void OnCreate() override;
    void OnEnable() override { SetVisible(false); }

private:
    Engine::Image& GetImage() const { return *GetComponent<Engine::Image>(); }
    const Engine::SpriteRef& GetSprite(ExpressionEnum wantedExpression) const;

    Engine::SpriteRef spriteHappy, spriteNormal, spriteAlarmed;
    ExpressionEnum expression = ExpressionEnum::PointRight;
    AnchorEnum anchor = AnchorEnum::Left;
};

}  // namespace Corvex
