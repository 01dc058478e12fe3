#include <array>
#include <set>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/input/TouchFilter.h"
#include "engine/scene/RenderLayers.h"
#include "engine/scene/World.h"
#include "engine/ui/ScrollView.h"
#include "game/board/content/LevelFile.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/lessons/overlay/FTUEOverlay.h"
#include "game/play/LevelTest.h"
#include "game/play/hud/PowerUpKinds.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/popups/banners/PopupStageBannerFirstWins.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/PopupRewardsFly.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tutorials/EntryTutorials.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/MapTutorials.h"
#include "game/tutorials/PowerUpTutorials.h"
#include "game/tutorials/TileSetTutorials.h"

namespace Corvex {

using Engine::Handle;
using Engine::SceneObject;
using Popup::PopupManager;
using namespace Zuzivaz;

namespace {

// A row of buttons that lessons can point at.
using Buttons = std::array<Handle<Engine::Button>, 4>;

struct Lesson {
    const char* name;
    bool (*start)(const Buttons& buttons);   // null if the lesson's level starts the lesson
    WorldLevelIndex level = {-1, -1};        // not set for lessons outside of levels
};

template <class FTUE>
bool Teach(const std::function<void(FTUE&)>& hand) {
    return FTUEManager::GetInstance()->TryStartFTUE<FTUE>(Attention::TakeFromOthers(), hand);
}

// Starts lessons, and then does what they ask for, as a player would.
class LessonsTest : public LevelTest {
protected:
    LessonsTest() {
        tutorials.areTutorialsEnabled = true;
        SceneObject& screen = SceneObject::Create("Screen");
        screen.AddComponent<Engine::Canvas>().sortingOrder = 25000;   // drawn above a level
        SceneObject& list = SceneObject::Create("List");
        list.AddComponent<Engine::ScrollView>();
        list.AddComponent<Engine::Mask>();
        list.GetTransform().SetParent(&screen.GetTransform(), false);
        list.GetTransform().SetAnchoredPosition({0, -420});
        list.GetTransform().SetSize({750, 200});
        for (int i = 0; i < std::ssize(buttons); ++i) {
            SceneObject& button = SceneObject::Instantiate("GreenButton", &list.GetTransform());
            button.GetTransform().SetAnchoredPosition({-240 + 160 * i, 0});
            button.GetTransform().SetWidth(130);
            button.AddComponent<Engine::Toggle>();
            buttons[i] = button.GetComponent<Engine::Button>();
            buttons[i]->clicked.Add([this] { ++clicks; });
        }
        list.SetLayer(buttons[0]->GetObject().GetLayer());
        Step();
    }

    struct State {
        double timeScale = Engine::Clock::GetScale();
        bool areTouchesFiltered = static_cast<bool>(Engine::TouchFilter::mayAnswer);
        bool isConfigurationKept = GameConfigBehaviour::blockConfigReload;
        bool isSpeaking = FTUEOverlay::GetInstance().GetPopup().IsShown();
        bool isPointing = FTUEOverlay::GetInstance().GetArrow().GetObject().IsActiveSelf();
        bool isPauseForbidden = false, isPowerUpFree = false;
        int lifted = CountLifted();

        bool operator==(const State&) const = default;
    };
    State GetState() const {
        State state;
        state.isPauseForbidden = controller->blockPauseLevel;
        state.isPowerUpFree = controller->GetPowerUpManager()->IsInLevelFTUERunning();
        return state;
    }
    static int CountLifted() {
        int count = 0;
        for (const auto& scene : Engine::World::Get().GetScenes()) {
            for (const auto& root : scene->GetRoots()) {
                root->ForEachInTree([&](SceneObject& each) { count += each.GetLayer() == Engine::GetRenderLayer("FTUELifted"); });
            }
        }
        return count;
    }

    // What the player sees of the lesson. If this changes, the lesson has gone on to its next step.
    static std::string GetView() {
        const SceneObject& overlay = FTUEOverlay::GetInstance().GetObject();
        const auto isActive = [&](const char* path) { return overlay.Find(path)->IsActive() ? "+" : "-"; };
        const auto text = overlay.Find("Screen/Popup/Bubble/Text")->GetComponent<Engine::Text>()->GetText();
        return fmt::format("{}{}{} {}", isActive("Screen/Popup"), isActive("Screen/Arrow"), isActive("Screen/AnyTouch"), text);
    }

    void Begin(const Lesson& lesson) {
        // Makes the moves of each lesson reproducible. With other moves, the player could lose a level, and the offer to
        // continue it would start another lesson.
        Engine::Random::Seed(1);
        Extension::GenericEnumerableExtensions::GetRand() = Helper::Random(1);

        constexpr const char* cities[] = {"lisbon", "venice", "istanbul", "nagasaki"};
        UserProgress& progress = GetPlayer().GetProgress();
        tutorials.EndFTUE();   // in case the previous lesson failed
        progress.SetPlayedFTUEs({});
        if (lesson.start) ASSERT_TRUE(lesson.start(buttons));
        const auto [world, index] = lesson.level;
        if (index < 0) return;
        progress.SetMaxWorld(world);
        progress.SetMaxLevel(index);
        Start(LoadLevel(fmt::format("{}/{:02}", cities[world], index + 1)), {}, lesson.level);
        for (int i = 0; !tutorials.IsRunning() && i < 50; ++i) Act();   // some lessons only start after a match
        ASSERT_EQ(tutorials.GetCurrentFTUEName(), lesson.name);
    }

