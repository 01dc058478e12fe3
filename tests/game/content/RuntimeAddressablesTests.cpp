#include "game/content/RuntimeAddressables.h"

#include <gtest/gtest.h>

#include "engine/scene/SceneObject.h"

namespace Corvex {
namespace {

bool HasBackground(const std::string& cityName) {
    bool isShown = false;
    RuntimeCityAddressable(cityName).GetBackgroundAsync([&](Engine::SceneObject&) { isShown = true; }, [] {});
    return isShown;
}

TEST(RuntimeCityAddressable, AShorterCityLiesInTheSameHarbour) {
    EXPECT_TRUE(HasBackground("Hoi An"));
    EXPECT_TRUE(HasBackground("Lisbon_Short"));
    EXPECT_FALSE(HasBackground("Atlantis"));
}

}  // namespace
}  // namespace Corvex
