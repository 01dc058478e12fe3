#include "game/events/offers/SkinnableText.h"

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

// Before there is a catalog, nobody knows whether the picture exists; and without a network it may not come.
bool CanBeHad(const std::string& address) {
    const auto manager = DataFramework::Get<AddressableManager>();
    const bool mayCome = Engine::Platform::IsNetworkReachable() || !manager->HasKey(address) || manager->IsOnDevice(address);
    return manager->IsInitialized() && mayCome;
}

// Until then it shows what it has. Without anything it would be a white square.
Engine::Routine ShowOnceItCanBeHad(Engine::Handle<Engine::Image> image, std::string address) {
    if (!image->GetSprite()) image->SetEnabled(false);
    co_await Engine::Until{[image, address] { return !image || CanBeHad(address); }};
    if (!image) co_return;
    image->SetEnabled(true);
    ShowSkinPicture(image, address);
}

}  // namespace

void ShowSkinPicture(const Engine::Handle<Engine::Image>& image, const std::string& address) {
    const auto manager = DataFramework::Get<ZuzivazAddressableManager>();
    if (!CanBeHad(address)) manager->StartRoutine(ShowOnceItCanBeHad(image, address));
    else if (manager->HasKey(address)) manager->LoadOnImage(address, image);
}

}  // namespace Corvex
