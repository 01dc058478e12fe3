#include "game/tutorials/FTUEManager.h"

#include <algorithm>
#include <ranges>

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/tutorials/IPlayedFTUEs.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsFTUEData;

namespace {

constexpr const char* version = "9";   // the version of all tutorials, for analytics

std::map<std::string, FTUEManager::Factory>& GetFactories() {
    static auto& factories = *new std::map<std::string, FTUEManager::Factory>;
    return factories;
}

// Describes a tutorial (FTUE) that has just started or ended. The "step" is the number of the tutorial, and the "internal step"
// says how far the player has come in it.
AnalyticsFTUEData Describe(const FTUEBehaviour& tutorial) {
    AnalyticsFTUEData record;
    record.SetVersion(version).SetName(tutorial.name).SetType(Engine::ToName(tutorial.GetType()));
    record.SetStep(tutorial.GetStep()).SetInternalStep(tutorial.internalStepId).SetWasSkipped(false);
    return record;
}

}  // namespace

// A running script, and the command that it is waiting for. If the command ends the tutorial, Step() doesn't continue the script.
struct FTUEManager::RunningFTUE {
    std::shared_ptr<FTUEBehaviour> tutorial;
    CommandLibrary::CommandEnumerator script = tutorial->Run();
    CommandLibrary::CommandDelegate command;
    bool wasStopped = false;   // set by EndFTUE()
    std::function<void()> unblockPowerUps;

    // Called in each frame while a tutorial runs. Its script consists of commands, such as waiting until the player taps a tile.
    // Runs them until one has to wait. Returns true when the player has reached the end of the tutorial. Both a command and the
    // script itself can also stop the tutorial before its end. Then `wasStopped` becomes true, and the result is false.
    bool Step(double deltaTime) {
        while (!wasStopped) {
            const bool isWaiting = command && !command(deltaTime);   // the command returns true when it has finished
            if (isWaiting || wasStopped) return false;
            const bool hasReachedEnd = !script.Advance();
            if (hasReachedEnd) return !wasStopped;
            command = script.GetCurrent();
            if (!command) return false;   // the script yields null to wait for one frame
        }
        return false;
    }
};

FTUEManager* FTUEManager::GetInstance() {
    static auto& instance = *new FTUEManager;
    return &instance;
}

void FTUEManager::Register(const std::string& name, Factory make) { GetFactories()[name] = make; }

std::vector<std::string> FTUEManager::GetNames() {
    const auto names = std::views::keys(GetFactories());
    return {names.begin(), names.end()};
}

// --- Played tutorials

bool FTUEManager::HasPlayedFTUE(const std::string& ftueName, const std::string& ftueSubType) const {
    const auto played = DataFramework::Find<IPlayedFTUEs>();
    return played && played->HasPlayedFTUE(ftueName + ftueSubType);
}

// Remembers that the player has played a tutorial, so that it doesn't start again.
void FTUEManager::SaveAsPlayed(const std::string& playedName, bool withSync) const {
    const auto played = DataFramework::Find<IPlayedFTUEs>();
    if (!played || played->HasPlayedFTUE(playedName)) return;
    played->AddPlayedFTUE(playedName);
    if (withSync) played->SyncPlayedFTUEs();
}

// --- Start and end

bool FTUEManager::CanStartFTUE(const std::string& name) const {
    return !run && areTutorialsEnabled && GetFactories().contains(name);
}

// Creates the script of a tutorial. The tutorial has a subtype if it can be played once for each of several things, for example
// once for each power-up.
std::shared_ptr<FTUEBehaviour> FTUEManager::Make(const std::string& name, const std::string& subType) const {
    auto tutorial = GetFactories().at(name)();
    tutorial->name = name;
    tutorial->subType = subType;
    return tutorial;
}

void FTUEManager::Start(std::shared_ptr<FTUEBehaviour> tutorial) {
    run = std::make_shared<RunningFTUE>(std::move(tutorial));
    onFTUEStart();
    DataFramework::Get<AnalyticsDataDispatcher>()->FireFTUEStarted(Describe(*GetCurrent()));
}

FTUEBehaviour* FTUEManager::GetCurrent() const { return run ? run->tutorial.get() : nullptr; }

// Ends the running tutorial, whether it has finished or is interrupted. An interrupted tutorial isn't due again until the game is
// restarted.
void FTUEManager::EndFTUE() {
    const auto ended = std::exchange(run, nullptr);
    if (!ended) return;
    ended->wasStopped = true;
    const std::string name = ended->tutorial->name + ended->tutorial->subType;
    const bool wasInterrupted = !HasPlayedFTUE(name);
    if (wasInterrupted) missed.insert(name);
    if (ended->unblockPowerUps) ended->unblockPowerUps();
}

void FTUEManager::Quit() {
    EndFTUE();
    missed.clear();
}

// Continues the running tutorial. When its script has reached the end, the tutorial counts as played. If the script throws, the
// tutorial ends without that.
void FTUEManager::Update(double deltaTime) {
    const auto running = run;   // a copy, because the script may end this tutorial and start another one
    if (!running) return;
    try {
        const bool hasFinished = running->Step(deltaTime);
        if (!hasFinished) return;
        SaveAsPlayed(running->tutorial->name, /*withSync=*/false);
        DataFramework::Get<AnalyticsDataDispatcher>()->FireFTUEClosed(Describe(*running->tutorial));
    } catch (const std::exception& error) {
        Logger::Log(Logger::LogCode::FTUEError, running->tutorial->name + " failed", error.what());
    }
    if (run == running) EndFTUE();
}

// --- Events, and what a tutorial allows

void FTUEManager::StepFTUE(FTUEGameState state, Engine::Handle<Engine::Transform> comboDropletTarget) {
    if (const auto running = run) running->tutorial->StepFTUE(state, comboDropletTarget);
}

std::optional<Zuzivaz::SpecialResult> FTUEManager::GetCurrentSpecialFtueResult() const {
    return run ? GetCurrent()->GetSpecialFtueResult() : std::nullopt;
}

void FTUEManager::HandlePowerupBlocking(const std::function<void(bool)>& blockAction, std::function<void()> unblockAction) {
    if (!run || !GetCurrent()->blocksPowerUps) return;
    blockAction(GetCurrent()->blocksPowerUpsWithLocker);
    run->unblockPowerUps = std::move(unblockAction);
}

bool FTUEManager::AllowTileClick(Zuzivaz::TilePosition position) const {
    const auto allowed = run ? GetCurrent()->allowedTiles : std::nullopt;
    return !allowed || std::ranges::find(*allowed, position) != allowed->end();
}

bool FTUEManager::GetBackButtonBlocked() { return GetInstance()->run && GetInstance()->GetCurrent()->IsBackButtonBlocked(); }

}  // namespace Corvex
