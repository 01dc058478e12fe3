#pragma once

#include <string_view>

#include "game/config/LiveOpsTest.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"

namespace Corvex {

// Lets tests define the events of the game.
class CalendarTest : public LiveOpsTest {
protected:
    void Use(std::string_view events) {
        GetConfiguration().events = Engine::Json::parse(events).get<std::vector<Engine::Json>>();
        manager->ParseEvents();
    }
    static void Run(CommandLibrary::CommandEnumerator commands) {
        CommandLibrary::CommandDelegate command(std::move(commands));
        double time = 60;
        EXPECT_TRUE(command(time)) << "the command didn't finish at once";
    }

    Engine::Handle<EventManager> manager = DataFramework::Get<EventManager>();
};

}  // namespace Corvex
