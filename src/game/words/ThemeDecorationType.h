#pragma once

#include <string_view>

namespace Corvex {

// The parts of the interface that a theme can decorate. The first two belong to the title screen, all others to the menu.
// The pictures are named after the values, for example ThemeTitleScreenLogo.svg.
enum class ThemeDecorationType {
    TitleScreenBackground, TitleScreenLogo, RectangleButtonUnderlay, RectangleButtonOverlay, SquareButtonUnderlay,
    SquareButtonOverlay, MenuContainerUnderlay, BottomBarLeft, BottomBarRight, TopBarLeft, TopBarRight,
    CityPassBannerLeft, CityPassBannerRight, CityPassTopPanelLeft, CityPassTopPanelRight, CityPassLoadingBarPanelLeft,
    CityPassLoadingBarPanelRight, CityPassRewardButtonOverlay1, CityPassRewardButtonOverlay2,
    CityPassRewardButtonOverlayFix1, CityPassRewardButtonOverlayFix2, CityPassRewardButtonOverlay3
};

constexpr std::string_view GetDecorationScene(ThemeDecorationType type) {
    return type <= ThemeDecorationType::TitleScreenLogo ? "TitleScene" : "MenuScene";
}

}  // namespace Corvex
