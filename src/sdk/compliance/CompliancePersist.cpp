#include "sdk/compliance/CompliancePersist.h"

#include "engine/core/JsonRecord.h"
#include "engine/platform/Files.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/logging/Logger.h"

namespace fs = std::filesystem;

namespace Vantor::ComplianceSdk {
namespace {

using CommonSdk::GetMessage;
using Engine::Json;

const CommonSdk::Logger& log = CommonSdk::LoggerManager::GetLogger("Vantor.ComplianceSdk.Persist.CompliancePersist");

constexpr const char* coppaDictionary = "Vantor.CoppaSdk.CoppaPersist";

enum class OldCoppaType { UnknownAge, UnderAge, OfAge };

// Reads the state of an older SDK for COPPA, a law that protects the data of children. It only knew whether the player was a child.
ComplianceState ReadOldCoppa(const std::string& text) {
    const Json old = Json::parse(text);
    ComplianceState state;
    state.coppaId = Engine::FromJson<std::string>(old.value("CoppaId", Json()));
    const auto type = Engine::FromJson<OldCoppaType>(old.value("Type", Json()));
    if (type == OldCoppaType::UnderAge) state.ageClass = AgeClass::Child;
    if (type == OldCoppaType::OfAge) state.ageClass = AgeClass::Adult;
    return state;
}

}  // namespace

// Prepares the file with the player's age class and privacy choices. Older SDKs saved them in three other places. If one of those
// still exists, its content is moved to the new file. If there are several, the last one that is read wins.
CompliancePersist::CompliancePersist(const fs::path& folder, const OldPlaces& old,
                                     const CommonSdk::FileSystemStorageDictionaryFactory& dictionaries)
    : file(folder / "compliance.json") {
    std::error_code error;
    fs::create_directories(folder, error);
    if (error) log.Error(fmt::format("Could not create age state storage directory {}: {}", folder.string(), error.message()));

    // Reads an old state. `load` returns its text, and `parse` converts it. Store() calls `deleteOriginal` when the new file has been
    // written. Returns false if there is no old state, or if it is damaged.
    const auto takeOver = [this](auto load, auto parse, std::function<void()> deleteOriginal) {
        try {
            const std::optional<std::string> text = load();
            if (!text) return false;
            unsavedOldState = parse(*text);
            deletionsOfOldStates.push_back(std::move(deleteOriginal));
            return true;
        } catch (...) {
            log.Warn("Could not read an older compliance state: " + GetMessage(std::current_exception()));
            return false;
        }
    };
    if (dictionaries.Exists(coppaDictionary)) {
        const auto deleteDictionary = [dictionaries] { dictionaries.Delete(coppaDictionary); };
        const bool isTakenOver =
            takeOver([&] { return dictionaries.Create(coppaDictionary)->Get("state"); }, ReadOldCoppa, deleteDictionary);
        if (!isTakenOver) deleteDictionary();   // it is empty or damaged; damaged files (below) aren't deleted
    }
    const auto takeOverFile = [&](const fs::path& from, auto parse) {
        const auto deleteFile = [from] {
            std::error_code ignored;
            fs::remove(from, ignored);
        };
        if (fs::exists(from, error)) takeOver([&] { return Engine::Files::Read(from); }, parse, deleteFile);
    };
    takeOverFile(old.coppaFolder / "coppa.json", ReadOldCoppa);
    takeOverFile(old.ageGateFolder / "age-state.json",
                 [](const std::string& text) { return Engine::FromJson<ComplianceState>(Json::parse(text)); });
    if (unsavedOldState) Store(*unsavedOldState);   // if that fails, for example because the disk is full, the next start tries again
}

// Called when the new file has replaced the states of older SDKs. Otherwise, the next start would take them over again.
void CompliancePersist::DeleteOldStates() {
    unsavedOldState.reset();
    for (const auto& deleteOriginal : std::exchange(deletionsOfOldStates, {})) deleteOriginal();
}

// Saves the player's age class and privacy choices. Returns false if that fails.
bool CompliancePersist::Store(const ComplianceState& state) {
    try {
        Engine::Files::Write(file, Engine::ToJson(state).dump());
        DeleteOldStates();   // older SDKs saved them in other places
        return true;
    } catch (...) {
        log.Warn("Could not persist compliance state: " + GetMessage(std::current_exception()));
        return false;
    }
}

// Returns the saved age class and privacy choices of the player, or an empty optional if there are none. A damaged file is renamed.
std::optional<ComplianceState> CompliancePersist::Retrieve() {
    if (unsavedOldState) return unsavedOldState;   // the state of an older SDK, which couldn't be written to the new file yet
    try {
        const auto text = Engine::Files::Read(file);
        if (text) return Engine::FromJson<ComplianceState>(Json::parse(*text));
    } catch (...) {
        log.Warn("Could not retreive compliance state: " + GetMessage(std::current_exception()));
        Engine::Files::SetAside(file);
    }
    return std::nullopt;
}

void CompliancePersist::Clear() {
    DeleteOldStates();
    std::error_code error;
    fs::remove(file, error);
    if (error) log.Warn("Could not delete compliance state: " + error.message());
}

}  // namespace Vantor::ComplianceSdk
