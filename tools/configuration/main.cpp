// Builds the game's configuration files from the texts in assets/config:
//
//     configuration OUT
//
// Each folder becomes one encrypted file in OUT. Mistakes are reported with their file, line and key. Files with mistakes
// aren't written.
#include <cstdio>
#include <filesystem>

#include "GameDocument.h"
#include "engine/core/AuthoredJson.h"
#include "engine/core/Encoding.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "engine/platform/Resources.h"
#include "game/backend/Lambdas.h"
#include "game/config/records/AdsRecords.h"
#include "game/foundation/extensions/AESUtility.h"

using namespace Engine;

namespace {

// Joins all texts of a folder into one document.
AuthoredJson ReadTexts(const std::string& folder) {
    AuthoredJson authored;
    for (const std::string& path : Resources::List("config/" + folder, ".json")) {
        authored.Read("assets/" + path, *Resources::ReadText(path));
    }
    return authored;
}

// Writes the document to an encrypted file. If it has mistakes, prints them instead, and returns false.
bool Build(const AuthoredJson& authored, const std::filesystem::path& file) {
    for (const std::string& mistake : authored.GetMistakes()) std::fprintf(stderr, "%s\n", mistake.c_str());
    if (!authored.GetMistakes().empty()) return false;
    const std::string text = Json{{"Content", ToBase64(Corvex::AESUtility::Encrypt(authored.Get().dump()))}}.dump();
    if (Files::Read(file) != text) Files::Write(file, text);   // keep the date of unchanged files, so that the build has less to do
    return true;
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2 || argv[1][0] == '-') return std::fprintf(stderr, "configuration OUT\n"), 2;
    const std::filesystem::path out = argv[1];
    std::filesystem::create_directories(out);
    auto game = ReadTexts("game"), ads = ReadTexts("ads"), functions = ReadTexts("backend");
    CheckGameDocument(game);
    ads.Check(GetJsonType<Corvex::AdsConfigurationWrapper>());
    functions.Check(GetJsonType<Corvex::Lambdas::Table>());
    // Builds all three even if one has mistakes, so that the mistakes of all are printed.
    const bool areBuilt[] = {Build(game, out / "gameConfiguration.json"), Build(ads, out / "adsConfiguration.json"),
                             Build(functions, out / "lambdaAsset.json")};
    return std::ranges::count(areBuilt, false) ? 1 : 0;
}
