#pragma once

#include <filesystem>
#include <optional>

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

    const std::filesystem::path file;
};

}  // namespace Vantor::ComplianceSdk