    void Act() {
        const FTUEOverlay& overlay = FTUEOverlay::GetInstance();
        const auto target = overlay.GetTarget();
        if (target && target->GetTransform().IsChildOf(overlay.GetTransform())) {
            // The target belongs to the overlay of the lesson itself, so a tap anywhere continues the lesson.
            Engine::Input::Tap(Engine::Screen::GetSize() * Engine::Vector2(0.5f, 0.02f));
        } else if (target) {
            const auto control = target->GetComponent<Engine::Selectable>();
            const bool isUsedUp = control && !control->GetInteractable();   // then the lesson soon ends by itself
            const auto place = Play::FindTouchPoint(target->GetTransform());
            if (place && !isUsedUp) TapBesideAndOn(*place);
        } else if (controller->GetModel() && !controller->GetBlockInput() && !IsOver()) {
            TapTiles();
        }
        Step(0.3);
    }

    // Taps `place`. Before that, taps the opposite side of the screen at the same height, where nothing may respond.
    void TapBesideAndOn(Engine::Vector2 place) {
        const auto getState = [this] {
            return std::tuple(FTUEOverlay::GetInstance().GetTarget(), clicks, PopupManager::GetInstance().GetStackedPopupNames());
        };
        const auto before = getState();
        Engine::Input::Tap({Engine::Screen::GetSize().x - place.x, place.y});
        Step(0.1);
        EXPECT_EQ(getState(), before) << tutorials.GetCurrentFTUEName() << " responds to a tap beside its target";
        Engine::Input::Tap(place);
    }

    void TapTiles() {
        const FTUEBehaviour* lesson = tutorials.GetCurrent();
        if (!lesson || !lesson->allowedTiles) return PlayMove();
        const std::vector<TilePosition> allowed = *lesson->allowedTiles;   // a copy, because the first tap can change them
        for (const TilePosition& position : allowed) Tap(position);
    }

    // Plays until the lesson ends, or until it has waited for the player `stopAt` times. Returns how often it has waited.
    int Play(int stopAt = -1) {
        int waits = 0;
        std::string view = GetView();
        for (int i = 0; tutorials.IsRunning() && i < 200; ++i) {
            Step(0.1);
            hasLifted |= CountLifted() > 0;
            Act();
            if (std::string now = GetView(); now != view) {
                view = std::move(now);
                EXPECT_EQ(view.find("ftue"), view.npos) << view;
                if (++waits == stopAt) break;
            }
        }
        return waits;
    }

    static void ExpectSpeakerInView() {
        const FTUEOverlay& overlay = FTUEOverlay::GetInstance();
        // Takes only the center from GetPlace(), because the bubble may still be growing.
        const Engine::Vector2 place = overlay.GetPlace(overlay.GetPopup().GetObject()).GetCenter();
        const Engine::Vector2 half = overlay.GetPopup().GetTransform().GetSize() * 0.5f - 1.0f;
        const bool isInView = overlay.GetScreen().Contains(place - half) && overlay.GetScreen().Contains(place + half);
        EXPECT_TRUE(isInView || !overlay.GetPopup().IsShown()) << GetView();
    }

