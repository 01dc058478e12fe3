#include <gtest/gtest.h>
#include <sndfile.h>
#include <pugixml.hpp>

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "engine/platform/Resources.h"
#include "game/audio/AudioController.h"
#include "game/play/LevelTest.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {
namespace {

struct Clip {
    std::vector<float> samples;   // left and right channel in turn
    float GetLength() const { return static_cast<float>(samples.size()) / 2 / 48000; }
};

Clip Read(const std::string& name) {
    SF_INFO info{};
    const auto path = Engine::Resources::Find("sounds/" + name + (name.starts_with("music/") ? ".ogg" : ".flac"));
    SNDFILE* file = path ? sf_open(path->c_str(), SFM_READ, &info) : nullptr;
    if (!file || info.channels != 2 || info.samplerate != 48000) throw std::runtime_error("no clip " + name);
    Clip clip{std::vector<float>(static_cast<std::size_t>(info.frames) * 2)};
    sf_readf_float(file, clip.samples.data(), info.frames);
    sf_close(file);
    return clip;
}

std::map<SoundEffectType, std::vector<std::string>> ReadEffects() {
    pugi::xml_document document;
    document.load_string(Engine::Resources::ReadText("templates/AudioController.xml").value().c_str());
    std::map<SoundEffectType, std::vector<std::string>> effects;
    for (const auto& each : document.select_nodes("//soundsList/sound")) {
        auto& clips = effects[Engine::FromName<SoundEffectType>(each.node().attribute("type").value()).value()];
        std::istringstream names(each.node().attribute("sounds").value());
        for (std::string name; names >> name;) clips.push_back(name.substr(0, name.find(',')));
    }
    return effects;
}

// Returns the perceived loudness of the loudest tenth of a second (ITU-R BS.1770).
double MeasureLoudness(const Clip& clip) {
    constexpr std::size_t window = 4800;
    std::vector<double> power(clip.samples.size() / 2 + window);
    for (int side = 0; side < 2; ++side) {
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0, z1 = 0, z2 = 0;
        for (std::size_t i = 0; i < clip.samples.size() / 2; ++i) {
            const double x = clip.samples[2 * i + side];
            const double y = 1.53512485958697 * x - 2.6916961894064 * x1 + 1.19839281085285 * x2 +
                             1.69065929318241 * y1 - 0.73248077421585 * y2;
            const double z = y - 2 * y1 + y2 + 1.99004745483398 * z1 - 0.99007225036621 * z2;
            x2 = x1, x1 = x, y2 = y1, y1 = y, z2 = z1, z1 = z;
            power[i] += z * z;
        }
    }
    double sum = 0, highest = 0;
    for (std::size_t i = 0; i < power.size(); ++i) {
        sum += power[i] - (i >= window ? power[i - window] : 0);
        highest = std::max(highest, sum);
    }
    return -0.691 + 10 * std::log10(highest / window);
}

// Both tiles of a pair play these sounds at the same time.
bool IsHeardTwice(SoundEffectType type) {
    return type == SoundEffectType::TileMatchHit || type == SoundEffectType::UndoTilesFlyToBoosterEffect ||
           type == SoundEffectType::UndoTilesLandOnBoosterEffect;
}
bool IsFanfare(SoundEffectType type) {   // louder than the music, for special moments
    using enum SoundEffectType;
    static const std::set fanfares = {LevelWon, CityUnlocked, SpinWheel1Jackpot, SpinWheel2Jackpot, Streakevent_Final,
                                      Streakevent_GarLand, MiniTournament_Intro, MiniTournament_Winning, EOC_NewLeader};
    return fanfares.contains(type);
}

class SoundsOfALevel : public Zuzivaz::LevelTest {
protected:
    double WaitFor(SoundEffectType type) {
        StepUntil([type] { return AudioController::GetInstance().GetCurrentSoundEffect() == type; });
        return Engine::Clock::GetTime();
    }
};

TEST(Sounds, EverySoundEffectHasClipsWithMatchingLoudness) {
    const auto effects = ReadEffects();
    for (const auto& [type, name] : Engine::GetEnumNames<SoundEffectType>()) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(effects.contains(type));
        EXPECT_EQ(effects.at(type).empty(), name.starts_with("NotUsed"));
        for (const std::string& each : effects.at(type)) {
            SCOPED_TRACE(each);
            const Clip clip = Read(each);
            const auto [low, high] = std::ranges::minmax(clip.samples);
            EXPECT_LT(std::max(-low, high), 0.95f) << "the samples are clipped";
            EXPECT_NEAR(std::reduce(clip.samples.begin(), clip.samples.end()) / clip.samples.size(), 0, 0.001);
            // This sound loops in the background, so it has no fixed length.
            if (type == SoundEffectType::MiniTournament_EventScreen) continue;
            EXPECT_LT(clip.GetLength(), 6);
            const double loudness = MeasureLoudness(clip) + (IsHeardTwice(type) ? 6 : 0);
            EXPECT_LT(loudness, IsFanfare(type) ? -10 : -14.5);
            EXPECT_GT(loudness, -25.5);
            EXPECT_LT(std::abs(clip.samples.front()), 0.02f);
            EXPECT_LT(std::abs(clip.samples.back()), 0.001f);
        }
    }
    for (const auto& [type, count] : {std::pair{SoundEffectType::ScorebarIncrease, 10u},
                                      {SoundEffectType::ComboCounterFallback, 10u},
                                      {SoundEffectType::GetStar, 3u},
                                      {SoundEffectType::StarHitBlue, 3u},
                                      {SoundEffectType::UIButton, 2u}}) {
        EXPECT_EQ(effects.at(type).size(), count) << Engine::ToName(type);
    }
    EXPECT_GT(Read(effects.at(SoundEffectType::TileFalling)[0]).GetLength(), 1.7f);
}

// The fanfare is started when the last pair is tapped, but the tiles need a moment to meet. So its clip must begin with
// silence of the right length.
TEST_F(SoundsOfALevel, WinFanfareStartsWhenTheLastTilesMeet) {
    Start(DrawRow("aa"));
    PlayMove();
    const double called = WaitFor(SoundEffectType::LevelWon);
    const Clip clip = Read("board/won");
    const auto first = std::ranges::find_if(clip.samples, [](float each) { return std::abs(each) > 0.01f; });
    const double silence = static_cast<double>(first - clip.samples.begin()) / 2 / 48000;
    EXPECT_NEAR(called + silence, WaitFor(SoundEffectType::UndoTilesFlyToBoosterEffect), 0.1);
}

// The jump from the last to the first sample must be much smaller than the largest jump within the loop.
TEST(Sounds, LoopedSoundsHaveNoSeam) {
    for (const char* name : {"music/menu", "music/game", "tournament/screen"}) {
        const Clip clip = Read(name);
        float largest = 0;
        for (std::size_t i = 2; i < clip.samples.size(); i += 2) {
            largest = std::max(largest, std::abs(clip.samples[i] - clip.samples[i - 2]));
        }
        EXPECT_LT(std::abs(clip.samples[0] - clip.samples[clip.samples.size() - 2]), largest / 4) << name;
    }
}

}  // namespace
}  // namespace Corvex
