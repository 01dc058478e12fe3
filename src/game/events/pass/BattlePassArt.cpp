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

}  // namespace

// Returns the picture from the skin of the current city pass, or null if the picture from the template should stay. Only some city
// passes change the look of the shop.
Engine::SpriteRef BattlePassArt::Find(ImgType type) const {
    const bool changesShop = GetPass() && GetPass()->shopNewSkin;
    if (type == ImgType::ShopSkin && !changesShop) return nullptr;
    const auto found = images.find(type);
    return found != images.end() ? found->second : nullptr;
}

// Loads the pictures of the current city pass, which may have to be downloaded. Doesn't call `onReady` if no picture could be
// loaded, or if another city pass with a different skin has started in the meantime.
Engine::Routine BattlePassArt::Load(std::function<void()> onReady) {
    const auto content = DataFramework::Find<AddressableManager>();
    if (!content) co_return;
    const auto player = DataFramework::Get<UserDataBehaviour>();
    while (!content->IsInitialized() || !player->IsInitialized()) co_await Engine::NextFrame{};
    const std::string newSkin = GetSkin();
    if (skin != newSkin) Forget();   // keep the pictures of the same skin while they are loaded again
    if (newSkin.empty()) co_return;

    const BattlePassAddressable pictures(newSkin);
    const auto types = pictures.GetAvailableKeys(*content);
    const auto loaded = std::make_shared<std::map<ImgType, Engine::SpriteRef>>();
    const auto failedCount = std::make_shared<std::size_t>(0);
    for (const ImgType type : types) {
        pictures.GetSpriteAsync(*content, type, [=](const Engine::SpriteRef& picture) { loaded->emplace(type, picture); },
                                [=] { ++*failedCount; });
    }
    while (loaded->size() + *failedCount < types.size()) co_await Engine::NextFrame{};

    Assert::IsTrue(!loaded->empty(), "City Pass can't load addressable.(None imgs are loaded for skin " + newSkin + ")");
    if (loaded->empty() || newSkin != GetSkin()) co_return;
    skin = newSkin;
    images = *loaded;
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
