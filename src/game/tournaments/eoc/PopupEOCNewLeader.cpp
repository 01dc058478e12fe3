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
    LIST_FIELDS(fields, oldLeaderImage, newLeaderImage, oldLeaderClubBadge, newLeaderClubBadge, animator, popupTitleText,
                oldLeaderName, newLeaderName, scoreText, particles);
}

// Shows the old and the new leader of the Lantern Festival's tournament. Either the player has taken the lead, or another player
// has overtaken them.
void PopupEOCNewLeader::UpdatePopup(const PopupData& newData) {
    data = Expect<PopupEOCNewLeaderData>(newData);
    if (!data) return;
    animator->Rewind();
    popupTitleText->SetText(Translate(data->newLeader.IsMine() ? "pu_eocOvertake_leader_self" : "pu_eocOvertake_leader_other"));
    const auto show = [](const RankingUserProfile& leader, UI::PlayerImage& image, ClubBadge& badge, Engine::Text& name) {
        image.SetProfile(leader, /*club=*/nullptr, /*canShowLaurelWreath=*/true);
        badge.GetObject().SetActive(true);
        badge.SetClubProfile(leader.clubProfile ? &*leader.clubProfile : nullptr, /*canShowLaurelWreath=*/true);
        name.SetPlainText(GetPlayer().GetSettings().GetClubSettings().GetUserName(leader));
    };
    show(data->oldLeader, *oldLeaderImage, *oldLeaderClubBadge, *oldLeaderName);
    show(data->newLeader, *newLeaderImage, *newLeaderClubBadge, *newLeaderName);
    // At the moment of overtaking, the animation calls SetNewLeaderScoreText().
    scoreText->SetText(EOCTournament::DescribeScore(data->oldLeader.score));
}

void PopupEOCNewLeader::OnEnable() {
    PopupEOC::OnEnable();
    particles->SetLocalScale(Engine::Vector3(1));
    StartRoutine(Overtake());
}

// Shows how the new leader of the tournament overtakes the old one.
Engine::Routine PopupEOCNewLeader::Overtake() {
    co_await Engine::Seconds{0.75};
    animator->SetTrigger("Overtake");
    if (!data) co_return;
    const int clip = data->newLeader.IsMine() ? 1 : 0;   // the second clip is for players who take the lead
    AudioController::GetInstance().PlayAudio(SoundEffectType::EOC_NewLeader, /*pitch=*/1, clip);
}

// Called by the animation, when the new leader overtakes the old one.
void PopupEOCNewLeader::SetNewLeaderScoreText() {
    if (data) scoreText->SetText(EOCTournament::DescribeScore(data->newLeader.score));
}

void PopupEOCNewLeader::OnCloseAnimationStarted() {
    particles->SetLocalScale(Engine::Vector3(0));
    PopupEOC::OnCloseAnimationStarted();
}

void NewLeaderAnimationHelper::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, popup);
    fields.AddMethod("SetNewLeaderScoreText", &NewLeaderAnimationHelper::SetNewLeaderScoreText);
}

}  // namespace Corvex::Zuzivaz
