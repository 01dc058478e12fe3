#include "game/maps/friends/FriendsOnSign.h"

#include <utility>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/world/GenericSign.h"

namespace Corvex {

REGISTER_COMPONENT(FriendsOnSign)

void FriendsOnSign::Describe(Engine::Fields& fields) { AUTHORED(fields, tagTemplate); }

void FriendsOnSign::OnStart() {
    const auto facebook = DataFramework::Get<FBHandler>();
    facebook->friendsUpdated.Add(this, &FriendsOnSign::Show);
    Show(facebook->GetFriends());
}

void FriendsOnSign::Show(const std::vector<FBHandler::Friend>& friends) {
    constexpr std::size_t maxFriends = 5;
    const int city = GetComponentInParent<GenericSign>()->GetId();
    for (const auto& tag : std::exchange(tags, {})) tag->GetObject().DestroyImmediately();
    for (const auto& user : friends) {
        if (user->GetProgressIndices().worldIndex != city || tags.size() == maxFriends) continue;
        FBTag& tag = FBTag::CreateTag(*tagTemplate, user->GetPicture());
        tag.SetConnectedUser(user);
        tag.GetTransform().SetParent(&GetTransform(), false);
        tags.emplace_back(&tag);
    }
}

}  // namespace Corvex
