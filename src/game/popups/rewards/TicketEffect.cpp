#include "game/popups/rewards/TicketEffect.h"

#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupManager.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Popup::PopupManager;

REGISTER_COMPONENT(TicketEffect)

void TicketEffect::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, ticket, touchMe, rays);
}

// Sets what the popup shows: a gate's ticket, which moves from its place on the map (`newStartOnScreen`) to the middle of the
// screen. When the player then closes the popup, it calls `newOnClosing`.
void TicketEffect::SetTicket(Engine::SpriteRef picture, Engine::Vector2 newStartOnScreen, std::function<void()> newOnClosing) {
    ticket->SetSprite(std::move(picture));
    startOnScreen = newStartOnScreen;
    onClosing = std::move(newOnClosing);
}

void TicketEffect::OnEnable() {
    touchMe->SetAlpha(0);
    rays->SetActive(false);
    canClose = false;
    Commands::RunOn(Lift(), *this);
}

// Moves the ticket from its place on the map to the middle of the screen. Then a tap closes the popup.
CommandEnumerator TicketEffect::Lift() {
    Engine::Transform& ticketTransform = ticket->GetTransform();
    const auto start = PopupManager::GetInstance().GetPopupCamera()->ScreenToWorld(startOnScreen);
    ticketTransform.SetPosition(Engine::Vector3(start));
    ticketTransform.SetLocalScale(Engine::Vector3(0.5f));
    co_yield Commands::PlayAudio(SoundEffectType::AddSouvenire);
    co_yield Commands::Parallel(
        Commands::ScaleTo(ticketTransform, 1, 0.35, Ease::OutBack(0.5)),
        Commands::MoveToSeparateEaseLocal(ticketTransform, {0, 40, 0}, 0.3, Ease::InSin(), Ease::OutSin()));
    rays->SetActive(true);
    co_yield Commands::AlphaTo(touchMe, 1, 0.6);
    canClose = true;
}

// Called when the player taps.
void TicketEffect::ClosePopup() {
    if (!canClose) return;   // the ticket is still moving to the middle of the screen, or the popup is closing
    canClose = false;
    if (const auto continueOnMap = std::exchange(onClosing, nullptr)) continueOnMap();
    Close();
}

}  // namespace Corvex::Zuzivaz
