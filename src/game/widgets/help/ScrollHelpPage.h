#pragma once

#include <vector>

#include "game/widgets/help/ScrollHelpPageDropArea.h"
#include "game/widgets/layout/IResizable.h"

namespace Corvex::Zuzivaz {

// Help that is read by swiping sideways. Its pages lie side by side, each as large as this is. It has its pivot at the lower left.
class ScrollHelpPage : public Engine::Component, public IResizable {
public:
    void Init(int page);   // lays them out, and goes to one
    void ResizeUI() override { Init(dragArea->GetCurrentPage()); }

    void Describe(Engine::Fields& fields) override;

private:
    std::vector<Engine::Handle<Engine::Transform>> pagesTrans;
    Engine::Handle<ScrollHelpPageDropArea> dragArea;
};

}  // namespace Corvex::Zuzivaz
