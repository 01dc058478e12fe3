#include "game/config/GameParametersObject.h"

#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

GameParametersObject GameParametersObject::Load() {
    const auto text = Engine::Resources::ReadText("settings/gameParameters.json");
    Assertions::Assert::IsNotNull(text, "gameParameters");
    return text ? Engine::FromJson<GameParametersObject>(Engine::Json::parse(*text)) : GameParametersObject();
}

}  // namespace Corvex
