#pragma once

#include <string_view>

namespace Corvex {

// What a theme dresses: first on the title, then in the menu. Their names are those of the pictures.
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