    bool hasLifted = false;
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    Buttons buttons;
    int clicks = 0;
};

template <class FTUE>
constexpr auto startWithButton =
    [](const Buttons& buttons) { return Teach<FTUE>([&](FTUE& tutorial) { tutorial.button = buttons[0]; }); };
template <class FTUE>
constexpr auto startWithInfo = [](const Buttons& buttons) {
    return Teach<FTUE>([&](FTUE& tutorial) {
        tutorial.button = buttons[0];
        tutorial.infoButton = buttons[1];
    });
};
template <class FTUE>
constexpr auto startWithCollection = [](const Buttons& buttons) {
    return Teach<FTUE>([&](FTUE& tutorial) {
        tutorial.mapButton = buttons[0];
        tutorial.tilesetsButton = buttons[1];
        tutorial.onMapPage = true;
    });
};
template <class FTUE>
constexpr auto startPlain = [](const Buttons&) { return Teach<FTUE>({}); };
template <class FTUE>
constexpr auto startFromPopup = [](const Buttons& buttons) {
    return Teach<FTUE>([&](FTUE& tutorial) {
        tutorial.playButton = buttons[0];
        tutorial.goalIndicators = buttons[1]->GetObject();
    });
};
template <class FTUE>
constexpr auto startWithBooster =
    [](const Buttons& buttons) { return Teach<FTUE>([&](FTUE& tutorial) { tutorial.boost = buttons[0]; }); };

const Lesson menuLessons[] = {
    {"OpenGateFTUE", startWithButton<OpenGateFTUE>},
    {"ClosedBarrierReachedFTUE", startWithButton<ClosedBarrierReachedFTUE>},
    {"ClickTicketUiFTUE", startWithButton<ClickTicketUiFTUE>},
    {"LandMarkFixedFTUE", startWithButton<LandMarkFixedFTUE>},
    {"SelfieFTUE", startWithButton<SelfieFTUE>},
    {"WorldUnlockedFTUE", startWithButton<WorldUnlockedFTUE>},
    {"ClubFTUE", startWithButton<ClubFTUE>},
    {"PiggyBankFTUE", startWithButton<PiggyBankFTUE>},
    {"EOCFTUE", [](const Buttons& buttons) {
         return Teach<EOCFTUE>([&](EOCFTUE& tutorial) {
             tutorial.button = buttons[0];
             tutorial.eocRankingContainer = buttons[1]->GetObject();
         });
     }},
    {"DogFTUE", startPlain<DogFTUE>},
    {"StreakEventFTUE", startPlain<StreakEventFTUE>},
    {"ChallengesFTUE", startWithButton<ChallengesFTUE>},
    {"SuperBoosterFTUE", startWithInfo<SuperBoosterFTUE>},
    {"SuperBoosterStormFTUE", startWithInfo<SuperBoosterStormFTUE>},
    {"BlueStarTournamentFTUE", startWithInfo<BlueStarTournamentFTUE>},
    {"FirstWinsTournamentFTUE", startWithInfo<FirstWinsTournamentFTUE>},
    {"SpinFTUE", [](const Buttons& buttons) {
         return Teach<SpinFTUE>([&](SpinFTUE& tutorial) {
             tutorial.button = buttons[0];
             tutorial.spinStartButton = buttons[1];
             tutorial.internalStep = 2;
         });
     }},
    {"BattlePassFTUE", [](const Buttons& buttons) {
         return Teach<BattlePassFTUE>([&](BattlePassFTUE& tutorial) {
             tutorial.button = buttons[0];
             tutorial.battlePassProgress = buttons[1]->GetObject();
             tutorial.upgradeToFirstClass = buttons[2]->GetObject();
             tutorial.battlePassFirstFreeRewardButton = buttons[3];
             tutorial.showHelp = [](const std::function<void()>& onClose) { onClose(); };
         });
     }},
    {"TileSetsStartFTUE", [](const Buttons& buttons) {
         return Teach<TileSetsStartFTUE>([&](TileSetsStartFTUE& tutorial) {
             tutorial.button = buttons[0];
             tutorial.playButton = buttons[1];
         });
     }},
    {"TileSetEventsFirstSessionSuccessFTUE", [](const Buttons& buttons) {
         return Teach<TileSetEventsFirstSessionSuccessFTUE>([&](auto& tutorial) { tutorial.playButton = buttons[0]; });
     }},
    {"TileSetEventsFirstSessionFailureFTUE", startPlain<TileSetEventsFirstSessionFailureFTUE>},
    {"TileSetEventsFirstRefreshFTUE", [](const Buttons& buttons) {
         return Teach<TileSetEventsFirstRefreshFTUE>([&](auto& tutorial) {
             tutorial.refreshButton = buttons[0];
             tutorial.hasNewLevels = true;
         });
     }},
    {"TileSetWonFTUE", startWithCollection<TileSetWonFTUE>},
    {"TileSetEventsFirstTileSetOwnedFTUE", startWithCollection<TileSetEventsFirstTileSetOwnedFTUE>},
    {"BombBoostFTUE", startWithBooster<BombBoostFTUE>},
    {"ScoreBoostFTUE", startWithBooster<ScoreBoostFTUE>},
    {"DogBoostFTUE", startWithBooster<DogBoostFTUE>},
    {"UnlimitedTimeBoostFTUE", startWithBooster<UnlimitedTimeBoostFTUE>},
    {"HighlightPrelevelBoostFTUE", startWithBooster<HighlightPrelevelBoostFTUE>},
    {"StartGameFTUE", [](const Buttons& buttons) {
         return Teach<StartGameFTUE>([&](StartGameFTUE& tutorial) { tutorial.levelButton = buttons[0]; });
     }},
    {"ContinueFTUE", [](const Buttons& buttons) {
         return Teach<ContinueFTUE>([&](ContinueFTUE& tutorial) { tutorial = {buttons[0], SpecialType::Bomb, true}; });
     }},
    {"RewardedVideoFTUE", [](const Buttons& buttons) {
         return Teach<RewardedVideoFTUE>([&](RewardedVideoFTUE& tutorial) { tutorial = {buttons[0]}; });
     }},
};

// Lessons that lead to another screen. The tests have no such screens, so the lessons can start, but not finish.
const Lesson leadingLessons[] = {
    {"ProfileFTUE",
     [](const Buttons& buttons) {
         return Teach<ProfileFTUE>(
             [&](ProfileFTUE& tutorial) { tutorial.settingsButton = buttons[0]->GetComponent<Engine::Toggle>(); });
     }},
    {"FirstLvlFTUE", startFromPopup<FirstLvlFTUE>},
    {"TeddyFTUE", startFromPopup<TeddyFTUE>},
    {"GoldFTUE", startFromPopup<GoldFTUE>},
    {"TrunkFTUE", startFromPopup<TrunkFTUE>},
};

const std::set<std::string_view> hasNoTarget = {"DogFTUE", "StreakEventFTUE", "TileSetEventsFirstSessionFailureFTUE"};
// This lesson explains a button, but also continues after a tap anywhere else.
constexpr std::string_view continuesAfterAnyTap = "RewardedVideoFTUE";
// This lesson gives the player free boosters when it starts. So it counts as played at once, and can't give them again.
constexpr std::string_view countsAsPlayedAtOnce = "HighlightPrelevelBoostFTUE";

const Lesson levelLessons[] = {
    {"UndoFTUE", nullptr, {0, 3}},
    {"HintFTUE", nullptr, {0, 4}},
    {"SpecialTilesFTUE", startPlain<SpecialTilesFTUE>, {0, 5}},
    {"BombFTUE", nullptr, {0, 6}},
    {"PossibleMatchFTUE", nullptr, {0, 7}},
    {"IntermatchablesFTUE", startPlain<IntermatchablesFTUE>, {0, 8}},
    {"DartFTUE", nullptr, {0, 10}},
    {"StoneFTUE", startPlain<StoneFTUE>, {0, 21}},
    {"BlockFTUE", startPlain<BlockFTUE>, {0, 27}},
    {"SuperStoneFTUE", startPlain<SuperStoneFTUE>, {0, 37}},
    {"DogTileFTUE", startPlain<DogTileFTUE>, {0, 52}},
    {"OpaqueNormalEnvelopeFTUE", startPlain<OpaqueNormalEnvelopeFTUE>, {1, 4}},
    {"TrunkFTUE", startFromPopup<TrunkFTUE>, {1, 32}},
    {"ComboSpecialFTUE", startPlain<ComboSpecialFTUE>, {2, 47}},
    {"OpaqueSuperEnvelopeFTUE", startPlain<OpaqueSuperEnvelopeFTUE>, {3, 23}},
};

// A reason why the player can't tap what a lesson points at.
struct Trouble {
    const char* name;
    void (*make)(Engine::Button& button);
    bool endsLesson = true;   // true if a running lesson ends because of this trouble

