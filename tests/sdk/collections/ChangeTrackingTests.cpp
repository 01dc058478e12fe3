#include "sdk/common/collections/ChangeTracking.h"

#include <gtest/gtest.h>

namespace Vantor::CommonSdk {
namespace {

TEST(ChangeTrackingTests, ChangesAtAnyDepthNotifyTheRoot) {
    using Numbers = ChangeTrackingList<int>;
    using Section = ChangeTrackingDictionary<std::string, std::shared_ptr<Numbers>>;
    int changes = 0;
    const auto take = [&] { return std::exchange(changes, 0); };
    const auto numbers = std::make_shared<Numbers>(std::vector{1}), others = std::make_shared<Numbers>();
    const auto section = std::make_shared<Section>();
    {
        ChangeTrackingList<std::shared_ptr<Section>> root;
        root.changed.Add([&] { ++changes; });
        root.Add(section);
        section->Add("a", numbers);
        numbers->Add(2);
        EXPECT_EQ(take(), 3);
        section->Set("a", others);
        numbers->Add(3);   // replaced elements still notify the root
        others->Add(3);
        EXPECT_EQ(take(), 3);
        EXPECT_TRUE(section->Remove("a"));
        EXPECT_FALSE(section->Remove("a"));
        others->Add(4);
        EXPECT_EQ(take(), 1);
        EXPECT_FALSE(root.Remove(nullptr));
        root.Add(section);
        section->Clear();
        EXPECT_EQ(take(), 4);   // Clear() notifies the root twice, because it contains `section` twice
        root.RemoveAt(0);
        section->Clear();
        EXPECT_EQ(take(), 2);
    }
    section->Clear();   // must not crash, although the root no longer exists
    EXPECT_EQ(take(), 0);
    EXPECT_THROW(numbers->RemoveAt(9), std::out_of_range);
    EXPECT_THROW((Section({{"a", numbers}}).Add("a", others)), std::invalid_argument);
}

}  // namespace
}  // namespace Vantor::CommonSdk
