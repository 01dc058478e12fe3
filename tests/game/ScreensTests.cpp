#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <map>
#include <regex>

#include <gtest/gtest.h>

#include <fmt/ranges.h>

#include "draw/Samples.h"
#include "draw/Screens.h"
#include "engine/core/Clock.h"
#include "engine/core/Encoding.h"
#include "engine/core/Json.h"
#include "engine/core/Random.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Pick.h"
#include "engine/platform/Files.h"
#include "engine/platform/Platform.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/Play.h"
#include "game/backend/BackendTroubles.h"
#include "game/config/documents/Encryption.h"
#include "game/foundation/extensions/AESUtility.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/logins/LoginTroubles.h"
#include "game/month/Sight.h"

namespace Corvex {
namespace {

constexpr int parts = 8;   // the screens are divided among this many tests, which run in parallel

constexpr const char* file = "tests/game/screens.txt";
constexpr const char* advice = "If that is right, run ACCEPT=1 ./test -R ScreensTest, and commit the file.";

// How to get to a screen.
struct Way {
    std::string name;   // what tools/draw calls the screen
    int level = 1;
    std::vector<std::string> taps;
    std::vector<std::string> samples;   // first brings the player into the situations of these samples
};

const std::vector<std::string> gifts = {"PopupDailySpin", "PopupChallenge", "PopupBattlePassPageV2.middle",
                                        "PopupPiggyBankOverviewFull", "PopupTileSets"};

const std::map<std::string, Way> waysBesidePopups = {
    {"Title", {"LoadingScene"}},
    {"Map at the start", {"MenuScene"}},
    {"Map at a gate", {"MenuScene", 20}},
    {"Map with gifts", {"MenuScene", 44, {}, gifts}},
    {"Map of a later city", {"MenuScene", 131}},
    {"Map after the last city", {"MenuScene", 2000}},
    {"Map with settings", {"MenuScene", 44, {"Top/Settings"}}},
    {"World map", {"MenuScene", 131, {"Controls/Left/World"}}},
    {"Shop", {"MenuScene", 44, {"Bar/Elements/Store"}}},
    {"Shop with everything", {"MenuScene", 44, {"Bar/Elements/Store", "ShopExpandButton"}}},
    {"Events", {"MenuScene", 44, {"Bar/Elements/Events"}}},
    {"Events with gifts", {"MenuScene", 44, {"Bar/Elements/Events"}, gifts}},
    {"Clubs", {"MenuScene", 44, {"Bar/Elements/Club"}}},
    {"Clubs to join", {"MenuScene", 44, {"Bar/Elements/Club", "Invitation/Go"}}},
    {"Clubs after joining", {"MenuScene", 44, {"Bar/Elements/Club", "Invitation/Go", "JoinClub/Join"}}},
    {"Ranking", {"MenuScene", 44, {"Bar/Elements/Ranking"}}},
    {"Ranking of clubs", {"MenuScene", 44, {"Bar/Elements/Ranking", "Tabs/Clubs"}}},
    {"Ranking of friends", {"MenuScene", 44, {"Bar/Elements/Ranking", "Tabs/Friends"}}},
    {"Level", {"lisbon/05"}},
    {"Level with a storm", {"lisbon/05.storm"}},
    {"Level, paused", {"lisbon/05", 1, {"Pause"}}},
};

// The captains in a race, and the order of the tile sets, are different in each run.
constexpr std::string_view randomPlaces[] = {"/Helm/", "/TileSets/Steps/"};

using Lines = std::vector<std::string>;

// Leaves out markup, and all words with digits, because prices, amounts and times come from the configuration.
std::string Simplify(std::string text) {
    static const std::regex tags("<[^>]*>"), spaces("\\s+"), numbers("\\S*\\d\\w*( \\S*\\d\\w*)*");
    text = std::regex_replace(text, tags, "");
    text = std::regex_replace(text, spaces, " ");
    return std::regex_replace(text, numbers, "#");
}

std::string Describe(const Seen& seen) {
    const std::string path = seen.graphic.GetObject().GetPath();
    if (std::ranges::any_of(randomPlaces, [&](auto place) { return path.find(place) != path.npos; })) return "?";
    return dynamic_cast<const Engine::Text*>(&seen.graphic) ? '"' + Simplify(seen.shows) + '"' : seen.shows;
}

// Returns a line for each button, "[Name] …", with the texts and pictures on it. Disabled buttons are in round brackets. Everything
// else is in lines that begin with the name of the object around it.
Lines DescribeScreen() {
    std::map<const Engine::Graphic*, int> looks;
    constexpr int frames = 180;
    for (int i = 0; i < frames; ++i) {
        Play::For(Play::frame);
        for (const Seen& seen : FindSeen()) ++looks[&seen.graphic];
    }
    Lines lines;
    const Engine::SceneObject* last = nullptr;
    for (const Seen& seen : FindSeen()) {
        if (looks[&seen.graphic] < frames) continue;   // effects that come and go would be there by chance
        // How far a storm raises the combo depends on the length of the frames.
        if (seen.graphic.GetObject().GetPath().find("/Top/Combo/") != std::string::npos) continue;
        Engine::SceneObject& object = seen.graphic.GetObject();
        const Engine::SceneObject* button = Engine::FindHandler<Engine::IPointerClickHandler>(&object);
        const Engine::SceneObject* place = button ? button : object.GetParent() ? object.GetParent() : &object;
        if (place != last) {
            const std::string name = place->GetName().substr(0, place->GetName().find(':'));   // tiles add their position
            const auto control = place->GetComponent<Engine::Selectable>();
            const bool isDisabled = control && !control->IsInteractable();
            lines.push_back(isDisabled ? '(' + name + ')' : button ? '[' + name + ']' : name);
        }
        last = place;
        lines.back() += ' ' + Describe(seen);
    }
    Lines counted;   // each line once, with its number
    for (const std::string& line : lines) {
        const auto count = std::ranges::count(lines, line);
        const std::string text = count > 1 ? fmt::format("{} ×{}", line, count) : line;
        if (std::ranges::count(counted, text) == 0) counted.push_back(text);
    }
    return counted;
}

// Starts the random numbers again in each frame. So they don't depend on the number of frames before.
struct SameLuck : Engine::Component {
    void OnUpdate() override {
        Engine::Random::Seed(1);
        Extension::GenericEnumerableExtensions::GetRand() = Zuzivaz::Helper::Random(1);
    }
};

// Opens a screen as a new player, always on the same day, and waits until it is at rest.
Lines Open(const Way& way) {
    BackendTroubles::Get() = {};
    LoginTroubles::Get() = {};
    Engine::Clock::Resume();
    Engine::Clock::Stop();
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    const bool isMenu = way.name == "MenuScene";   // its pages have long lists, so the screen is so high that nothing is cut off
    Engine::Screen::SetSize({Engine::Canvas::referenceSize.x, isMenu ? 4000 : Engine::Canvas::referenceSize.y});
    const TemporaryPlayer player;
    Engine::SceneObject::Create("Luck").AddComponent<SameLuck>().GetObject().KeepAcrossScenes();
    AcceptTerms();
    if (way.level > 1) Reach(way.level);
    Play::For(1);   // until the backend has answered
    for (const std::string& sample : way.samples) GetSample(sample);
    EXPECT_TRUE(Show(way.name)) << way.name;
    Play::For(12);
    for (const std::string& tap : way.taps) {
        Play::Tap(tap);
        Play::For(2);
    }
    return DescribeScreen();
}

std::map<std::string, Lines> Read() {
    std::map<std::string, Lines> screens;
    std::ifstream in(file);
    std::string name;
    for (std::string line; std::getline(in, line);) {
        if (line.starts_with("    ")) screens[name].push_back(line.substr(4));
        else name = line;
    }
    return screens;
}

void Accept(const std::map<std::string, Lines>& screens) {
    const int lock = open(file, O_RDWR | O_CREAT, 0644);
    flock(lock, LOCK_EX);   // the other parts write to the same file
    auto all = Read();
    for (const auto& [name, lines] : screens) all[name] = lines;
    std::ofstream out(file);
    for (const auto& [name, lines] : all) {
        if (!lines.empty()) out << fmt::format("{}\n    {}\n", name, fmt::join(lines, "\n    "));
    }
    out.close();
    close(lock);
}

std::string FindMissing(Lines from, Lines in) {
    std::ranges::sort(from);
    std::ranges::sort(in);
    Lines missing;
    std::ranges::set_difference(from, in, std::back_inserter(missing));
    return missing.empty() ? "nothing" : fmt::format("{}", fmt::join(missing, "\n    "));
}

// Prices and amounts in the configuration can change at any time. Some pictures depend on them: more gold is a larger pile. So this
// test gives all goods the same amount.
struct ScreensTest : testing::TestWithParam<int> {
    ScreensTest() {
        setenv("LANTERN_HARBOR_ASSETS", assets.c_str(), 1);   // has priority over the game's own assets
        Engine::Json game = *Encryption::GetCheckedJsonData("gameConfiguration");
        for (Engine::Json& bundle : game["bundles"]) {
            if (!bundle.contains("goods")) continue;
            for (Engine::Json& amount : bundle["goods"]) amount = 2;
        }
        const std::string text = Engine::ToBase64(AESUtility::Encrypt(game.dump()));
        std::filesystem::create_directories(assets / "Data");
        Engine::Files::Write(assets / "Data/gameConfiguration.json", Engine::Json{{"Content", text}}.dump());
    }
    ~ScreensTest() override { std::filesystem::remove_all(assets); }

