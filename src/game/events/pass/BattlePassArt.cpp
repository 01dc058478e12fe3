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

// Loads all pictures of a skin into `images`. Ends when each picture was either loaded or has failed.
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

// Loads the pictures of the current city pass, and calls `onReady` when they can be shown.
Engine::Routine BattlePassArt::Load(std::function<void()> onReady) {
    const auto content = DataFramework::Find<AddressableManager>();
    if (!content) co_return;
    const auto player = DataFramework::Get<UserDataBehaviour>();
    while (!content->IsInitialized() || !player->IsInitialized()) co_await Engine::NextFrame{};

    const std::string newSkin = GetSkin();
    if (newSkin != skin) images.clear();
    if (newSkin.empty()) co_return;
    const auto newImages = std::make_shared<Images>();
    co_await LoadSkin(content, newSkin, newImages);
    if (newImages->empty()) co_return;
    const bool hasPassChanged = GetSkin() != newSkin;
    if (hasPassChanged) co_return;

    skin = newSkin;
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