    // Returns a function that undoes the trouble.
    std::function<void()> Make(Engine::Button& button) const {
        const Engine::Vector2 place = button.GetTransform().GetAnchoredPosition();
        make(button);
        return [&button, place] {
            button.GetObject().SetActive(true);
            button.SetInteractable(true);
            button.GetTransform().SetAnchoredPosition(place);
            if (!PopupManager::GetInstance().HasOpenPopup()) return;
            PopupManager::GetInstance().ClearAllStack();
            Play::For(2);
        };
    }
};
constexpr std::string_view onlyInLists = "scrolled away";
constexpr Trouble troubles[] = {
    {"hidden", [](auto& button) { button.GetObject().SetActive(false); }},
    {"used up", [](auto& button) { button.SetInteractable(false); }},
    {"off the screen", [](auto& button) { button.GetTransform().SetAnchoredPosition({2000, 0}); }},
    {onlyInLists.data(), [](auto& button) { button.GetTransform().SetAnchoredPosition({0, 300}); }},
    {"covered", [](auto&) { ShowNotice("Ahoy!"), Play::For(1); }, false},
};

}  // namespace

// Plays each lesson to its end, and then interrupts it at each point where it waits for the player.
TEST_F(LessonsTest, MenuLessonsUndoAllTheirChanges) {
    const State before = GetState();
    for (const Lesson& lesson : menuLessons) {
        SCOPED_TRACE(lesson.name);
        int waits = 0;
        for (int run = 0; run < 2; ++run) {
            Begin(lesson);
            waits = Play();
            EXPECT_FALSE(tutorials.IsRunning());
            EXPECT_TRUE(tutorials.HasPlayedFTUE(lesson.name));
            Step(1);
            EXPECT_EQ(GetState(), before);
        }
        for (int wait = 1; wait <= waits; ++wait) {
            Begin(lesson);
            Play(wait);
            tutorials.EndFTUE();
            Step(1);
            EXPECT_EQ(GetState(), before) << "at wait " << wait;
        }
    }
}

TEST_F(LessonsTest, LevelLessonsUndoAllTheirChanges) {
    const State before = GetState();
    for (const Lesson& lesson : levelLessons) {
        SCOPED_TRACE(lesson.name);
        EXPECT_TRUE(tutorials.GetData().HasFTUE(lesson.name, lesson.level));
        hasLifted = false;
        Begin(lesson);
        const int waits = Play();
        EXPECT_TRUE(hasLifted) << "the lesson highlighted nothing in its level";
        EXPECT_TRUE(tutorials.HasPlayedFTUE(lesson.name));
        Step(1);
        EXPECT_EQ(GetState(), before);
        for (int wait = 1; wait <= waits; ++wait) {
            Begin(lesson);
            Play(wait);
            controller->StepFTUE(FTUEGameState::Quit);
            Step(1);
            EXPECT_EQ(GetState(), before) << "at wait " << wait;
        }
    }
}

// Boosters replace some of the tiles. They do so after the lesson, because the player may match the same tiles during the lesson.
TEST_F(LessonsTest, BoostersAppearAfterTheLessonOfALevel) {
    const Lesson& hint = levelLessons[1];
    Start(LoadLevel("lisbon/05"), {BoostTypes::TwoAdditionalBombs, BoostTypes::Bunny}, hint.level);
    Play();
    EXPECT_TRUE(tutorials.HasPlayedFTUE(hint.name));
    Step(1);
    WaitForPlayer();
    ExpectViewsAgree();
}

TEST_F(LessonsTest, GameCanBeClosedDuringALesson) {
    Begin(levelLessons[4]);
    const auto isAtPowerUps = [] { return GetView().find("a few left") != std::string::npos; };
    while (tutorials.IsRunning() && !isAtPowerUps()) Play(1);
    EXPECT_TRUE(isAtPowerUps());
    Engine::World::Reset();
    errors.clear();   // the game may log errors while it closes
}

// The player has just opened a popup, such as the settings, when the lesson starts.
TEST_F(LessonsTest, LessonWaitsForAPopupThatOpenedJustBeforeIt) {
    ShowNotice("Shall we go?");
    ASSERT_TRUE(tutorials.TryStartFTUE<WorldUnlockedFTUE>([this](WorldUnlockedFTUE& tutorial) { tutorial.button = buttons[0]; }));
    Step(6);
    ASSERT_TRUE(tutorials.IsRunning() && PopupManager::GetInstance().HasOpenPopup());
    Engine::Input::PressBack();
    Step(2);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    Play();
    EXPECT_TRUE(tutorials.HasPlayedFTUE<WorldUnlockedFTUE>());
}

// The player presses the back button right after the match that starts the lesson.
TEST_F(LessonsTest, LessonWaitsWhileThePlayerIsAskedWhetherToLeave) {
    const WorldLevelIndex level = levelLessons[0].level;
    GetPlayer().GetProgress().SetMaxLevel(level.levelIndex);
    for (const double later : {0.0, 0.1, 0.2, 0.3}) {
        GetPlayer().GetProgress().SetPlayedFTUEs({});
        Start(LoadLevel("lisbon/04"), {}, level);
        PlayMove();
        Step(later);
        if (tutorials.IsRunning()) continue;   // on a slow phone, the lesson may start before the last press
        Engine::Input::PressBack();
        StepUntil([this] { return tutorials.IsRunning(); });
        Step(1);
        StepUntil([] { return !PopupManager::IsAnimating(); });
        ASSERT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupAbortLevel") << later;
        Engine::Input::PressBack();
        Step(2);
        EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup()) << later;
        Play();
        EXPECT_TRUE(tutorials.HasPlayedFTUE<UndoFTUE>());
    }
}

