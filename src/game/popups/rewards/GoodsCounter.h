#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/words/IconType.h"

namespace Corvex {

// Marks the picture beside which a screen counts some goods, so that gifts find their way there.
class GoodsCounter : public Engine::Component {
public:
    static Engine::Handle<GoodsCounter> Find(IconType good);   // the latest that came to the screen
    static bool IsAnyCounting();                               // before the player's eyes

    Engine::Vector3 GetPlace() const;   // as popups see it
    bool IsSeen() const;                // a popup may have sent it out of the screen
    void Pulse();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override { shown.push_back(this); }
    void OnDisable() override { std::erase(shown, this); }

private:
    bool IsOnShownPage() const;

    static inline std::vector<GoodsCounter*> shown;

    std::vector<IconType> goods;   // none: all that has no counter of its own
};

}  // namespace Corvex
