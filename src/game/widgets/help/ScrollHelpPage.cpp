#include "game/widgets/help/ScrollHelpPage.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ScrollHelpPage)

void ScrollHelpPage::Describe(Engine::Fields& fields) { AUTHORED(fields, pagesTrans, dragArea); }

void ScrollHelpPage::Init(int page) {
    const int count = static_cast<int>(pagesTrans.size());
    if (page < 0 || page >= count) return;
    const Engine::Vector2 size = dragArea->GetPageSize();
    for (int i = 0; i < count; ++i) {
        pagesTrans[i]->SetPivot({0, 0.5f});
        pagesTrans[i]->SetSize(size);
        pagesTrans[i]->SetAnchoredPosition({size.x * static_cast<float>(i), 0});
    }
    dragArea->SetDragRangeMinX(-size.x * static_cast<float>(count - 1));
    dragArea->SetDragRangeMaxX(0);
    dragArea->MovePageTo(page, false);
}

}  // namespace Corvex::Zuzivaz
