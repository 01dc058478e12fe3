#include "game/widgets/items/ImageGoodIcon.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(ImageGoodIcon)
REGISTER_COMPONENT(GoodIcon)

template <class Picture>
void GoodIconOf<Picture>::Describe(Engine::Fields& fields) {
    BaseGoodIcon::Describe(fields);
    LIST_FIELDS(fields, icon);
}

template <class Picture>
void GoodIconOf<Picture>::OnCreate() {
    BaseGoodIcon::OnCreate();
    Assertions::Assert::IsNotNull(icon, "icon");
}

template class GoodIconOf<Engine::Image>;
template class GoodIconOf<Engine::SpriteRenderer>;

}  // namespace Corvex::Zuzivaz
