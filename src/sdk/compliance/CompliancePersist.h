#pragma once

#include <filesystem>

#include "sdk/common/collections/FileSystemStorageDictionary.h"
#include "sdk/compliance/ComplianceState.h"

namespace Vantor::ComplianceSdk {

// Keeps the state in a file. What older SDKs left in other places comes into it once.
class CompliancePersist {
public:
    struct OldPlaces {
        std::filesystem::path ageGateFolder, coppaFolder;
    };
    CompliancePersist(const std::filesystem::path& folder, const OldPlaces& old,
                      const CommonSdk::FileSystemStorageDictionaryFactory& dictionaries);

    bool Store(const ComplianceState& state);
    std::optional<ComplianceState> Retrieve();   // a damaged file is set aside
    void Clear();

private:
    const std::filesystem::path file;
};

}  // namespace Vantor::ComplianceSdk
