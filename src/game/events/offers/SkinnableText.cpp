#include "game/events/offers/SkinnableText.h"

#include <map>

#include "engine/platform/Platform.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/text/FontStyle.h"
#include "game/content/ZuzivazAddressableManager.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(SkinnableText)

// Shows a text in the popup of an offer. Offers can have their own font styles, which may have to be downloaded. So the text first
// appears in its usual style, and changes when the offer's style has been loaded.
void SkinnableText::Set(const std::string& fontStyleAddress, const std::string& text) {
    SetText(text);
    const auto manager = DataFramework::Get<AddressableManager>();
    if (!manager->HasKey(fontStyleAddress)) return;   // the offer has no style for this text
    const auto useStyle = [self = Engine::Handle(this)](const auto& fontStyle) {
        if (self) self->template GetComponent<Engine::Text>()->SetFont(fontStyle->name);
    };
    manager->LoadAddressableAsset<Engine::FontStyle>(fontStyleAddress, useStyle);
}

namespace {

std::map<const Engine::Image*, std::string> awaited;   // the address of the picture that each image is waiting for

// Returns false if the picture can't be loaded yet: either the catalog of downloadable content isn't
// ready, or the picture has to be downloaded and there is no network.
bool CanLoadNow(const std::string& address) {
    const auto manager = DataFramework::Get<AddressableManager>();
    if (!manager->IsInitialized()) return false;
    if (Engine::Platform::IsNetworkReachable()) return true;
    const bool mustBeDownloaded = manager->HasKey(address) && !manager->IsOnDevice(address);
    return !mustBeDownloaded;
}

// Returns true if the image is waiting until this picture can be loaded. Returns false if it has been given another picture since.
bool IsAwaiting(const Engine::Image& image, const std::string& address) {
    const auto found = awaited.find(&image);
    return found != awaited.end() && found->second == address;
}

// Popups of offers can have pictures in the style of the offer, its "skin". These pictures may have to be downloaded, which isn't
// possible without a network. So this function waits until the picture at `address` can be loaded, and then shows it in `image`.
Engine::Routine ShowWhenLoadable(Engine::Handle<Engine::Image> image, std::string address) {
    // An image without a picture is drawn as a plain area. Hide it as long as it may get a picture.
    if (!image->GetSprite()) image->SetEnabled(false);
    while (!CanLoadNow(address)) {
        co_await Engine::RealSeconds{0.2};   // CanLoadNow() is too slow to be called in each frame
        const bool isStillWanted = image && IsAwaiting(*image, address);   // false if `image` has to show another picture by now
        if (!isStillWanted) co_return;
    }
    // Not every skin has a picture for this place. Without one, the image looks as it does in offers without a skin.
    const bool hasSkinPicture = DataFramework::Get<AddressableManager>()->HasKey(address);
    if (!hasSkinPicture) image->SetEnabled(true);
    ShowSkinPicture(image, address);   // doesn't change the image if there is no such picture
}

}  // namespace

// Each offer can have its own look, its "skin", with pictures that are downloaded. Shows such a picture in `image`. If that isn't
// possible yet, for example without a network, shows it later.
void ShowSkinPicture(const Engine::Handle<Engine::Image>& image, const std::string& address) {
    const auto manager = DataFramework::Get<ZuzivazAddressableManager>();
    if (!image) return;
    if (!CanLoadNow(address)) {
        awaited[&*image] = address;   // replaces a picture that the image was waiting for until now
        manager->StartRoutine(ShowWhenLoadable(image, address));
        return;
    }
    awaited.erase(&*image);
    const bool hasSkinPicture = manager->HasKey(address);   // otherwise, the image keeps the picture that it has
    if (hasSkinPicture) manager->LoadOnImage(address, image);
}

}  // namespace Corvex
