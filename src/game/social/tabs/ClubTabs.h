#pragma once

#include "game/widgets/tabs/Tab.h"
#include "game/widgets/tabs/TabToggle.h"

namespace Corvex::Zuzivaz {

// Join and Create are for players without a club, Chat and MyClub are for members.
enum class ClubTabType { Join, Create, Chat, MyClub };

constexpr bool IsForMembers(ClubTabType type) { return type >= ClubTabType::Chat; }

class ClubTab : public UI::Tab<ClubTabType> {};

class ClubTabToggle : public UI::TabToggle<ClubTabType> {
public:
    using TabToggle::UpdateActiveState;
    void UpdateActiveState(bool isUserInAClub) {
        GetToggle()->GetObject().SetActive(IsForMembers(GetType()) == isUserInAClub);
        TabToggle::UpdateActiveState();
    }
};

}  // namespace Corvex::Zuzivaz
