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
    state.coppaId = Engine::FromJson<std::string>(old.value("CoppaId", Json()));   // only kept, the game doesn't use it
    const auto type = Engine::FromJson<OldCoppaType>(old.value("Type", Json()));
    if (type == OldCoppaType::UnderAge) state.ageClass = AgeClass::Child;
    if (type == OldCoppaType::OfAge) state.ageClass = AgeClass::Adult;
    return state;
}

ComplianceState ReadOldAgeGate(const std::string& text) { return Engine::FromJson<ComplianceState>(Json::parse(text)); }

// Reads the player's age class and privacy choices, which an older SDK has saved. `load` returns the saved text if there is one,
// and `parse` converts it. Returns an empty optional if there is nothing, or if it is damaged.
template <class Load, class Parse>
std::optional<ComplianceState> TryToReadOldState(Load load, Parse parse) {
    try {
        const std::optional<std::string> text = load();
        if (text) return parse(*text);
    } catch (...) {
        log.Warn("Could not read an older compliance state: " + GetMessage(std::current_exception()));
    }
    return std::nullopt;
}

}  // namespace

// Prepares the file with the player's age class and privacy choices. Older SDKs saved them in three other places. If one of those
// still exists, its content is moved to the new file. If there are several, the last one in this list wins.
CompliancePersist::CompliancePersist(const fs::path& folder, const OldPlaces& old,
                                     const CommonSdk::FileSystemStorageDictionaryFactory& dictionaries)
    : file(folder / "compliance.json") {
    std::error_code error;
    fs::create_directories(folder, error);
    if (error) log.Error(fmt::format("Could not create age state storage directory {}: {}", folder.string(), error.message()));
    TakeOverDictionary(dictionaries);
    TakeOverFile(old.coppaFolder / "coppa.json", ReadOldCoppa);
    TakeOverFile(old.ageGateFolder / "age-state.json", ReadOldAgeGate);
}

// An older SDK has saved the player's age class in a dictionary. Moves it to the new file.
void CompliancePersist::TakeOverDictionary(const CommonSdk::FileSystemStorageDictionaryFactory& dictionaries) {
    if (!dictionaries.Exists(coppaDictionary)) return;
    const auto load = [&] { return dictionaries.Create(coppaDictionary)->Get("state"); };
    const auto state = TryToReadOldState(load, ReadOldCoppa);   // empty if the dictionary is damaged
    if (!state || Store(*state)) dictionaries.Delete(coppaDictionary);
}

// Older SDKs have saved the player's age class and privacy choices in other files. Moves them to the new file. A damaged file stays
// where it is.
void CompliancePersist::TakeOverFile(const fs::path& oldFile, ComplianceState (*parse)(const std::string& text)) {
    std::error_code ignored;
    if (!fs::exists(oldFile, ignored)) return;
    const auto state = TryToReadOldState([&] { return Engine::Files::Read(oldFile); }, parse);
    if (state && Store(*state)) fs::remove(oldFile, ignored);
}

// Saves the player's age class and privacy choices. Returns false if that fails.
bool CompliancePersist::Store(const ComplianceState& state) {
    try {
        Engine::Files::Write(file, Engine::ToJson(state).dump());
        return true;
    } catch (...) {
        log.Warn("Could not persist compliance state: " + GetMessage(std::current_exception()));
        return false;
    }
}

// Returns the saved age class and privacy choices of the player, or an empty optional if there are none. A damaged file is renamed.
std::optional<ComplianceState> CompliancePersist::Retrieve() {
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
    std::error_code error;
    fs::remove(file, error);
    if (error) log.Warn("Could not delete compliance state: " + error.message());
}

}  // namespace Vantor::ComplianceSdk
