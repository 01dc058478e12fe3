#include "game/events/offers/SkinnableText.h"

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

void ShowSkinPicture(const Engine::Handle<Engine::Image>& image, const std::string& address) {
    const auto manager = DataFramework::Get<ZuzivazAddressableManager>();
    if (manager->HasKey(address)) manager->LoadOnImage(address, image);
}

}  // namespace Corvex