TEST_F(LessonsTest, LessonWaitsWhileThePlayerIsAskedWhetherToCloseTheGame) {
    const WorldLevelIndex level = levelLessons[0].level;
    GetPlayer().GetProgress().SetMaxLevel(level.levelIndex);
    Start(LoadLevel("lisbon/04"), {}, level);
    PlayMove();
    StepUntil([this] { return tutorials.IsRunning(); });
    Step(2);
    EXPECT_TRUE(GameController::AskBeforeClosing());
    Step(2);
    ASSERT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupAbortLevel");
    Engine::Input::PressBack();
    Step(2);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    Play();
    EXPECT_TRUE(tutorials.HasPlayedFTUE<UndoFTUE>());
}

// Makes the target untappable, for example by hiding it: first before the lesson starts, and then while it is running.
TEST_F(LessonsTest, MenuLessonsNeedATargetThatCanBeTapped) {
    const State before = GetState();
    std::vector<Lesson> lessons(std::begin(menuLessons), std::end(menuLessons));
    lessons.insert(lessons.end(), std::begin(leadingLessons), std::end(leadingLessons));
    for (const Lesson& lesson : lessons) {
        for (const Trouble& trouble : troubles) {
            SCOPED_TRACE(fmt::format("{} {}", lesson.name, trouble.name));
            GetPlayer().GetProgress().SetPlayedFTUEs({});
            const auto undo = trouble.Make(*buttons[0]);
            EXPECT_EQ(lesson.start(buttons), hasNoTarget.contains(lesson.name));
            tutorials.EndFTUE();
            undo();
            Step(1);
            EXPECT_EQ(GetState(), before);
            if (hasNoTarget.contains(lesson.name) || lesson.name == continuesAfterAnyTap || !trouble.endsLesson) continue;

            tutorials.Quit();   // forgets the interruption
            ASSERT_TRUE(lesson.start(buttons));
            Step(1.5);
            const auto undoAgain = trouble.Make(*buttons[0]);
            Play();
            EXPECT_FALSE(tutorials.IsRunning());
            EXPECT_EQ(tutorials.HasPlayedFTUE(lesson.name), lesson.name == countsAsPlayedAtOnce);
            EXPECT_FALSE(tutorials.IsDue(lesson.name)) << "the lesson would start again at once";
            undoAgain();
            Step(1);
            EXPECT_EQ(GetState(), before);
        }
    }
    errors.clear();   // interrupted lessons log an error
}

