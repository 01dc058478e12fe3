#include "game/events/MicroEventsManager.h"

#include "game/config/LiveOpsTest.h"
#include "game/events/TriggerManager.h"
#include "game/events/microevents/ActiveMicroEvents.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/MicroEventsSetting.h"

namespace Corvex {

class MicroEventsManagerTest : public LiveOpsTest {
protected:
    void Use(const char* microEvents) { GetConfiguration().microEvents = Read<std::vector<MicroEvent>>(microEvents); }

    const MicroEvent& Get(int index) { return GetConfiguration().microEvents.at(index); }

    MicroEventsManager manager{2, *DataFramework::Get<TriggerManager>()};
};

TEST_F(MicroEventsManagerTest, LevelFilterSelectsTheLevelsOfADiscount) {
    using Filter = MicroEvent::LevelFilter;
    const struct {
        Filter filter;
        std::vector<int> fitting, others;
    } cases[] = {{Filter::None, {0, 1, 7}, {}}, {Filter::Even, {0, 4}, {3}}, {Filter::Odd, {5}, {0, 6}},
                 {Filter::_25th, {0, 75}, {5, 30}}, {Filter::Hard, {}, {0, 1, 100}}};
    for (const auto& [filter, fitting, others] : cases) {
        ActiveMicroEventData data;
        data.levelFilter = filter;
        for (const int level : fitting) {
            EXPECT_TRUE(ActiveMicroEvents::AppliesToLevel(data, level)) << Engine::ToName(filter) << level;
        }
        for (const int level : others) {
            EXPECT_FALSE(ActiveMicroEvents::AppliesToLevel(data, level)) << Engine::ToName(filter) << level;
        }
    }
}

TEST_F(MicroEventsManagerTest, StepsAreCountedEvenIfAChainIsCyclic) {
    Use(R"([{"id": "c", "numericId": 3, "isChained": true}, {"id": "a", "numericId": 1, "chainedME": "b"},
            {"id": "b", "numericId": 2, "isChained": true, "chainedME": "c"},
            {"id": "round", "numericId": 4, "chainedME": "round"}])");
    EXPECT_EQ(manager.GetStep(Get(2)).number, 2);
    EXPECT_EQ(manager.GetStep(Get(2)).stepCount, 3);
    EXPECT_EQ(manager.GetStep(Get(3)).number, 101);
    EXPECT_EQ(manager.GetStep(Get(3)).stepCount, 201);
}

}  // namespace Corvex
