#include "game/maps/friends/FriendsOnSign.h"

#include <utility>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/maps/world/GenericSign.h"

namespace Corvex {

REGISTER_COMPONENT(FriendsOnSign)

void FriendsOnSign::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, pictureTemplate); }

void FriendsOnSign::OnStart() {
    const auto facebook = DataFramework::Get<FBHandler>();
    facebook->friendsUpdated.Add(this, &FriendsOnSign::Show);
    Show(facebook->GetFriends());
}

// Shows on a city's sign which friends are playing in that city.
void FriendsOnSign::Show(const std::vector<FBHandler::Friend>& friends) {
    constexpr std::size_t maxPictures = 5;
    const int city = GetComponentInParent<GenericSign>()->GetId();
    const auto oldPictures = std::exchange(pictures, {});
    // Destroy() would only remove the pictures at the end of the frame, and the new ones would first be placed beside them.
    for (const auto& picture : oldPictures) picture->GetObject().DestroyImmediately();
    for (const auto& user : friends) {
        const bool isInCity = user->GetCurrentLevel().worldIndex == city;
        if (!isInCity || pictures.size() == maxPictures) continue;
        FBTag& picture = FBTag::CreateTag(*pictureTemplate, user->GetPicture());
        picture.SetConnectedUser(user);   // if the friend changes their picture, the sign shows the new one
        picture.GetTransform().SetParent(&GetTransform(), /*keepWorldPlace=*/false);
        pictures.emplace_back(&picture);
    }
}

}  // namespace Corvex
