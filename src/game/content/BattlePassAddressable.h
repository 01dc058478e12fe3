#pragma once

#include <vector>

#include "engine/core/Enum.h"
#include "game/content/AddressableManager.h"

namespace Corvex {

// Pictures of a city pass. Each skin of a city pass replaces some of them.
enum class BattlePassAddressableImgType {
    StationActive1, StationActive2, StationActive3, StationActive4, StationInactive1, StationInactive2, StationInactive3,
    StationInactive4, TopMeterFront, TopMeterBack, BackgroundHighlight, BackgroundSeparation, MeterConnectionBack,
    StationStart, CityPassCurrency, TopPanel, LoadingBarPanel, Tracks, RewardPanelRegular, RewardPanelVIP, TicketRegular,
    TicketVIP, TopBanner, BackgroundTitle, GiftBoxLid, GiftBoxBottom, GiftBoxLidStandard, GiftBoxBottomStandard,
    PopupBannerIlluFront, PopupBannerIlluBack, IntroPopupIllustration, ReminderPopupIllustration, BuyPopupIllustration,
    BannerTextImage, RewardPanelFinal, EnterButton, EnterButtonBack, EnterButtonProgress, UnderButtonImgFree,
    UnderButtonImgGold, UnderButtonImgFinal, UnderButtonImgFreeBack, UnderButtonImgGoldBack, UnderButtonImgFinalBack,
    UnderButtonImgSwitchable, TopPanelDecoration, TopPanelDecorationBack, ProgressBarDecoration, ProgressBarDecorationBack,
    WiderTrack, WiderMeterConnectionBack, UnderButtonImgFinalBackV2, TopPanelDecorationV2, ShuffleVIPTicket, ShopSkin
};

class BattlePassAddressable : public BaseAddressable {
public:
    using ImgType = BattlePassAddressableImgType;

    explicit BattlePassAddressable(const std::string& skin) : BaseAddressable("BattlePass/" + skin) {}

    std::string GetSpriteAddressKey(ImgType type) const { return baseAddress + '/' + Engine::ToName(type) + ".png"; }
    std::vector<ImgType> GetAvailableKeys(const AddressableManager& manager) const;   // pictures that this skin replaces
    void GetSpriteAsync(AddressableManager& manager, ImgType type, ContentLoaded<Engine::Sprite> callback,
                        ContentMissing errorCallback = {}, int retryCount = 0,
                        double timeout = AddressableManager::DefaultTimeout,
                        ContentHandleAvailable handleAvailableCallback = {}, ContentMissing noKeyAction = {}) const;
};

}  // namespace Corvex
