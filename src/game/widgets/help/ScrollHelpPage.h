#pragma once

#include <vector>

#include "game/widgets/help/ScrollHelpPageDropArea.h"
#include "game/widgets/layout/IResizable.h"

namespace Corvex::Zuzivaz {

// Help pages that the player turns by swiping sideways. The pages lie side by side, and each one is as large as this object. The
// object's pivot must be at the lower left.
class ScrollHelpPage : public Engine::Component, public IResizable {
public:
    void Init(int page);   // arranges all pages, and shows `page`
    void ResizeUI() override { Init(dragArea->GetCurrentPage()); }

    void Describe(Engine::Fields& fields) override;

private:
    std::vector<Engine::Handle<Engine::Transform>> pagesTrans;
    Engine::Handle<ScrollHelpPageDropArea> dragArea;
};

}  // namespace Corvex::Zuzivaz
