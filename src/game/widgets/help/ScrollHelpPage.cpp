#include "game/widgets/help/ScrollHelpPage.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ScrollHelpPage)

void ScrollHelpPage::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, pagesTrans, dragArea); }

// Places all pages side by side, and slides to one of them. The player can swipe from the first to the last page.
void ScrollHelpPage::Init(int page) {
    const int pageCount = static_cast<int>(pagesTrans.size());
    if (page < 0 || page >= pageCount) return;
    const Engine::Vector2 pageSize = dragArea->GetPageSize();
    for (int i = 0; i < pageCount; ++i) {
        pagesTrans[i]->SetPivot({0, 0.5f});
        pagesTrans[i]->SetSize(pageSize);
        pagesTrans[i]->SetAnchoredPosition({pageSize.x * static_cast<float>(i), 0});
    }
    dragArea->SetDragRangeMinX(-pageSize.x * static_cast<float>(pageCount - 1));
    dragArea->SetDragRangeMaxX(0);
    dragArea->MovePageTo(page, /*immediately=*/false);
}

}  // namespace Corvex::Zuzivaz
