#include "game/events/pass/BattlePassArt.h"

#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Assertions::Assert;

namespace {

const BattlePass* GetPass() { return GetPlayer().GetProgress().GetEvent<BattlePassSetting>().GetCurrentConfig(); }
std::string GetSkin() { return GetPass() ? GetPass()->skin : std::string(); }

using Images = std::map<BattlePassArt::ImgType, Engine::SpriteRef>;

// A skin is a set of pictures in which each city pass has its own style. Loads all of them into `images`, and waits until each
// picture was either loaded or has failed.
Engine::Routine LoadSkin(Engine::Handle<AddressableManager> content, std::string skin, std::shared_ptr<Images> images) {
    const BattlePassAddressable pictures(skin);
    const auto types = pictures.GetAvailableKeys(*content);
    const auto failedCount = std::make_shared<std::size_t>(0);
    for (const auto type : types) {
        const auto onLoaded = [=](const Engine::SpriteRef& picture) { images->emplace(type, picture); };
        const auto onFailed = [=] { ++*failedCount; };
        pictures.GetSpriteAsync(*content, type, onLoaded, onFailed);
    }
    while (images->size() + *failedCount < types.size()) co_await Engine::NextFrame{};
    Assert::IsTrue(!images->empty(), "City Pass can't load addressable.(None imgs are loaded for skin " + skin + ")");
}

}  // namespace

// Returns the picture from the skin of the current city pass, or null if the picture from the template should stay. Only some city
// passes change the look of the shop.
Engine::SpriteRef BattlePassArt::Find(ImgType type) const {
    const bool changesShop = GetPass() && GetPass()->shopNewSkin;
    if (type == ImgType::ShopSkin && !changesShop) return nullptr;
    const auto found = images.find(type);
    return found != images.end() ? found->second : nullptr;
}

// The city pass is an event in which the player collects points for rewards. Each city pass has pictures in a style of its own, the
// "skin". Loads the pictures of the current city pass, and calls `onReady` when they can be shown. Without them, the game doesn't
// show the city pass at all.
Engine::Routine BattlePassArt::Load(std::function<void()> onReady) {
    const auto content = DataFramework::Find<AddressableManager>();   // loads pictures, and downloads them if necessary
    if (!content) co_return;
    const auto player = DataFramework::Get<UserDataBehaviour>();   // knows which city pass is running
    while (!content->IsInitialized() || !player->IsInitialized()) co_await Engine::NextFrame{};

    const std::string newSkin = GetSkin();
    const bool areImagesOutdated = newSkin != skinOfImages;
    if (areImagesOutdated) images.clear();   // otherwise, the game keeps showing them while they are loaded again
    if (newSkin.empty()) co_return;          // no city pass with a skin is running
    const auto newImages = std::make_shared<Images>();
    co_await LoadSkin(content, newSkin, newImages);
    if (newImages->empty()) co_return;   // all of them have failed to load
    const bool hasPassChanged = GetSkin() != newSkin;
    if (hasPassChanged) co_return;

    skinOfImages = newSkin;
    images = *newImages;
    onReady();
}

// Keeps all pictures of the current city pass in memory, even while no screen shows them.
std::set<std::string> BattlePassArt::GetDynamicAddressesToStay() const {
    const std::string skin = GetSkin();
    std::set<std::string> addresses;
    if (skin.empty()) return addresses;
    const BattlePassAddressable pictures(skin);
    for (auto& [type, name] : Engine::GetEnumNames<ImgType>()) addresses.insert(pictures.GetSpriteAddressKey(type));
    return addresses;
}

}  // namespace Corvex
