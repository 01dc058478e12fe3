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
    bool isEnded = false;
    std::function<void()> unblockPowerUps;

    bool Step(double deltaTime) {   // true if the script has finished
        while (!isEnded) {
            if (command && !command(deltaTime)) return false;
            if (isEnded || !script.Advance()) break;
            command = script.GetCurrent();
            if (!command) return false;
        }
        return !isEnded;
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

void FTUEManager::SaveAsPlayed(const std::string& playedName, bool withSync) const {
    const auto played = DataFramework::Find<IPlayedFTUEs>();
    if (!played || played->HasPlayedFTUE(playedName)) return;
    played->AddPlayedFTUE(playedName);
    if (withSync) played->SyncPlayedFTUEs();
}

// --- Start and end

bool FTUEManager::CanStartFTUE(const std::string& name) const { return !run && isTeaching && GetFactories().contains(name); }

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

void FTUEManager::EndFTUE() {
    const auto ended = std::exchange(run, nullptr);
    if (!ended) return;
    ended->isEnded = true;
    const std::string name = ended->tutorial->name + ended->tutorial->subType;
    if (!HasPlayedFTUE(name)) missed.insert(name);
    if (ended->unblockPowerUps) ended->unblockPowerUps();
}

void FTUEManager::Quit() {
    EndFTUE();
    missed.clear();
}

// If the script throws, the tutorial ends and doesn't count as played.
void FTUEManager::Update(double deltaTime) {
    const auto running = run;
    if (!running) return;
    try {
        if (!running->Step(deltaTime)) return;
        SaveAsPlayed(running->tutorial->name, false);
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
