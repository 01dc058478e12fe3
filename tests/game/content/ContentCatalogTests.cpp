#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "engine/platform/Resources.h"
#include "game/content/ContentCatalog.h"
#include "game/content/OfferAddressables.h"

namespace Corvex {
namespace {

using Engine::Resources;

TEST(ContentCatalogTests, SkinsCanHaveTheirOwnOfferCards) {
    const auto own = Engine::Files::GetTemporaryFolder() / "assets";
    std::filesystem::create_directories(own / "templates/offers");
    for (const char* file : {"starterLook.xml", "rescueLook.xml"}) {
        Engine::Files::Write(own / "templates/offers" / file, "<object/>");
    }
    Resources::SetFolders({own, Resources::Find("templates/DataFramework.xml")->parent_path().parent_path()});
    const auto catalog = ContentCatalog::ListOwnFiles();
    const auto getLook = [&](const std::string& address) {
        const auto entry = catalog.entries.find(address);
        return entry != catalog.entries.end() ? entry->second.asset : "none";
    };
    using Part = ImmediateOfferAddressable::Part;
    EXPECT_EQ(getLook(StandardOfferAddressable("starter").GetOfferCustomSkinCompositionTemplateAddress()), "starterLook");
    EXPECT_EQ(getLook(StandardOfferAddressable("sails").GetOfferCustomSkinCompositionTemplateAddress()), "none");
    EXPECT_EQ(getLook(ImmediateOfferAddressable("rescue").GetPartAddress(Part::CustomSkinComposition)), "rescueLook");
}

TEST(ContentCatalogTests, TextsChangedAfterTheLastCommitAreNewerThanItsPackages) {
    const auto own = Engine::Files::GetTemporaryFolder() / "assets";
    for (const char* folder : {"Data", "texts/en"}) std::filesystem::create_directories(own / folder);
    Engine::Files::Write(own / "Data/build.json", R"({"committed": 1000})");
    Engine::Files::Write(own / "texts/en/harbour.json", "{}");
    Resources::SetFolders({own});
    const auto getDateIfChangedAt = [&](int seconds) {
        const std::chrono::sys_seconds time{std::chrono::seconds(seconds)};
        std::filesystem::last_write_time(own / "texts/en/harbour.json", std::chrono::file_clock::from_sys(time));
        return ContentCatalog::ListOwnFiles().made;
    };
    EXPECT_EQ(getDateIfChangedAt(900), 1000);
    EXPECT_EQ(getDateIfChangedAt(1100), 1100);
}

}  // namespace
}  // namespace Corvex
