#pragma once

#include "engine/scene/Component.h"
#include "game/popups/framework/ILevelMap.h"

namespace Corvex {

// A map on which nothing happens by itself.
class EmptyMap : public Engine::Component, public Popup::ILevelMap {
public:
    static void Show();   // registers an EmptyMap for code that needs a map

    bool PlayCurrentLevel() override { return false; }
    CommandLibrary::Token Lock() override;
    bool IsInView() const override { return true; }
    void ReloadCity() override {}
    void RefreshDog() override {}
    bool IsMapPageSelected() const override { return true; }
    void ShowCity() override {}
    void TryShowEvents(bool) override {}
    void ScheduleNews() override {}
};

}  // namespace Corvex
