#pragma once

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "services/partners/PartnerScreen.h"

namespace Services {

// What a browser would show, had the maker's pages a host.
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
