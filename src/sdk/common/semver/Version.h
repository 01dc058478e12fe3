#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Vantor::CommonSdk::SemVer {

// A semantic version, for example "1.2.3-beta.2+build". Throws a std::invalid_argument if the text is invalid, and a
// std::overflow_error if a number doesn't fit into 32 bits.
class Version {
public:
    // If `loose` is true, the text can have leading zeros and a "=" at the beginning, and the "-" can be missing: "=v01.2.3beta".
    explicit Version(std::string text, bool loose = false);
    Version(int major, int minor, int patch, std::optional<std::string> preRelease = {},
            std::optional<std::string> build = {})
        : major(major), minor(minor), patch(patch), preRelease(std::move(preRelease)), build(std::move(build)) {}

    int GetMajor() const { return major; }
    int GetMinor() const { return minor; }
    int GetPatch() const { return patch; }
    const std::optional<std::string>& GetPreRelease() const { return preRelease; }
    const std::optional<std::string>& GetBuild() const { return build; }

    // Unlike the semver standard, this also compares the build, which counts more than the pre-release: 1.0.0 < 1.0.0-beta+a.
    std::weak_ordering operator<=>(const Version& other) const;
    bool operator==(const Version& other) const { return (*this <=> other) == 0; }
    bool IsCompatibleWith(const Version& other) const { return major == other.major; }

    Version GetBaseVersion() const { return {major, minor, patch}; }
    std::string ToText() const { return text.empty() ? ToCleanText() : text; }   // the original text, if there is one
    std::string ToCleanText() const;

private:
    std::string text;
    int major, minor, patch;
    std::optional<std::string> preRelease, build;
};

// A release is greater than its pre-releases. Numbers in pre-releases are compared as numbers, and are less than words.
std::weak_ordering ComparePreReleases(const std::optional<std::string>& a, const std::optional<std::string>& b);

// A version whose parts can be missing or "x": "1.2", "1.x", "*".
struct PartialVersion {
    PartialVersion() = default;
    explicit PartialVersion(std::string_view text);

    bool IsFull() const { return major && minor && patch; }
    Version ToZeroVersion() const { return {major.value_or(0), minor.value_or(0), patch.value_or(0), preRelease}; }

    std::optional<int> major, minor, patch;
    std::optional<std::string> preRelease;
};

}  // namespace Vantor::CommonSdk::SemVer
