#include "engine/platform/Resources.h"
#include "game/content/ContentCatalog.h"
#include "game/content/Package.h"
#include "game/state/StateTest.h"

namespace Corvex {
namespace {

class Packages : public StateTest {};

// The catalog lists pictures that older versions of the game don't include. So the packages must contain them.
TEST_F(Packages, PackagesContainAllPicturesInTheirCatalog) {
    const auto built = Engine::Resources::FindFolderBeside("packages").value();
    const auto catalog = ContentCatalog::Read(Engine::Files::Read(built / ContentCatalog::fileName).value());
    std::map<std::string, std::string> pictures;   // contents of each package's pictures/index.txt
    for (const auto& [address, entry] : catalog.entries) {
        if (entry.type != "Sprite") continue;
        const std::string& name = entry.packages.at(0);
        const auto [known, isNew] = pictures.try_emplace(name);
        if (isNew) {
            const auto& package = catalog.packages.at(name);
            Package::Unpack(built / "packages" / (name + '-' + package.hash), folder / name, package.unpackedSize);
            known->second = Engine::Files::Read(folder / name / "pictures/index.txt").value_or("");
        }
        EXPECT_NE(known->second.find(entry.asset + ' '), std::string::npos) << address;
    }
}

}  // namespace
}  // namespace Corvex
