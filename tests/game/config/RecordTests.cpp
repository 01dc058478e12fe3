#include "game/config/ConfigTest.h"

#include "game/config/liveops/CorvexEvent.h"
#include "game/config/records/TileSetEventRecords.h"

namespace Corvex {

TEST(Ranges, RangesMatchValuesBetweenTheirBounds) {
    const struct {
        const char *min, *max, *version;
        bool holds;
    } versions[] = {
        {"", "", "0.0", false},     {"", "", "15.0.0", true},      {"1.2", "1.2", "1.2", true},
        {"1.2", "1.2", "1.2.0", false}, {"1.10.0", "", "1.9.0", false}, {"x", "", "1.0.0", false},
        {"", "1.2.3", "1.2.3.4", false},
    };
    for (auto& [min, max, version, holds] : versions) {
        EXPECT_EQ((VersionsRange{min, max}.IsInRange(*Version::Parse(version))), holds)
            << min << '-' << max << ' ' << version;
    }
    for (const char* text : {"", "1", "1.", "1.2.", "1.2.3.4.5", "1.-2", "1.2a"})
        EXPECT_FALSE(Version::Parse(text)) << text;

    EXPECT_TRUE(Range().IsInRange(-5));
    EXPECT_FALSE(LeaguesRange().IsInRange(LeagueType::None));
    EXPECT_TRUE((IdRange{{"Abc"}, false}.Matches(false, "aBC")));
    EXPECT_FALSE((IdRange{{"Abc"}, false}.Matches(true, "aBC")));
    EXPECT_TRUE((IdRange{{"a"}, true}.Matches(true, std::string())));
}

TEST(Duration, DurationsAreReadAndWrittenAsText) {
    const std::pair<const char*, std::chrono::microseconds> cases[] = {
        {"", {}},
        {"00:30:00", std::chrono::minutes(30)},
        {"1.02:00:00", std::chrono::hours(26)},
        {"-00:00:01.5000000", std::chrono::milliseconds(-1500)},
        {"7", std::chrono::days(7)},
        {"00:05", std::chrono::minutes(5)},
        {"soon", {}},
    };
    for (auto& [text, span] : cases) {
        EXPECT_EQ(Duration{text}.GetTimeSpan(), span) << text;
        EXPECT_EQ(Duration{text}.IsReadable(), text != std::string("soon")) << text;
    }

    Duration sum{"23:30:00"};
    sum.AddDuration({"00:45:00.2500000"});
    EXPECT_EQ(sum.time, "1.00:15:00.2500000");
}

TEST(TileSetEvent, ButterflyChanceDependsOnTheNumberOfCollectedOnes) {
    const TilesetEventWrapper event{1, {{0.2, 0.5, 0.8}, {0, 0.5, 0.9}}, 10};
    for (auto [collected, chance] : {std::pair(0, 0.2f), {5, 0.5f}, {9, 0.5f}, {10, 0.8f}}) {
        EXPECT_EQ(event.GetWinChance(collected), chance) << collected;
    }
    EXPECT_EQ(TilesetEventWrapper().GetWinChance(0), 0);
}

TEST(CorvexEvent, EventsAreReadAsTheRecordOfTheirType) {
    const auto read = [](const char* text) { return CorvexEvent::Read(Engine::Json::parse(text)); };
    EXPECT_EQ(read(R"({"type": 999})"), nullptr);
    EXPECT_EQ(read(R"({"id": "x"})"), nullptr);

    const auto booster = read(R"({"type": 17, "boosterType": "Bomb"})");
    EXPECT_EQ(dynamic_cast<SuperBooster&>(*booster).boosterType, "Bomb");
    EXPECT_EQ(booster->GetConfigurableType(), "SuperBoosterEvent");

    const auto streak =
        read(R"({"type": "StreakEvent", "nodesCount": 10, "checkpoints": [{"nodeId": 5}, {"nodeId": 12}]})");
    std::vector<int> nodes;
    for (const auto& point : dynamic_cast<StreakEvent&>(*streak).GetValidCheckPoints()) nodes.push_back(point.nodeId);
    EXPECT_EQ(nodes, (std::vector{0, 5, 10}));

    const auto pass = read(R"({"type": "BattlePass", "pointsRequired": [0, 100, 250]})");
    EXPECT_EQ(dynamic_cast<BattlePass&>(*pass).GetPointsToNextLevels(), (std::vector{100, 150, 0}));
}

using ScheduleTest = ConfigTest;

TEST_F(ScheduleTest, ItemsRunByDatesDurationsAndCron) {
    const auto getHours = [](const char* text, std::optional<int> started = {}) {
        const auto popup = Engine::FromJson<AutoPopup>(Engine::Json::parse(text));
        const auto toHours = [](std::int64_t time) {
            return time == CorvexConfigurable::never || time == 0
                       ? time
                       : (time -
                          std::chrono::milliseconds(std::chrono::floor<std::chrono::days>(now).time_since_epoch())
                              .count()) /
                             3600000;
        };
        std::optional<std::int64_t> start;
        if (started)
            start = std::chrono::milliseconds((now + std::chrono::hours(*started)).time_since_epoch() /
                                              std::chrono::milliseconds(1))
                        .count();
        const auto [from, to] = popup.GetTimestamps(start);
        return std::pair(toHours(from), toHours(to));
    };
    using Hours = std::pair<std::int64_t, std::int64_t>;
    constexpr auto never = CorvexConfigurable::never;
    EXPECT_EQ(getHours("{}"), Hours(0, never));
    // It is noon, so the window from 11 to 13 is open. The window from 9 to 10 opens again tomorrow.
    EXPECT_EQ(getHours(R"({"start": {"startCron": "0 11 * * *"}, "end": {"endCron": "0 13 * * *"}})"), Hours(11, 13));
    EXPECT_EQ(getHours(R"({"start": {"startCron": "0 9 * * *"}, "end": {"endCron": "0 10 * * *"}})"), Hours(33, 34));
    EXPECT_EQ(getHours(R"({"start": {"startCron": "0 9 * * *"}, "end": {"endCron": "0 10,13 * * *"}})"), Hours(33, 34))
        << "the item must not start again after its first end";
    EXPECT_EQ(getHours(R"({"start": {"startCron": "0 9 * * *"}})"), Hours(33, never));
    // A duration begins when the item is started. Until then, the item has no end.
    EXPECT_EQ(getHours(R"({"end": {"durationInMs": 7200000}})"), Hours(0, never));
    EXPECT_EQ(getHours(R"({"end": {"durationInMs": 7200000}})", -1), Hours(11, 13));
    EXPECT_EQ(
        getHours(R"({"end": {"durationInMs": 7200000, "endTimestamp": 1709553600000}, "clampByEndDate": true})", -1),
        Hours(11, 12));

    EXPECT_EQ(TakeLog(), "");
    const auto broken = Engine::FromJson<AutoPopup>(Engine::Json::parse(R"({"end": {"endCron": "often"}})"));
    EXPECT_FALSE(broken.IsInsideDateRange());
    EXPECT_FALSE(broken.IsInsideDateRange());
    const std::string log = TakeLog();
    EXPECT_NE(log.find("'often'"), std::string::npos);
    EXPECT_EQ(log.find("'often'"), log.rfind("'often'"));   // the mistake is logged only once
}

TEST_F(ScheduleTest, LocalTimesFollowTheDevicesTimeZone) {
    Engine::Clock::SetLocalZone("Europe/Berlin");
    auto popup = Engine::FromJson<AutoPopup>(Engine::Json::parse(
        R"({"id": "spring", "useLocalTime": true, "start": {"startTimestamp": 1709287200000}})"));   // 1 March, 10:00
    EXPECT_EQ(popup.GetStartTimestamp(), 1709287200000 - 3600000);
    popup.useLocalTime = false;
    EXPECT_EQ(popup.GetSubId(), "spring_2024030110");
}

}  // namespace Corvex
