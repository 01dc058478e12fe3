#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "game/debug/DebugListTab.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/state/storage/EncryptedJsonFileStorage.h"
#include "game/state/storage/UserDataBehaviour.h"

namespace Corvex {

using Storage = EncryptedJsonFileStorage;

// A saved state of the player. If a tester loads it, the game quits, and uses that state after the next start.
class DebugCheckpointInfo : public Engine::Component {
public:
    void Init(const Storage::CheckpointInfo& checkpoint) {
        checkpointUUID = checkpoint.uuid;
        titleText->SetText(checkpointUUID);
        const Engine::UtcTime localTime = checkpoint.creationTime + Engine::Clock::GetLocalOffset(checkpoint.creationTime);
        messageText->SetPlainText(Extension::DateTimeExtension::ToCultureString(localTime));
    }
    // Replaces the player's state with this saved copy, and quits the game. The next start uses the new state.
    void LoadCheckpoint() {
        const bool isLoaded = Storage::LoadCheckpoint(GetPlayer().GetSavedTrees(), checkpointUUID);
        if (!isLoaded) return messageText->SetText("It can't be read.");
        const bool isSaved = GetPlayer().SaveNow();
        if (!isSaved) return messageText->SetText("It is loaded, but can't be saved.");
        Engine::World::Get().Quit();
    }
    void DeleteCheckpoint() {
        Storage::DeleteCheckpoint(checkpointUUID);
        GetComponentInParent<DebugMenuTab>()->Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        LIST_FIELDS(fields, titleText, messageText);
        fields.AddMethod("LoadCheckpoint", &DebugCheckpointInfo::LoadCheckpoint);
        fields.AddMethod("DeleteCheckpoint", &DebugCheckpointInfo::DeleteCheckpoint);
    }

private:
    std::string checkpointUUID;
    Engine::Handle<Engine::Text> titleText, messageText;
};
REGISTER_COMPONENT(DebugCheckpointInfo)

class DebugCheckpointsTab : public DebugListTab {
public:
    void Refresh() override { MakeRows(); }
    void CreateCheckpoint() {
        Storage::CreateCheckpoint(GetPlayer().GetSavedTrees(), Engine::Random::MakeGuid());
        Refresh();
    }
    void DeleteAllCheckpoints() {
        for (const auto& checkpoint : Storage::GetAllCheckpoints()) Storage::DeleteCheckpoint(checkpoint.uuid);
        Refresh();
    }

    void Describe(Engine::Fields& fields) override {
        DebugListTab::Describe(fields);
        fields.AddMethod("CreateCheckpoint", &DebugCheckpointsTab::CreateCheckpoint);
        fields.AddMethod("DeleteAllCheckpoints", &DebugCheckpointsTab::DeleteAllCheckpoints);
    }

protected:
    void AddRows() override {
        for (const auto& checkpoint : Storage::GetAllCheckpoints()) Add<DebugCheckpointInfo>().Init(checkpoint);
    }
};
REGISTER_COMPONENT(DebugCheckpointsTab)

}  // namespace Corvex
