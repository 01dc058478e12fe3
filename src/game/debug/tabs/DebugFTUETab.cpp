#include "engine/scene/Fields.h"
#include "game/debug/DebugListTab.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

// Shows and changes which tutorials the player has played.
class DebugFTUETab : public DebugListTab {
public:
    // Marks all tutorials as played, so that none of them starts any more.
    void MarkAllAsPlayed() {
        auto played = GetProgress().GetPlayedFTUEs();
        for (const std::string& name : FTUEManager::GetNames()) played.insert(name);
        GetProgress().SetPlayedFTUEs(played);
        Refresh();
    }
    void ResetAll() {
        GetProgress().SetPlayedFTUEs({});
        Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        fields.AddMethod("PlayAll", &DebugFTUETab::MarkAllAsPlayed);
        fields.AddMethod("ResetAll", &DebugFTUETab::ResetAll);
    }

protected:
    // Adds a toggle for each tutorial (FTUE: first-time user experience). If testers switch it off, the tutorial can start again.
    void AddRows() override {
        for (const std::string& name : FTUEManager::GetNames()) {
            Add<DebugToggleEntry>().SetData(
                name, [name] { return FTUEManager::GetInstance()->HasPlayedFTUE(name); },
                [name](bool isPlayed) {
                    auto played = GetProgress().GetPlayedFTUEs();
                    played.erase(name);
                    if (isPlayed) played.insert(name);
                    GetProgress().SetPlayedFTUEs(played);
                });
        }
    }

private:
    static UserProgress& GetProgress() { return GetPlayer().GetProgress(); }
};
REGISTER_COMPONENT(DebugFTUETab)

}  // namespace Corvex
