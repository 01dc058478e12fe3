#include "game/social/tabs/CreateTab.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(CreateTab)

void CreateTab::Describe(Engine::Fields& fields) {
    ClubTab::Describe(fields);
    LIST_FIELDS(fields, updateClubBehaviour);
}

void CreateTab::Show() {
    updateClubBehaviour->Init({});
    updateClubBehaviour->UpdateContent(nullptr);
}

}  // namespace Corvex::Zuzivaz
