#include "game/spare/GenerateCity.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Zuzivaz::Generation {

REGISTER_COMPONENT(GenerateCityMap)
REGISTER_COMPONENT(GenerateShortCityMap)
REGISTER_COMPONENT(GenerateCitySign)

void GenerateCityMap::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, buttonBottomOffset, buttonTopOffset, gateCount);
}

}  // namespace Corvex::Zuzivaz::Generation
