#pragma once

#include <functional>
#include <memory>
#include <set>

#include "engine/core/Event.h"
#include "game/foundation/commands/Attention.h"
#include "game/tutorials/FTUEBehaviour.h"
#include "game/tutorials/FTUEData.h"

namespace Corvex {

// What a tutorial of the map and the pages around it is handed is one of these: it begins by itself, and so only while it has the
// player's attention.
struct MapFTUE {};

// Tells which tutorials were played and where they belong, and runs them, one at a time. Whoever starts one hands it what it
// points at:
//
//     lessons.TryStartFTUE<ClubFTUE>(Attention::Ask(), [&](ClubFTUE& tutorial) { tutorial.button = button; });
//
// It doesn't begin while that can't be touched, so nobody asks for it before. One that was cut short wasn't played, and is
// offered again. To ask about a tutorial, declaring its class is enough.
class FTUEManager {
public:
    static FTUEManager* GetInstance();

    // What the player knows
    template <class FTUE>
    bool HasPlayedFTUE(const std::string& subType = {}) const { return HasPlayedFTUE(GetFTUEName<FTUE>(), subType); }
    bool HasPlayedFTUE(const std::string& ftueName, const std::string& ftueSubType = {}) const;
    void SaveAsPlayed(const std::string& playedName, bool withSync) const;

    // Whoever looks time and again what there is to learn asks this: what he was shown, and didn't follow, is no longer due
    // until the game starts anew or something makes it due again.
    template <class FTUE> bool IsDue(const std::string& subType = {}) const { return IsDue(GetFTUEName<FTUE>() + subType); }
    bool IsDue(const std::string& ftueName) const { return !HasPlayedFTUE(ftueName) && !missed.contains(ftueName); }
    void MakeDueAgain(const std::string& ftueName) { missed.erase(ftueName); }

    // Where he learns it
    template <class FTUE> bool HasLevelBoundFTUE(WorldLevelIndex level) const { return data.HasFTUE(GetFTUEName<FTUE>(), level); }
    template <class FTUE> WorldLevelIndex GetLevelIndex() const { return data.GetLevelIndex(GetFTUEName<FTUE>()); }
    template <class FTUE>
    bool IsOverFTUELevel(WorldLevelIndex level) const { return data.IsOverFTUELevel(GetFTUEName<FTUE>(), level); }
    bool HasAnyLevelBoundFTUE(WorldLevelIndex level) const { return data.HasAnyFTUE(level); }
    WorldLevelIndex GetGoodFtueIndex(GoodType type) const { return data.GetGoodFtueIndex(type); }
    const FTUEData& GetData() const { return data; }

    // Starting one
    template <class FTUE>
    bool TryStartFTUE(const Attention& attention, const std::function<void(FTUE&)>& initializer, const std::string& subType = {}) {
        return attention && Start<FTUE>(initializer, subType, true);
    }
    template <class FTUE> requires(!std::derived_from<FTUE, MapFTUE>)   // in a level, or in the popup that has just opened
    bool TryStartFTUE(const std::function<void(FTUE&)>& initializer, const std::string& subType = {}) {
        return Start<FTUE>(initializer, subType, false);
    }
    Engine::Event<> onFTUEStart;
    bool isTeaching = false;   // or none starts: tools and tests play by themselves

    // The one that runs
    bool IsRunning() const { return run != nullptr; }
    template <class FTUE> bool IsRunningFTUE() const { return run && GetCurrent()->name == GetFTUEName<FTUE>(); }
    template <class FTUE> FTUE* GetCurrentFTUE() const { return dynamic_cast<FTUE*>(GetCurrent()); }   // none: another, or none
    FTUEBehaviour* GetCurrent() const;
    std::string GetCurrentFTUEName() const { return run ? GetCurrent()->name : "None"; }
    void EndFTUE();                   // at once, and it wasn't played
    void Quit();                      // with the game
    void Update(double deltaTime);    // of real time: it goes on while the game stands still

    // What goes on, and what it allows
    void StepFTUE(FTUEGameState state, Engine::Handle<Engine::Transform> comboDropletTarget = nullptr);
    std::optional<Zuzivaz::SpecialResult> GetCurrentSpecialFtueResult() const;
    bool AllowTileClick(Zuzivaz::TilePosition position) const;
    // Calls the first at once if the tutorial blocks the power-ups (true: with a lock on them), and the second when it ends.
    void HandlePowerupBlocking(const std::function<void(bool)>& blockAction, std::function<void()> unblockAction);
    bool GetBlockDeselectTiles() const { return run && GetCurrent()->blockDeselectTiles; }
    bool GetMapScrollBlocked() const { return run && GetCurrent()->mapScrollBlocked; }
    static bool GetBackButtonBlocked();

    // The scripts register themselves, by the classes that they are handed.
    using Factory = std::shared_ptr<FTUEBehaviour> (*)();
    static void Register(const std::string& name, Factory make);
    static std::vector<std::string> GetNames();   // of all that did

private:
    struct RunningFTUE;

    bool CanStartFTUE(const std::string& name) const;
    std::shared_ptr<FTUEBehaviour> Make(const std::string& name, const std::string& subType) const;
    template <class FTUE> bool Start(const std::function<void(FTUE&)>& initializer, const std::string& subType, bool isScreenThere);
    void Start(std::shared_ptr<FTUEBehaviour> tutorial);

    FTUEData data;
    std::shared_ptr<RunningFTUE> run;
    std::set<std::string> missed;
};

template <class FTUE>
bool FTUEManager::Start(const std::function<void(FTUE&)>& initializer, const std::string& subType, bool isScreenThere) {
    const std::string name = GetFTUEName<FTUE>();
    if (!CanStartFTUE(name)) return false;
    auto tutorial = Make(name, subType);
    if (initializer) initializer(dynamic_cast<FTUE&>(*tutorial));
    if (!tutorial->CanBeFollowed(isScreenThere)) return false;
    Start(std::move(tutorial));
    return true;
}

}  // namespace Corvex
