#include "game/foundation/extensions/JsonExtension.h"

#include "engine/core/Encoding.h"
#include "engine/core/ParseJson.h"
#include "game/foundation/extensions/AESUtility.h"

namespace Corvex::Extension {

using Engine::Json;

std::string JsonExtension::ToJson(const std::vector<std::string>& texts) {
    return Write(texts.empty() ? Json::array({""}) : Json(texts), Formatting::None);
}

Json JsonExtension::GetDecryptedJson(const std::string& asset) {
    const auto content = Json::parse(asset).at("Content").get<std::string>();
    return Json::parse(AESUtility::Decrypt(Engine::FromBase64(content)));
}

std::string JsonExtension::ToJson(const std::vector<int>& numbers) { return Write(numbers, Formatting::None); }

Json JsonExtension::Parse(const std::string& text) { return Engine::ParseJson(text); }

// Replaces invalid UTF-8 instead of throwing, because a text may have been cut in the middle of a character.
std::string JsonExtension::Write(const Json& json, Formatting formatting) {
    return json.dump(formatting == Formatting::Indented ? 2 : -1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace Corvex::Extension
