#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "services/partners/PartnerScreen.h"

namespace Services {

// Stands in for the web browser. It only shows the page's address, because the game's website doesn't exist.
class WebPage : public PartnerScreen {
public:
    static constexpr const char* site = "https://lanternharbor.example/";

    static void Show(const std::string& url);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnBack() override { Close(); }

private:
    Engine::Handle<Engine::Text> address;
    Engine::Handle<Engine::Button> closeButton;
};

}  // namespace Services
