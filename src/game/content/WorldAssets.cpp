#include "game/content/WorldAssets.h"

#include "engine/core/Json.h"
#include "engine/platform/Resources.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

// Returns the pictures of a souvenir. Reports an invalid index, and returns no pictures then.
const SouvenirAssets& WorldAssets::GetSouvenir(int index) const {
    static const SouvenirAssets none;
    const bool isThere = index >= 0 && index < std::ssize(souveniers);
    Assertions::Assert::IsTrue(isThere, "index < souveniers.Length");
    return isThere ? souveniers[index] : none;
}

// Finds the pictures of a city's souvenirs. A file lists their names, in the order in which other data refers to them by index.
WorldAssets LoadWorldAssets(const std::string& cityName) {
    const auto text = Engine::Resources::ReadText("souvenirs/" + cityName + ".json");
    if (!text) throw std::runtime_error("can't find the souvenirs of " + cityName);
    WorldAssets assets;
    for (const std::string& name : Engine::Json::parse(*text).get<std::vector<std::string>>()) {
        const std::string picture = "souvenirs/" + cityName + "/" + name;
        assets.souveniers.push_back(
            {Engine::Sprite::Find(picture + "_missing"), Engine::Sprite::Find(picture)});
    }
    return assets;
}

}  // namespace Corvex::Zuzivaz
