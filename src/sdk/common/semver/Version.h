#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Vantor::CommonSdk::SemVer {

// A semantic version, such as "1.2.3-beta.2+build". What is none throws a std::invalid_argument, and a number beyond 32 bits
// a std::overflow_error.
class Version {
public:
    // A loose text may have leading zeros, a "=" before and no "-" in it: "=v01.2.3beta".
    explicit Version(std::string text, bool loose = false);
    Version(int major, int minor, int patch, std::optional<std::string> preRelease = {},
            std::optional<std::string> build = {})
        : major(major), minor(minor), patch(patch), preRelease(std::move(preRelease)), build(std::move(build)) {}

    int GetMajor() const { return major; }
    int GetMinor() const { return minor; }
    int GetPatch() const { return patch; }
    const std::optional<std::string>& GetPreRelease() const { return preRelease; }
    const std::optional<std::string>& GetBuild() const { return build; }

    // Builds count too, and before pre-releases: 1.0.0 < 1.0.0+a.
    std::weak_ordering operator<=>(const Version& other) const;
    bool operator==(const Version& other) const { return (*this <=> other) == 0; }
    bool IsCompatibleWith(const Version& other) const { return major == other.major; }

    Version GetBaseVersion() const { return {major, minor, patch}; }
    std::string ToText() const { return text.empty() ? ToCleanText() : text; }   // as it was read
    std::string ToCleanText() const;

private:
    std::string text;
    int major, minor, patch;
    std::optional<std::string> preRelease, build;
};

// A release stands above its pre-releases; numbers compare as such, and stand below words.
std::weak_ordering ComparePreReleases(const std::optional<std::string>& a, const std::optional<std::string>& b);

// A version of which parts are missing or "x": "1.2", "1.x", "*".
struct PartialVersion {
    PartialVersion() = default;
    explicit PartialVersion(std::string_view text);

    bool IsFull() const { return major && minor && patch; }
    Version ToZeroVersion() const { return {major.value_or(0), minor.value_or(0), patch.value_or(0), preRelease}; }

    std::optional<int> major, minor, patch;
    std::optional<std::string> preRelease;
};

}  // namespace Vantor::CommonSdk::SemVer
