#pragma once

#include <string_view>

#include "game/config/LiveOpsTest.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

// A player, and a calendar of the test's own.
class CalendarTest : public LiveOpsTest {
protected:
    void Use(std::string_view events) {
        GetConfiguration().events = Engine::Json::parse(events).get<std::vector<Engine::Json>>();
        manager->ParseEvents();
    }
    static void Run(CommandLibrary::CommandEnumerator commands) {
        CommandLibrary::CommandDelegate command(std::move(commands));
        double time = 60;
        EXPECT_TRUE(command(time)) << "it waits for something";
    }

    Engine::Handle<EventManager> manager = DataFramework::Get<EventManager>();
};

}  // namespace Corvex
