#include "game/popups/audio/AudioController.h"

#include <gtest/gtest.h>

#include "engine/core/Log.h"

namespace Corvex {
namespace {

TEST(AudioController, IsMadeWholeWhenSomebodyAsks) {
    std::string warnings;
    const int listener = Engine::Log::AddListener([&](auto& message, auto&, Engine::LogType type) {
        if (type != Engine::LogType::Log) warnings += message + '\n';
    });
    EXPECT_TRUE(AudioController::IsNull());
    EXPECT_EQ(AudioController::GetInstance().GetName(), "AudioController");
    EXPECT_FALSE(AudioController::IsNull());
    EXPECT_EQ(warnings, "");
    Engine::Log::RemoveListener(listener);
}

}  // namespace
}  // namespace Corvex
