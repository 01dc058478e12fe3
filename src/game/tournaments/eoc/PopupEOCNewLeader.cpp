#include "game/tournaments/eoc/PopupEOCNewLeader.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/text/Text.h"
#include "game/audio/AudioController.h"
#include "game/content/PlayerImage.h"
#include "game/foundation/extensions/Translation.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupEOCNewLeader)
REGISTER_COMPONENT(NewLeaderAnimationHelper)

void PopupEOCNewLeader::Describe(Engine::Fields& fields) {
    PopupEOC::Describe(fields);
    AUTHORED(fields, oldLeaderImage, newLeaderImage, oldLeaderClubBadge, newLeaderClubBadge, animator, popupTitleText,
             oldLeaderName, newLeaderName, scoreText, particles);
}

void PopupEOCNewLeader::UpdatePopup(const PopupData& newData) {
    data = Expect<PopupEOCNewLeaderData>(newData);
    if (!data) return;
    animator->Rewind();
    popupTitleText->SetText(Translate(data->newLeader.IsMine() ? "pu_eocOvertake_leader_self" : "pu_eocOvertake_leader_other"));
    const auto show = [](const RankingUserProfile& leader, UI::PlayerImage& image, ClubBadge& badge, Engine::Text& name) {
        image.SetProfile(leader, nullptr, true);
        badge.GetObject().SetActive(true);
        badge.SetClubProfile(leader.clubProfile ? &*leader.clubProfile : nullptr, true);
        name.SetPlainText(GetPlayer().GetSettings().GetClubSettings().GetUserName(leader));
    };
    show(data->oldLeader, *oldLeaderImage, *oldLeaderClubBadge, *oldLeaderName);
    show(data->newLeader, *newLeaderImage, *newLeaderClubBadge, *newLeaderName);
    scoreText->SetText(EOCTournament::DescribeScore(data->oldLeader.score));
}

void PopupEOCNewLeader::OnEnable() {
    PopupEOC::OnEnable();
    particles->SetLocalScale(Engine::Vector3(1));
    StartRoutine(Overtake());
}

Engine::Routine PopupEOCNewLeader::Overtake() {
    co_await Engine::Seconds{0.75};
    animator->SetTrigger("Overtake");
    if (data) AudioController::GetInstance().PlayAudio(SoundEffectType::EOC_NewLeader, 1, data->newLeader.IsMine() ? 1 : 0);
}

void PopupEOCNewLeader::SetNewLeaderScoreText() {
    if (data) scoreText->SetText(EOCTournament::DescribeScore(data->newLeader.score));
}

void PopupEOCNewLeader::OnCloseAnimationStarted() {
    particles->SetLocalScale(Engine::Vector3(0));
    PopupEOC::OnCloseAnimationStarted();
}

void NewLeaderAnimationHelper::Describe(Engine::Fields& fields) {
    AUTHORED(fields, popup);
    fields.Method("SetNewLeaderScoreText", &NewLeaderAnimationHelper::SetNewLeaderScoreText);
}

}  // namespace Corvex::Zuzivaz
