#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <vector>

#include "sdk/common/collections/FileSystemStorageDictionary.h"
#include "sdk/compliance/ComplianceState.h"

namespace Vantor::ComplianceSdk {

// Saves the compliance state in a file. The constructor also imports the state that older SDKs saved in other places.
class CompliancePersist {
public:
    struct OldPlaces {
        std::filesystem::path ageGateFolder, coppaFolder;
    };
    CompliancePersist(const std::filesystem::path& folder, const OldPlaces& old,
                      const CommonSdk::FileSystemStorageDictionaryFactory& dictionaries);

    bool Store(const ComplianceState& state);
    std::optional<ComplianceState> Retrieve();   // empty if nothing valid was saved
    void Clear();

private:
    void TakeOverDictionary(const CommonSdk::FileSystemStorageDictionaryFactory& dictionaries);
    void TakeOverFile(const std::filesystem::path& oldFile, ComplianceState (*parse)(const std::string& text));
    void DeleteOldStates();

    const std::filesystem::path file;
    std::optional<ComplianceState> unsavedOldState;            // from an older SDK; empty as soon as `file` contains it
    std::vector<std::function<void()>> deletionsOfOldStates;   // delete the originals in their old places
};

}  // namespace Vantor::ComplianceSdk
