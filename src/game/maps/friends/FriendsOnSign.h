#pragma once

#include <vector>

#include "game/logins/FBHandler.h"
#include "game/logins/FBTag.h"

namespace Corvex {

// Shows up to five friends who play in a city, on the city's sign. Touches pass through to the sign.
class FriendsOnSign : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;

private:
    void Show(const std::vector<FBHandler::Friend>& friends);

    Engine::Handle<Engine::SceneObject> pictureTemplate;
    std::vector<Engine::Handle<FBTag>> pictures;
};

}  // namespace Corvex
