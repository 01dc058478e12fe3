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

Engine::SpriteRef BattlePassArt::Find(ImgType type) const {
    if (type == ImgType::ShopSkin && !(GetPass() && GetPass()->shopNewSkin)) return nullptr;
    const auto found = images.find(type);
    return found != images.end() ? found->second : nullptr;
}

Engine::Routine BattlePassArt::Load(std::function<void()> onReady) {
    const auto content = DataFramework::Find<AddressableManager>();
    if (!content) co_return;
    const auto player = DataFramework::Get<UserDataBehaviour>();
    while (!content->IsInitialized() || !player->IsInitialized()) co_await Engine::NextFrame{};
    const std::string wanted = GetSkin();
    if (skin != wanted) Forget();   // keep the pictures of the same skin while they are loaded again
    if (wanted.empty()) co_return;

    const BattlePassAddressable pictures(wanted);
    const auto types = pictures.GetAvailableKeys(*content);
    const auto loaded = std::make_shared<std::map<ImgType, Engine::SpriteRef>>();
    const auto missing = std::make_shared<std::size_t>(0);
    for (const ImgType type : types) {
        pictures.GetSpriteAsync(*content, type, [=](const Engine::SpriteRef& picture) { loaded->emplace(type, picture); },
                                [=] { ++*missing; });
    }
    while (loaded->size() + *missing < types.size()) co_await Engine::NextFrame{};

    Assert::IsTrue(!loaded->empty(), "City Pass can't load addressable.(None imgs are loaded for skin " + wanted + ")");
    if (loaded->empty() || wanted != GetSkin()) co_return;
    skin = wanted;
    images = *loaded;
    onReady();
}

std::set<std::string> BattlePassArt::GetDynamicAddressesToStay() const {
    const std::string skin = GetSkin();
    std::set<std::string> addresses;
    if (skin.empty()) return addresses;
    const BattlePassAddressable pictures(skin);
    for (auto& [type, name] : Engine::GetEnumNames<ImgType>()) addresses.insert(pictures.GetSpriteAddressKey(type));
    return addresses;
}

}  // namespace Corvex