// Some lessons point at a power-up. They end if the power-up disappears, and the player can go on with the level.
TEST_F(LessonsTest, LevelLessonsEndIfTheirTargetDisappears) {
    const State before = GetState();
    std::set<std::string_view> seen;
    for (const Lesson& lesson : levelLessons) {
        for (const Trouble& trouble : troubles) {
            if (lesson.start || !trouble.endsLesson || trouble.name == onlyInLists) continue;
            SCOPED_TRACE(fmt::format("{} {}", lesson.name, trouble.name));
            Begin(lesson);
            const auto findControl = [] {
                const auto target = FTUEOverlay::GetInstance().GetTarget();
                const bool isOwn = target && target->GetTransform().IsChildOf(FTUEOverlay::GetInstance().GetTransform());
                return target && !isOwn ? target->GetComponent<Engine::Button>() : nullptr;
            };
            for (int i = 0; i < 50 && tutorials.IsRunning() && !findControl(); ++i) Act();
            const auto control = findControl();
            if (!control) break;   // the lesson points at no control
            seen.insert(lesson.name);
            const auto undo = trouble.Make(*control);
            StepUntil([this] { return !tutorials.IsRunning(); }, 3);
            const bool isOffered = control->GetObject().IsActive() && control->GetInteractable();
            controller->GetPowerUpManager()->TryStartFTUEonStart(*level, {});
            EXPECT_TRUE(isOffered || !tutorials.IsRunning());
            tutorials.EndFTUE();
            undo();
            Step(1);
            EXPECT_EQ(GetState(), before);
            const auto tiles = GetModel().GetAvailableTiles().size();
            // Plays until a pair is gone. The first move may only deselect a tile.
            StepUntil([&] { return PlayMove(), GetModel().GetAvailableTiles().size() < tiles; });
        }
    }
    EXPECT_EQ(seen, (std::set<std::string_view>{"BombFTUE", "DartFTUE", "HintFTUE", "UndoFTUE"}));
    errors.clear();
}

// Two lessons stop time when the player has freed the first teddy or matched the first golden pair. A popup opens shortly
// before or after time stops.
TEST_F(LessonsTest, PopupsOpenAndCloseWhileALessonStopsTime) {
    const std::pair<Lesson, FTUEGameState> lessons[] = {
        {{"TeddyFTUE", startFromPopup<TeddyFTUE>, {0, 11}}, FTUEGameState::ReleasedTeddy},
        {{"GoldFTUE", startFromPopup<GoldFTUE>, {0, 16}}, FTUEGameState::GoldMatch},
    };
    for (const auto& [lesson, event] : lessons) {
        for (const double later : {-0.2, 0.1, 0.4, 2.0}) {
            SCOPED_TRACE(fmt::format("{} {}", lesson.name, later));
            Begin(lesson);
            for (int i = 0; i < 50 && tutorials.GetCurrent()->isGameBlocked; ++i) Act();
            ASSERT_FALSE(tutorials.GetCurrent()->isGameBlocked);
            const auto lookAway = [] {
                Engine::World::Get().SetFocus(false);
                Step();
                Engine::World::Get().SetFocus(true);
                ShowNotice("The network is gone");
            };
            if (later < 0) lookAway(), Step(-later);
            controller->StepFTUE(event);
            if (later > 0) Step(later), lookAway();
            for (int i = 0; i < 4 && PopupManager::GetInstance().HasOpenPopup(); ++i) {
                Step(2);
                CloseMessages();
                if (PopupManager::GetInstance().GetCurrentPopupName() == "PopupPause") TapPopup("Panel/ResumeCloseButton");
            }
            Play();
            EXPECT_TRUE(tutorials.HasPlayedFTUE(lesson.name));
            EXPECT_EQ(Engine::Clock::GetScale(), 1);
            EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
        }
    }
}

// During each lesson, the player unfolds the phone, turns it, and leaves the game for an hour.
TEST_F(LessonsTest, LessonsGoOnAfterTheScreenChangesAndAfterAnHour) {
    constexpr void (*changes[])() = {
        [] { Engine::Screen::SetSize({1080, 2400}); },
        [] { Engine::Screen::SetSize({1800, 2000}); },
        [] { Engine::Screen::SetSize({2400, 1080}); },
        [] {
            Engine::World::Get().SetFocus(false);
            Step();
            Engine::Clock::Advance(3600);
            Engine::World::Get().SetFocus(true);
        },
    };
    const State before = GetState();
    std::vector<Lesson> lessons(std::begin(menuLessons), std::end(menuLessons));
    lessons.insert(lessons.end(), std::begin(levelLessons), std::end(levelLessons));
    int next = 0;
    for (const Lesson& lesson : lessons) {
        SCOPED_TRACE(lesson.name);
        Begin(lesson);
        for (int i = 0; tutorials.IsRunning() && i < 20; ++i) {
            changes[next++ % std::ssize(changes)]();
            Step(1);
            if (PopupManager::GetInstance().GetCurrentPopupName() == "PopupPause") TapPopup("Panel/ResumeCloseButton"), Step(2);
            ExpectSpeakerInView();
            Play(1);
        }
        EXPECT_TRUE(tutorials.HasPlayedFTUE(lesson.name));
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        Step(1);
        EXPECT_EQ(GetState(), before);
    }
}

