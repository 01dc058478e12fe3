#include "game/events/offers/SkinnableText.h"

#include <map>

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/text/FontStyle.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(SkinnableText)

void SkinnableText::Set(const std::string& letteringAddress, const std::string& text) {
    SetText(text);
    const auto manager = DataFramework::Get<AddressableManager>();
    if (wantedAddress == letteringAddress || !manager->HasKey(letteringAddress)) return;
    wantedAddress = letteringAddress;
    const auto take = [self = Engine::Handle(this), letteringAddress](const auto& lettering) {
        if (self && self->wantedAddress == letteringAddress) self->template GetComponent<Engine::Text>()->SetFont(lettering->name);
    };
    manager->LoadAddressableAsset<Engine::FontStyle>(letteringAddress, take);
}

namespace {

std::map<const Engine::Image*, std::string> awaited;   // the last picture that each was to show

// Before there is a catalog, nobody knows whether the picture exists; and without a network it may not come.
bool CanBeHad(const std::string& address) {
    const auto manager = DataFramework::Get<AddressableManager>();
    const bool mayCome = Engine::Platform::IsNetworkReachable() || !manager->HasKey(address) || manager->IsOnDevice(address);
    return manager->IsInitialized() && mayCome;
}

// Until then it shows what it has, and nothing empty. Another picture may be wanted by then.
Engine::Routine ShowOnceItCanBeHad(Engine::Handle<Engine::Image> image, std::string address) {
    const auto isWanted = [key = &*image, address] {
        const auto found = awaited.find(key);
        return found != awaited.end() && found->second == address;
    };
    if (!image->GetSprite()) image->SetEnabled(false);
    while (image && isWanted() && !CanBeHad(address)) co_await Engine::RealSeconds{0.2};   // each look takes time
    if (!image || !isWanted()) co_return;
    if (!DataFramework::Get<AddressableManager>()->HasKey(address)) image->SetEnabled(true);   // with its own
    ShowSkinPicture(image, address);
}

}  // namespace

void ShowSkinPicture(const Engine::Handle<Engine::Image>& image, const std::string& address) {
    const auto manager = DataFramework::Get<ZuzivazAddressableManager>();
    if (!image) return;
    if (!CanBeHad(address)) {
        awaited[&*image] = address;
        manager->StartRoutine(ShowOnceItCanBeHad(image, address));
        return;
    }
    awaited.erase(&*image);
    if (manager->HasKey(address)) manager->LoadOnImage(address, image);
}

}  // namespace Corvex