    const std::filesystem::path assets = testing::TempDir() + "screens-" + std::to_string(getpid());
};

TEST_P(ScreensTest, ScreensShowTheSameAsBefore) {
    const char* only = getenv("ONLY");   // only tests screens whose names contain this text
    auto before = Read();
    auto ways = waysBesidePopups;
    for (const std::string& popup : GetPopupNames()) ways[popup] = {popup};
    std::map<std::string, Lines> now;
    int number = 0;
    for (const auto& [name, way] : ways) {
        const bool isOurs = number++ % parts == GetParam();
        if (only ? name.find(only) != name.npos : isOurs) now[name] = Open(way);
    }
    for (const auto& [name, lines] : before) {
        if (GetParam() == 0 && !ways.contains(name)) now[name] = {};   // this screen no longer exists
    }
    if (getenv("ACCEPT")) return Accept(now);
    for (const auto& [name, lines] : now) {
        const std::string added = FindMissing(lines, before[name]), gone = FindMissing(before[name], lines);
        if (added != gone) ADD_FAILURE() << fmt::format("{} shows\n    {}\ninstead of\n    {}\n{}", name, added, gone, advice);
    }
}
INSTANTIATE_TEST_SUITE_P(Parts, ScreensTest, testing::Range(0, parts));

}  // namespace
}  // namespace Corvex