// The configuration moves the hint's lesson to the level that introduces the bomb. The bomb's button is missing there, so only
// the hint's lesson can start.
TEST_F(LessonsTest, NextDueLessonStartsIfTheFirstCannot) {
    const Lesson &hint = levelLessons[1], &bomb = levelLessons[3];
    const auto moveHint = [](int level) {
        GetConfiguration().dynamicFtues = {{{}, "HintFTUE", level + 1, 1}};
        EXPECT_EQ(FTUEManager::GetInstance()->GetLevelIndex<HintFTUE>().levelIndex, level);
    };
    moveHint(bomb.level.levelIndex);
    controller->GetPowerUpManager()->GetBomb()->GetObject().SetActive(false);
    Begin({hint.name, nullptr, bomb.level});
    tutorials.EndFTUE();
    moveHint(hint.level.levelIndex);   // the next tests need the lesson in its usual level
}

// While the tournament for first wins is running, its banner opens at the start of each new level.
TEST_F(LessonsTest, LessonWaitsForTheFirstWinBannerAndTheBannerForTheCurtain) {
    constexpr std::int64_t hour = 3'600'000;
    GetPlayer().GetProgress().SetMaxLevel(52);
    TournamentData tournament;
    tournament.tournamentInfo = {.type = TournamentTypes::UserFirstWins, .tournament = 3};
    tournament.startTimestamp = Engine::Clock::GetUnixMilliseconds() - hour;
    tournament.endTimestamp = tournament.startTimestamp + 2 * hour;
    TournamentHandler& handler = DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserFirstWins);
    handler.UpdateTournamentData(&tournament);
    handler.UpdateStateWithForceRefresh();

    int framesWithBanner = 0, framesWithLesson = 0, framesWithCurtain = 0;
    const auto watch = Engine::World::Get().layoutPhase.Add([&] {
        if (!PopupManager::GetInstance().GetPopup<PopupStageBannerFirstWins>()) return;
        ++framesWithBanner;
        framesWithLesson += FTUEOverlay::GetInstance().GetPopup().IsShown();
        framesWithCurtain += PopupManager::GetInstance().IsInTransition();
    });
    for (const int lesson : {10, 11}) {   // the lessons of levels 53 and 65
        SCOPED_TRACE(levelLessons[lesson].name);
        framesWithBanner = 0;
        PopupManager::GetInstance().TransitionIn(Popup::TransitionType::Bushes);
        StepUntil([] { return PopupManager::GetInstance().IsCovered(); });
        Begin(levelLessons[lesson]);
        Play();
        EXPECT_GT(framesWithBanner, 0);
        EXPECT_EQ(framesWithLesson, 0);
        EXPECT_EQ(framesWithCurtain, 0);
    }
    Engine::World::Get().layoutPhase.Remove(watch);
}

TEST_F(LessonsTest, InterruptedLessonGivesItsFirstStockOnlyOnce) {
    const Lesson& dart = levelLessons[6];
    const int before = GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Dart);
    for (const bool isFirst : {true, false}) {
        isFirst ? Begin(dart) : Start(LoadLevel("lisbon/11"), {}, dart.level);
        ASSERT_TRUE(tutorials.IsRunningFTUE<DartFTUE>());
        Step(1);
        controller->StepFTUE(FTUEGameState::Quit);
        EXPECT_EQ(GetPlayer().GetConsumables().GetPowerUpAmount(SpecialType::Dart), before + 3);
    }
}

// The player taps the undo button as soon as possible.
TEST_F(LessonsTest, UndoLessonTakesBackTheLastMatch) {
    Begin(levelLessons[0]);
    ASSERT_TRUE(tutorials.IsRunningFTUE<UndoFTUE>());
    const auto tiles = GetModel().GetAvailableTiles().size();
    for (int i = 0; i < 60 && tutorials.IsRunning(); ++i) TapAt(controller->GetPowerUpManager()->GetUndo()->GetTransform());
    WaitForPlayer();
    EXPECT_EQ(GetModel().GetAvailableTiles().size(), tiles + 2);
}

// The player taps the undo button before the lesson about it begins.
TEST_F(LessonsTest, EarlyTapOnUndoLeavesTheMatchForItsLesson) {
    GetPlayer().GetProgress().SetPlayedFTUEs({});
    GetPlayer().GetProgress().SetMaxLevel(levelLessons[0].level.levelIndex);
    GetPlayer().GetConsumables().GetGoodSetting(GoodType::PowerUpUndo)->SetValue(1);   // from a gift
    Start(LoadLevel("lisbon/04"), {}, levelLessons[0].level);
    WaitForPlayer();
    PlayMove();
    const auto tiles = GetModel().GetAvailableTiles().size();
    TapAt(controller->GetPowerUpManager()->GetUndo()->GetTransform());
    StepUntil([this] { return tutorials.IsRunningFTUE<UndoFTUE>(); });
    Step(1);
    EXPECT_EQ(GetModel().GetAvailableTiles().size(), tiles);
    EXPECT_TRUE(tutorials.IsRunningFTUE<UndoFTUE>());
}

// The lesson's last text points at the power-ups, and disappears after a tap anywhere.
TEST_F(LessonsTest, TapsThatHurryTheTextAboutPowerUpsUseNone) {
    const Lesson& possibleMatches = levelLessons[4];
    Begin(possibleMatches);
    const auto& bombs = GetPlayer().GetConsumables().GetGoodSetting(GoodType::PowerUpBomb);
    bombs->SetValue(1);
    const auto tapBomb = [this] { TapAt(controller->GetPowerUpManager()->GetBomb()->GetTransform()); };
    for (int i = 0; i < 100 && tutorials.IsRunning(); ++i) tapBomb();
    ASSERT_TRUE(tutorials.HasPlayedFTUE(possibleMatches.name));
    Step(0.15);   // otherwise, this would be the second tap of a double tap, which never presses anything new
    tapBomb();
    EXPECT_EQ(bombs->GetValue(), 1);
    Step(0.5);
    tapBomb();
    EXPECT_EQ(bombs->GetValue(), 0);
}

