#pragma once

#include <functional>
#include <optional>
#include <string>

namespace Engine {

enum class PlatformKind { Android, IPhone, Linux };
enum class NetworkReachability { NotReachable, ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork };

// Information about the device. The game was made for phones, so some of these functions return what an Android phone
// would return.
class Platform {
public:
    static PlatformKind GetKind() { return PlatformKind::Android; }
    static bool IsEditor() { return false; }
    static bool IsDevelopmentBuild();            // true if LANTERN_HARBOR_DEVELOPMENT is 1
    static std::string GetStore();               // package name of the store from which the game was installed

    static std::string GetAppVersion();          // for example "15.0.0"
    static std::string GetPackageId();
    static std::string GetDeviceModel();
    static std::string GetDeviceType();          // always "Handheld"
    static std::string GetDeviceId();            // never changes, but is different for each data folder
    static std::optional<std::string> GetAdvertisingId();   // empty if the player limits ad tracking
    static void LimitAdTracking(bool isLimited);
    static std::string GetSystemName();
    static std::string GetCulture();             // for example "en-US"
    static std::string GetLanguage();            // for example "en"

    static NetworkReachability GetNetworkReachability();
    static bool IsNetworkReachable() { return GetNetworkReachability() != NetworkReachability::NotReachable; }
    static bool IsOnWifi() { return GetNetworkReachability() == NetworkReachability::ReachableViaLocalAreaNetwork; }
    static void SetNetworkReachability(std::optional<NetworkReachability> pretended);   // for tests; empty for the real state

    static void OpenUrl(const std::string& url); // only http and https
    // From now on, URLs with this beginning are passed to `show`, and not to a browser.
    static void ServeUrls(const std::string& beginning, std::function<void(const std::string& url)> show);
    static const std::string& GetLaunchUrl();    // the link that started the game, or empty
    static void SetLaunchUrl(std::string url);
    static void SetClipboard(const std::string& text);
    static std::string GetClipboard();
};

}  // namespace Engine
