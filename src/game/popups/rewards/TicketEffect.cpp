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

namespace {

constexpr double autoCloseDelay = 3;   // seconds

}  // namespace

void TicketEffect::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, ticket, touchMe, rays);
}

void TicketEffect::PassTicket(Engine::SpriteRef picture, Engine::Vector2 screenPlace,
                              std::function<void()> newEndAction) {
    ticket->SetSprite(std::move(picture));
    start = screenPlace;
    endAction = std::move(newEndAction);
}

void TicketEffect::OnEnable() {
    touchMe->SetAlpha(0);
    rays->SetActive(false);
    blockButton = true;
    Commands::RunOn(Lift(), *this);
}

CommandEnumerator TicketEffect::Lift() {
    Engine::Transform& place = ticket->GetTransform();
    place.SetPosition(Engine::Vector3(PopupManager::GetInstance().GetPopupCamera()->ScreenToWorld(start)));
    place.SetLocalScale(Engine::Vector3(0.5f));
    co_yield Commands::PlayAudio(SoundEffectType::AddSouvenire);
    co_yield Commands::Parallel(Commands::ScaleTo(place, 1, 0.35, Ease::OutBack(0.5)),
                                Commands::MoveToSeparateEaseLocal(place, {0, 40, 0}, 0.3, Ease::InSin(), Ease::OutSin()));
    rays->SetActive(true);
    co_yield Commands::AlphaTo(touchMe, 1, 0.6);
    blockButton = false;
    co_yield Commands::WaitForSeconds(autoCloseDelay);
    ClosePU();
}

void TicketEffect::ClosePU() {
    if (std::exchange(blockButton, true)) return;
    if (const auto action = std::exchange(endAction, nullptr)) action();
    Close();
}

}  // namespace Corvex::Zuzivaz
