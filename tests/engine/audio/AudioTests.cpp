#include "engine/audio/Audio.h"

#include <gtest/gtest.h>
#include <sndfile.h>

#include <thread>

#include "engine/platform/Resources.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

TEST(Audio, VoicesPlayInParallelWithDelaysAndEndOnTheirOwn) {
    World::Reset();
    const auto folder = std::filesystem::temp_directory_path() / ("audio-" + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "sounds");
    SF_INFO info{.frames = 0,
                 .samplerate = 8000,
                 .channels = 1,
                 .format = SF_FORMAT_WAV | SF_FORMAT_PCM_16,
                 .sections = 0,
                 .seekable = 0};
    SNDFILE* file = sf_open((folder / "sounds/tick.wav").c_str(), SFM_WRITE, &info);
    const std::vector<short> samples(400, 1000);
    sf_writef_short(file, samples.data(), 400);
    sf_close(file);
    Resources::SetFolders({folder});

    const auto clip = Audio::FindClip("tick");
    EXPECT_FLOAT_EQ(Audio::GetLength(clip), 0.05f);
    const auto once = Audio::Play(clip), looping = Audio::Play(clip, {.loops = true}),
               late = Audio::Play(clip, {.delay = 10});
    EXPECT_TRUE(Audio::IsPlaying(once));
    for (int i = 0; i < 1000 && Audio::IsPlaying(once); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        World::Get().Step(0.02);
    }
    EXPECT_FALSE(Audio::IsPlaying(once));
    EXPECT_TRUE(Audio::IsPlaying(looping));
    EXPECT_TRUE(Audio::IsPlaying(late));
    Audio::Stop(looping);
    EXPECT_FALSE(Audio::IsPlaying(looping));
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace Engine
