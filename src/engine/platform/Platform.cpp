#include "engine/platform/Platform.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <openssl/evp.h>
#include <unicode/locid.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <fstream>
#include <map>

#include "engine/core/Barrier.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/platform/Files.h"

namespace Engine {
namespace {

std::optional<NetworkReachability> pretendedReachability;
bool isAdTrackingLimited = false;
std::string ownClipboard;   // used if there is no window
std::string launchUrl;
std::map<std::string, std::function<void(const std::string&)>> servedUrls;   // by the beginning of the URL

std::string ReadLine(const char* path) {
    std::string line;
    std::getline(std::ifstream(path), line);
    return line;
}

// Returns whether the device is in any network, no matter if that leads to the internet.
bool IsConnected() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return false;
    bool isConnected = false;
    for (const ifaddrs* at = first; at; at = at->ifa_next) {
        const bool hasIpAddress =
            at->ifa_addr && (at->ifa_addr->sa_family == AF_INET || at->ifa_addr->sa_family == AF_INET6);
        const bool isLoopback = at->ifa_flags & IFF_LOOPBACK;   // leads to the device itself
        isConnected |= hasIpAddress && (at->ifa_flags & IFF_RUNNING) && !isLoopback;
    }
    freeifaddrs(first);
    return isConnected;
}

// Returns a hash of the machine's ID, which itself must stay secret.
std::string MakeAdvertisingId() {
    const std::string text = Platform::GetPackageId() + ReadLine("/etc/machine-id") + "advertising";
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    EVP_Digest(text.data(), text.size(), digest.data(), &size, EVP_sha256(), nullptr);
    std::string id;
    for (int i = 0; i < 16; ++i) id += fmt::format("{:02x}", digest[i]);   // half of the hash is enough for a unique ID
    return id;
}

bool IsId(std::string_view text) {   // IDs are hexadecimal; a damaged file can contain anything
    return !text.empty() && text.find_first_not_of("0123456789ABCDEFabcdef-") == text.npos;
}

icu::Locale GetLocale() {
    const icu::Locale& locale = icu::Locale::getDefault();
    return *locale.getCountry() ? locale : icu::Locale::getUS();   // the locale "C" has no country
}

}  // namespace

bool Platform::IsDevelopmentBuild() {
    const char* development = std::getenv("LANTERN_HARBOR_DEVELOPMENT");
    return development && std::string_view(development) == "1";
}

std::string Platform::GetStore() { return "com.android.vending"; }
std::string Platform::GetAppVersion() { return "15.0.0"; }
std::string Platform::GetPackageId() { return "com.corvexplay.lanternharbor"; }
std::string Platform::GetSystemName() { return "Android OS 13 / API-33"; }

std::string Platform::GetDeviceModel() {
    const std::string model = ReadLine("/sys/devices/virtual/dmi/id/product_name");
    return model.empty() ? "PC" : model;
}

std::string Platform::GetDeviceType() { return "Handheld"; }

// Returns an ID by which the publisher's services recognize this device. It is saved in the data folder. So with another data
// folder, the game seems to run on another device.
std::string Platform::GetDeviceId() {
    static std::filesystem::path knownFolder;
    static std::string knownId;
    const auto folder = Files::GetDataFolder();
    if (knownFolder == folder) return knownId;

    std::string id;
    Guard([&] {
        const auto path = folder / "device-id";
        id = Files::Read(path).value_or("");
        if (IsId(id)) return;
        id = Random::MakeGuid();
        Files::Write(path, id);
    }, "while reading or writing the device ID");
    if (id.empty()) id = Random::MakeGuid();   // the file can't be read
    knownFolder = folder;
    knownId = id;
    return knownId;
}

std::optional<std::string> Platform::GetAdvertisingId() {
    if (isAdTrackingLimited) return std::nullopt;
    return MakeAdvertisingId();
}
void Platform::LimitAdTracking(bool isLimited) { isAdTrackingLimited = isLimited; }

std::string Platform::GetCulture() {
    const icu::Locale locale = GetLocale();
    return fmt::format("{}-{}", locale.getLanguage(), locale.getCountry());
}
std::string Platform::GetLanguage() { return GetLocale().getLanguage(); }

NetworkReachability Platform::GetNetworkReachability() {
    if (pretendedReachability) return *pretendedReachability;
    return IsConnected() ? NetworkReachability::ReachableViaLocalAreaNetwork : NetworkReachability::NotReachable;
}
void Platform::SetNetworkReachability(std::optional<NetworkReachability> pretended) {
    pretendedReachability = pretended;
}

// Opens a URL in the browser. But some URLs are for other parts of this program, which have called ServeUrls().
void Platform::OpenUrl(const std::string& url) {
    for (auto& [beginning, show] : servedUrls) {
        if (url.starts_with(beginning)) return show(url);
    }
    const bool isWebPage = url.starts_with("https://") || url.starts_with("http://");
    if (!isWebPage) {   // the system could start another program for such a URL
        Log::Warning("can't open a URL that doesn't begin with http:// or https://");
        return;
    }
    if (SDL_OpenURL(url.c_str()) != 0) Log::Warning("can't open a browser: {}", SDL_GetError());
}

void Platform::ServeUrls(const std::string& beginning, std::function<void(const std::string&)> show) {
    servedUrls[beginning] = std::move(show);
}

const std::string& Platform::GetLaunchUrl() { return launchUrl; }
void Platform::SetLaunchUrl(std::string url) { launchUrl = std::move(url); }

void Platform::SetClipboard(const std::string& text) {
    ownClipboard = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

// Without a window, for example in tests, the clipboard only contains what the game itself has copied.
std::string Platform::GetClipboard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return ownClipboard;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

}  // namespace Engine
