#pragma once

#include <functional>
#include <optional>
#include <string>

namespace Engine {

enum class PlatformKind { Android, IPhone, Linux };
enum class NetworkReachability { NotReachable, ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork };

// What the game may ask of the machine it runs on. It answers as the phone would for which the game is made.
class Platform {
public:
    static PlatformKind GetKind() { return PlatformKind::Android; }
    static bool IsEditor() { return false; }
    static bool IsDevelopmentBuild();            // with LANTERN_HARBOR_DEVELOPMENT=1
    static std::string GetStore();               // the package of the store that it came from

    static std::string GetAppVersion();          // "15.0.0"
    static std::string GetPackageId();
    static std::string GetDeviceModel();
    static std::string GetDeviceType();          // "Handheld"
    static std::string GetDeviceId();            // the same at every start, and another for each data folder
    static std::optional<std::string> GetAdvertisingId();   // none if the player limits ad tracking
    static void LimitAdTracking(bool isLimited);
    static std::string GetSystemName();
    static std::string GetCulture();             // "en-US"
    static std::string GetLanguage();            // "en"

    static NetworkReachability GetNetworkReachability();
    static bool IsNetworkReachable() { return GetNetworkReachability() != NetworkReachability::NotReachable; }
    static bool IsNetworkFree() { return GetNetworkReachability() == NetworkReachability::ReachableViaLocalAreaNetwork; }
    static void SetNetworkReachability(std::optional<NetworkReachability> pretended);   // the real one again if none

    static void OpenUrl(const std::string& url); // http and https only; no shell sees it
    // What shows addresses that begin so, in place of a browser.
    static void ServeUrls(const std::string& beginning, std::function<void(const std::string& url)> show);
    static const std::string& GetLaunchUrl();    // the link that opened the game; empty if none did
    static void SetLaunchUrl(std::string url);
    static void SetClipboard(const std::string& text);
    static std::string GetClipboard();
};

}  // namespace Engine
