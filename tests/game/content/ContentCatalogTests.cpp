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

}  // namespace
}  // namespace Corvex
