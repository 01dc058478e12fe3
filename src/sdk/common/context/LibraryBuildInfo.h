#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>

namespace Vantor::CommonSdk {

// Registers an SDK that is part of the program. Each SDK defines one static object:
//
//     const VantorBuildInfo info("Vantor.AuthSdk", "1.12.0", 1743689788086);
struct VantorBuildInfo {
    VantorBuildInfo(const std::string& name, const std::string& version, std::int64_t buildTime);   // in Unix milliseconds
};

class LibraryBuildInfo {
public:
    struct BuildInfo {
        std::string name, version;
        std::optional<std::int64_t> buildTime;
        std::optional<std::string> organization;
        std::optional<std::map<std::string, std::string>> dependencies, optionalDependencies;

        template <class Fields>
        void Describe(Fields&& fields) {   // the names of the fields in JSON
            fields("Name", name);
            fields("Version", version);
            fields("BuildTime", buildTime);
            fields("Organization", organization);
            fields("Dependencies", dependencies);
            fields("OptionalDependencies", optionalDependencies);
        }
    };
    using Libraries = std::map<std::string, BuildInfo>;

    // The list of SDKs is saved in the folder `storePath`, and reused until `appVersion` changes. If `storePath` is
    // empty, nothing is saved.
    LibraryBuildInfo(std::string appVersion, std::filesystem::path storePath)
        : appVersion(std::move(appVersion)), storePath(std::move(storePath)) {}

    const Libraries& Get();
    const BuildInfo& ForAssembly(const std::string& name) { return Get().at(name); }

private:
    std::optional<Libraries> Read(const std::filesystem::path& file) const;
    void Write(const std::filesystem::path& file) const;

    const std::string appVersion;
    const std::filesystem::path storePath;
    std::optional<Libraries> list;
};

}  // namespace Vantor::CommonSdk
