#pragma once

#include <functional>
#include <memory>
#include <set>

#include "engine/core/Event.h"
#include "game/foundation/commands/Attention.h"
#include "game/tutorials/FTUEBehaviour.h"
#include "game/tutorials/FTUEData.h"

namespace Corvex {

// Base of the parameters of tutorials on the map and on the pages around the map. These tutorials could interrupt the player, so
// starting them requires the player's Attention.
struct MapFTUE {};

// Runs tutorials, one at a time. Also knows which tutorials the player has played, and in which levels they start. The code that
// starts a tutorial sets its parameters, such as the button that the tutorial points at:
//
//     lessons.TryStartFTUE<ClubFTUE>(Attention::IfPlayerIsFree(), [&](ClubFTUE& tutorial) { tutorial.button = button; });
//
// TryStartFTUE() returns false if the player can't tap that button now, so callers don't need to check. An interrupted
// tutorial doesn't count as played, and can start again. Functions such as HasPlayedFTUE<ClubFTUE>() only need a
// forward declaration of the class.
class FTUEManager {
public:
    static FTUEManager* GetInstance();

    template <class FTUE>
    bool HasPlayedFTUE(const std::string& subType = {}) const { return HasPlayedFTUE(GetFTUEName<FTUE>(), subType); }
    bool HasPlayedFTUE(const std::string& ftueName, const std::string& ftueSubType = {}) const;
    void SaveAsPlayed(const std::string& playedName, bool withSync) const;

    // A tutorial is due until the player has played it. If it is interrupted, it isn't due again before the next start of the game.
    // Otherwise code that starts due tutorials would start it again at once.
    template <class FTUE> bool IsDue(const std::string& subType = {}) const { return IsDue(GetFTUEName<FTUE>() + subType); }
    bool IsDue(const std::string& ftueName) const { return !HasPlayedFTUE(ftueName) && !missed.contains(ftueName); }

    template <class FTUE> bool IsLevelOf(WorldLevelIndex level) const { return data.HasFTUE(GetFTUEName<FTUE>(), level); }
    template <class FTUE> WorldLevelIndex GetLevelIndex() const { return data.GetLevelIndex(GetFTUEName<FTUE>()); }
    template <class FTUE>
    bool IsAfterLevelOf(WorldLevelIndex level) const { return data.IsAfterLevelOf(GetFTUEName<FTUE>(), level); }
    bool IsLevelOfAnyTutorial(WorldLevelIndex level) const { return data.HasAnyFTUE(level); }
    WorldLevelIndex GetGoodFtueIndex(GoodType type) const { return data.GetGoodFtueIndex(type); }
    const FTUEData& GetData() const { return data; }

    template <class FTUE>
    bool TryStartFTUE(const Attention& attention, const std::function<void(FTUE&)>& initializer, const std::string& subType = {}) {
        return attention && Start<FTUE>(initializer, subType, /*isScreenOpen=*/true);
    }
    template <class FTUE> requires(!std::derived_from<FTUE, MapFTUE>)   // all other tutorials need no Attention
    bool TryStartFTUE(const std::function<void(FTUE&)>& initializer, const std::string& subType = {}) {
        return Start<FTUE>(initializer, subType, /*isScreenOpen=*/false);
    }
    Engine::Event<> onFTUEStart;
    bool areTutorialsEnabled = false;   // while this is false, no tutorials start, for example in tools

    bool IsRunning() const { return run != nullptr; }
    template <class FTUE> bool IsRunningFTUE() const { return run && GetCurrent()->name == GetFTUEName<FTUE>(); }
    template <class FTUE> FTUE* GetCurrentFTUE() const { return dynamic_cast<FTUE*>(GetCurrent()); }   // null if FTUE isn't running
    FTUEBehaviour* GetCurrent() const;
    std::string GetCurrentFTUEName() const { return run ? GetCurrent()->name : "None"; }
    void EndFTUE();                  // interrupts the tutorial
    void Quit();                     // called when the game closes
    void Update(double deltaTime);   // in real time: tutorials go on while the game's time is stopped

    // Reports an event to the running tutorial.
    void StepFTUE(FTUEGameState state, Engine::Handle<Engine::Transform> comboDropletTarget = nullptr);
    std::optional<Zuzivaz::SpecialResult> GetCurrentSpecialFtueResult() const;
    bool AllowTileClick(Zuzivaz::TilePosition position) const;
    // If the running tutorial blocks the power-ups, calls blockAction() now, and unblockAction() when the tutorial ends. The
    // parameter of blockAction() tells whether to show a lock on the power-ups.
    void HandlePowerupBlocking(const std::function<void(bool)>& blockAction, std::function<void()> unblockAction);
    bool GetBlockDeselectTiles() const { return run && GetCurrent()->blockDeselectTiles; }
    bool GetMapScrollBlocked() const { return run && GetCurrent()->mapScrollBlocked; }
    static bool GetBackButtonBlocked();

    // Scripts register themselves under the names of their parameter classes, such as "ClubFTUE".
    using Factory = std::shared_ptr<FTUEBehaviour> (*)();
    static void Register(const std::string& name, Factory make);
    static std::vector<std::string> GetNames();   // the names of all registered scripts

private:
    struct RunningFTUE;

    bool CanStartFTUE(const std::string& name) const;
    std::shared_ptr<FTUEBehaviour> Make(const std::string& name, const std::string& subType) const;
    template <class FTUE> bool Start(const std::function<void(FTUE&)>& initializer, const std::string& subType, bool isScreenOpen);
    void Start(std::shared_ptr<FTUEBehaviour> tutorial);

    FTUEData data;
    std::shared_ptr<RunningFTUE> run;
    std::set<std::string> missed;   // tutorials that were interrupted; see IsDue()
};

// Starts a tutorial (FTUE), and returns true if it has started. `initializer` sets its parameters, for example the button that it
// explains. `subType` is empty, unless the tutorial exists for several things, such as one for each power-up.
template <class FTUE>
bool FTUEManager::Start(const std::function<void(FTUE&)>& initializer, const std::string& subType, bool isScreenOpen) {
    const std::string name = GetFTUEName<FTUE>();
    if (!CanStartFTUE(name)) return false;   // for example because another tutorial is running
    auto tutorial = Make(name, subType);
    if (initializer) initializer(dynamic_cast<FTUE&>(*tutorial));
    // Don't start if the player can't tap the button, because they would be stuck. If `isScreenOpen` is false, the page or popup
    // may still be opening, and doesn't react to taps yet. Then it is enough that the button is active.
    if (!tutorial->EnsureTargetReachable(isScreenOpen)) return false;
    Start(std::move(tutorial));
    return true;
}

}  // namespace Corvex
