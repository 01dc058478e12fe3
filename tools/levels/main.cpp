// Creates the game's levels, and measures how hard they are:
//
//     levels make [NAME …]         creates missing levels from world.txt and the drawings in `pictures`. Levels with these names
//                                  are created again.
//     levels measure [PROCESSES [NAME …]]   finds seeds for new and changed levels. It can be stopped and continued at any time.
//                                           Levels with these names are measured again, but keep their scores for stars.
//     levels chart                 shows the size and the win chance of all levels
//
// Run it in the root folder of the checkout. It uses all CPU cores, unless you limit the number of processes.
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <set>
#include <string_view>
#include <thread>

#include <fmt/format.h>

#include "Maker.h"
#include "Measure.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "game/board/content/AllLevelsData.h"
#include "game/board/content/LevelFile.h"

using namespace Levels;
using Corvex::Zuzivaz::AllLevelsData;
using Corvex::Zuzivaz::SeedInterval;

namespace {

namespace fs = std::filesystem;

const fs::path sources = "tools/levels";
const fs::path assets = "assets";

fs::path GetFile(const PlannedLevel& plan) { return assets / "levels" / (plan.name + ".json"); }

// Returns the result of `step`. If that throws, the name of the level is added to the error.
template <class Step>
auto NameInErrors(const PlannedLevel& plan, const Step& step) {
    try {
        return step();
    } catch (const std::exception& error) {
        throw std::runtime_error(plan.name + ": " + error.what());
    }
}

LevelData Read(const PlannedLevel& plan) {
    const auto text = Engine::Files::Read(GetFile(plan));
    if (!text) throw std::runtime_error(plan.name + " doesn't exist");
    return NameInErrors(plan, [&] { return Corvex::Zuzivaz::ReadLevel(*text); });
}

void Write(const PlannedLevel& plan, const LevelData& level) {
    Engine::Files::Write(GetFile(plan), Corvex::Zuzivaz::WriteLevel(level));
}

// Writes the list of the city's levels.
void WriteWorld(const PlannedCity& city) {
    std::vector<std::string> names;
    for (const PlannedLevel& plan : city.levels) names.push_back(plan.name);
    const Engine::Json world = {{"worldName", city.name}, {"levels", names}};
    Engine::Files::Write(assets / "worlds" / (city.fileName + ".json"), world.dump(2) + '\n');
}

// Writes the list from which events choose levels. Cities that replace others are left out, because not all players have
// them.
void WriteCatalogue(const std::vector<PlannedCity>& cities) {
    std::string lines;
    for (int world = 0; const PlannedCity& city : cities) {
        if (city.isReplacement) continue;
        for (int index = 0; const PlannedLevel& plan : city.levels) {
            const auto entry = AllLevelsData::InternalLevelData::Describe(Read(plan), {world, index++});
            lines += (lines.empty() ? "" : ",\n") + Engine::ToJson(entry, Engine::JsonFields::WithoutDefaults).dump();
        }
        ++world;
    }
    Engine::Files::Write(assets / "worlds/all_levels.json", "{\"levels\": [\n" + lines + "\n]}\n");
}

// Throws if a name is misspelt, or if its level was drawn by hand and can't be created again.
void CheckPictures(const std::set<std::string_view>& names, const std::vector<PlannedCity>& cities) {
    std::set<std::string_view> namesWithPicture;
    for (const PlannedCity& city : cities) {
        for (const PlannedLevel& plan : city.levels) {
            if (!plan.picture.empty()) namesWithPicture.insert(plan.name);
        }
    }
    for (const std::string_view name : names) {
        if (!namesWithPicture.contains(name)) {
            throw std::runtime_error(fmt::format("{}: world.txt has no picture for this level", name));
        }
    }
}

// Creates missing levels, and those in `anew`. All other levels stay the same. Files are only written if all levels could
// be created.
void Make(const std::vector<PlannedCity>& cities, const std::set<std::string_view>& anew) {
    CheckPictures(anew, cities);
    const Gallery gallery(sources / "pictures");
    std::vector<std::pair<const PlannedLevel*, LevelData>> made;
    for (const PlannedCity& city : cities) {
        for (const PlannedLevel& plan : city.levels) {
            const bool isDrawnByHand = plan.picture.empty();
            const bool exists = fs::exists(GetFile(plan));
            if (isDrawnByHand || (exists && !anew.contains(plan.name))) continue;
            LevelData level = MakeLevel(plan, gallery);
            if (exists) KeepMeasurement(Read(plan), level);
            made.emplace_back(&plan, std::move(level));
        }
    }
    for (const auto& [plan, level] : made) {
        fs::create_directories(GetFile(*plan).parent_path());
        Write(*plan, level);
        fmt::print("{}: {}\n", plan->name, plan->picture);
    }
    for (const PlannedCity& city : cities) WriteWorld(city);
    WriteCatalogue(cities);
}

// Measures a level and saves its file. `progress` is printed, for example "3 of 20".
void MeasureOne(const PlannedLevel& plan, std::string_view progress) {
    LevelData level = Read(plan);
    NameInErrors(plan, [&] { Measure(level); });
    if (std::ranges::find(plan.kinds, Kind::Adjusted) != plan.kinds.end()) Adjust(level);   // for an experiment
    Write(plan, level);
    int seeds = 0, intervals = 0;
    for (const SeedInterval& interval : level.seedIntervals.intervals) {
        seeds += static_cast<int>(interval.seeds.size());
        intervals += !interval.seeds.empty();
    }
    fmt::print("{}: {}, {} seeds in {} intervals\n", progress, plan.name, seeds, intervals);
    std::fflush(stdout);
}

// Prints hard levels for which too few boards were found that nobody wins.
void ListTooEasyLevels(const std::vector<PlannedCity>& cities) {
    for (const PlannedCity& city : cities) {
        for (const PlannedLevel& plan : city.levels) {
            if (IsHardEnough(Read(plan))) continue;
            fmt::print("{} should be hard, but nearly all of its boards can be won. Try another picture or other kinds.\n",
                       plan.name);
        }
    }
}

// Measures new and changed levels, and those in `anew`. Each level has its own process, because the random generator is shared
// within a process.
void MeasureAll(const std::vector<PlannedCity>& cities, int processes, const std::set<std::string_view>& anew) {
    std::vector<const PlannedLevel*> plans;
    for (const PlannedCity& city : cities) {
        for (const PlannedLevel& plan : city.levels) {
            const bool isListed = std::ranges::find(plans, plan.name, &PlannedLevel::name) != plans.end();   // in two cities
            const LevelData level = Read(plan);
            const bool areSeedsFixed = level.seedIntervals.skipSampling;
            const bool isDue = !IsMeasured(level) || (anew.contains(plan.name) && !areSeedsFixed);
            if (!isListed && isDue) plans.push_back(&plan);
        }
    }
    int running = 0, failed = 0;
    const auto waitForOne = [&] {
        int status = 0;
        wait(&status);
        --running;
        failed += status != 0;
    };
    for (std::size_t i = 0; i < plans.size(); ++i) {
        if (running == processes) waitForOne();
        if (fork() == 0) {
            MeasureOne(*plans[i], fmt::format("{} of {}", i + 1, plans.size()));   // errors end the process in main()
            std::_Exit(0);
        }
        ++running;
    }
    while (running > 0) waitForOne();
    if (failed > 0) throw std::runtime_error(fmt::format("{} levels could not be measured", failed));
    WriteCatalogue(cities);
    ListTooEasyLevels(cities);
}

// Prints the size of each level, and a bar that shows how likely players should be to win it.
void ShowChart(const std::vector<PlannedCity>& cities) {
    for (const PlannedCity& city : cities) {
        for (const PlannedLevel& plan : city.levels) {
            const LevelData level = Read(plan);
            const int length = static_cast<int>(level.curveValue * 40);
            fmt::print("{:16} {:4} tiles  {:3.0f} % {:40} {}\n", plan.name, level.tileData.size(),
                       level.curveValue * 100, std::string(length, level.isHard ? '!' : '='), plan.picture);
        }
    }
}

}  // namespace

int main(int count, char** arguments) {
    const std::string_view command = count > 1 ? arguments[1] : "";
    try {
        const auto cities = ReadPlan(sources / "world.txt");
        if (command == "make") return Make(cities, {arguments + 2, arguments + count}), 0;
        const int cores = static_cast<int>(std::thread::hardware_concurrency());
        const int processes = count > 2 ? std::atoi(arguments[2]) : cores;
        const std::set<std::string_view> names(arguments + std::min(count, 3), arguments + count);
        if (command == "measure") return MeasureAll(cities, std::max(processes, 1), names), 0;
        if (command == "chart") return ShowChart(cities), 0;
    } catch (const std::exception& error) {
        return fmt::print(stderr, "{}\n", error.what()), 1;
    }
    fmt::print(stderr, "levels make [NAME …] | levels measure [PROCESSES [NAME …]] | levels chart\n");
    return 2;
}
