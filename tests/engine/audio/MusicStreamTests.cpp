#include "engine/audio/MusicStream.h"

#include <alc.h>
#include <alext.h>
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace Engine {
namespace {

constexpr int rate = 8000, frame = 160;
constexpr float peak = 0.5f;   // amplitude of the test tone, a sine wave of 40 Hz

std::string WriteTone(float seconds) {
    const auto path = std::filesystem::temp_directory_path() / ("tone-" + std::to_string(getpid()) + ".wav");
    SF_INFO info{.frames = 0,
                 .samplerate = rate,
                 .channels = 1,
                 .format = SF_FORMAT_WAV | SF_FORMAT_PCM_16,
                 .sections = 0,
                 .seekable = 0};
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    std::vector<float> samples(static_cast<std::size_t>(seconds * rate));
    for (std::size_t i = 0; i < samples.size(); ++i) samples[i] = peak * std::sin(2 * std::numbers::pi_v<float> * 40 * i / rate);
    sf_write_float(file, samples.data(), static_cast<sf_count_t>(samples.size()));
    sf_close(file);
    return path;
}

// Takes the place of the sound card, so that the test can examine what is played.
class Listener {
public:
    Listener() {
        const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
        device = open(nullptr);
        const ALCint form[] = {ALC_FORMAT_CHANNELS_SOFT, ALC_MONO_SOFT, ALC_FORMAT_TYPE_SOFT, ALC_FLOAT_SOFT,
                               ALC_FREQUENCY, rate, 0};
        context = alcCreateContext(device, form);
        alcMakeContextCurrent(context);
    }
    ~Listener() {
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
        alcCloseDevice(device);
    }

    // Returns the loudest sample, and the largest change of slope between neighbouring samples, which reveals clicks.
    std::pair<float, float> Hear(MusicStream& music, float seconds) {
        const auto render = reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
        std::vector<float> heard = last;
        for (int i = 0; i < std::lround(seconds * rate / frame); ++i) {
            if (i % 12 == 0) music.Fill();
            music.Update(static_cast<float>(frame) / rate);
            heard.resize(heard.size() + frame);
            render(device, &heard[heard.size() - frame], frame);
        }
        last = {heard.end() - 2, heard.end()};
        float loudest = 0, bend = 0;
        for (std::size_t i = 2; i < heard.size(); ++i) {
            loudest = std::max(loudest, std::abs(heard[i]));
            bend = std::max(bend, std::abs(heard[i] - 2 * heard[i - 1] + heard[i - 2]));
        }
        return {loudest, bend};
    }

private:
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    std::vector<float> last = {0, 0};
};

TEST(MusicStream, MusicLoopsWithoutGapsAndFadesWithoutClicks) {
    constexpr float length = 1.3f;   // in seconds; not a multiple of the buffer's length
    const std::string path = WriteTone(length);
    Listener listener;
    MusicStream music(path, length, 0.40625f);   // starts at 0.40625 s, at the peak of a wave
    const auto expect = [&](float seconds, float loudness, float position) {
        const auto [loudest, bend] = listener.Hear(music, seconds);
        EXPECT_NEAR(loudest, loudness, 0.05f);
        EXPECT_LT(bend, 0.01f);
        EXPECT_NEAR(music.GetPosition(), position, 0.02f);
    };
    expect(0.5f, peak, 0.9f);
    expect(5, peak, 0.7f);
    music.SetVolume(0);
    expect(0.2f, peak, 0.9f);
    EXPECT_FALSE(music.IsHeard());
    expect(0.2f, 0, 1.1f);
    std::filesystem::remove(path);
}

}  // namespace
}  // namespace Engine