// The lesson asks for a pair of seasons first, but the player may match any tiles.
TEST_F(LessonsTest, FlowerStepIsSkippedIfNoFlowersAreLeft) {
    const Lesson& seasons = levelLessons[5];
    ASSERT_TRUE(seasons.start(buttons));
    Start(DrawRow("pqswaa"), {}, seasons.level);
    Step(2);
    const auto tiles = GetModel().GetAvailableTiles();
    for (int i = 0; i < 2; ++i) Tap(tiles[i]->GetBounds().position);
    Step(2);
    EXPECT_FALSE(tutorials.IsRunning()) << GetView();
    EXPECT_TRUE(tutorials.HasPlayedFTUE(seasons.name));
}

// The player has already turned the golden wheel, so it doesn't open.
TEST_F(LessonsTest, WheelLessonEndsIfTheGoldenWheelDoesntOpen) {
    ASSERT_TRUE(Teach<SpinFTUE>([this](SpinFTUE& tutorial) {
        tutorial.button = buttons[0];
        tutorial.spinStartButton = buttons[1];
        tutorial.internalStep = 1;
    }));
    Play();
    EXPECT_TRUE(!tutorials.IsRunning() && tutorials.HasPlayedFTUE<SpinFTUE>());
}

// A popup opens at each step of each lesson. Some steps wait for a tap on a button, others for a tile or for a
// gift that flies to its counter.
TEST_F(LessonsTest, LessonsWaitWhileAPopupCoversThem) {
    buttons[3]->clicked.Add([] {   // acts as the city pass's first gift
        PopupRewardsFlyData data;
        data.bundle.emplace().Set(GoodType::Gold, 50);
        PopupManager::GetInstance().ShowPopup<PopupRewardsFly>(Popup::OpenFlags::None, data);
    });
    std::vector<Lesson> lessons(std::begin(menuLessons), std::end(menuLessons));
    lessons.insert(lessons.end(), std::begin(levelLessons), std::end(levelLessons));
    lessons.push_back({"TeddyFTUE", startFromPopup<TeddyFTUE>, {0, 11}});
    lessons.push_back({"GoldFTUE", startFromPopup<GoldFTUE>, {0, 16}});
    lessons.push_back({"FirstLvlFTUE", startFromPopup<FirstLvlFTUE>, {0, 0}});   // ends with a won level and its ceremony
    bool goesBack = false;
    for (const Lesson& lesson : lessons) {
        SCOPED_TRACE(lesson.name);
        Begin(lesson);
        for (int i = 0; tutorials.IsRunning() && i < 20; ++i) {
            ShowNotice("The network is gone");
            const auto isOpen = [] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupMessage"; };
            StepUntil(isOpen);
            // If a speech bubble has just opened, it takes the first tap.
            for (int tries = 0; isOpen() && tries < 3; ++tries) {
                Step(1);
                std::exchange(goesBack, !goesBack) ? Engine::Input::PressBack() : TapPopup("Panel/CloseButton");
                Step(1);
            }
            ASSERT_FALSE(isOpen()) << GetView();
            Play(1);
        }
        EXPECT_TRUE(tutorials.HasPlayedFTUE(lesson.name));
    }
}

// The lesson points at a button in a popup, and a second popup covers the first.
TEST_F(LessonsTest, LessonGoesOnWhenThePopupAboveItsTargetCloses) {
    const auto& offer = ShowNotice("Shall we go on?");
    Step(2);
    ShowNotice("The network is gone");
    Step(2);
    ASSERT_TRUE(tutorials.TryStartFTUE<ContinueFTUE>([&](ContinueFTUE& tutorial) {
        tutorial = {offer.GetObject().Find("Panel/CloseButton")->GetComponent<Engine::Button>(), SpecialType::Bomb, true};
    }));
    for (const bool isBehind : {true, false}) {
        Step(2);
        EXPECT_EQ(FTUEOverlay::GetInstance().IsBehindPopup(), isBehind);
        TapPopup("Panel/CloseButton");
    }
    Step(2);
    EXPECT_TRUE(tutorials.HasPlayedFTUE<ContinueFTUE>());
}

// The lesson expects the popup with the wheel. Without a network, a message opens instead.
TEST_F(LessonsTest, PopupThatOpensInsteadOfTheExpectedOneCanBeClosed) {
    buttons[0]->clicked.Add([] { ShowNotice("The network is gone"); });
    ASSERT_TRUE(Teach<SpinFTUE>([this](SpinFTUE& tutorial) { tutorial.button = buttons[0]; }));
    StepUntil([this] { return Act(), PopupManager::GetInstance().HasOpenPopup(); });
    Step(1);
    Engine::Input::PressBack();
    Step(1);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    tutorials.EndFTUE();
}

}  // namespace Corvex
