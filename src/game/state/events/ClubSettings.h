#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "game/backend/LambdaCallbacks.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/settings/SettingTimestamp.h"
#include "game/foundation/settings/SettingsGenericList.h"

namespace Corvex {

class UserSettings;
struct UserProfile;

namespace Clubs {
enum class ClubMemberState;
struct BasicClubProfile;
struct ClubChatMessage;
struct ClubData;
struct ClubMemberProfile;
struct PrivateClubProfile;
struct UserClubProfile;
}  // namespace Clubs

// The player's club, as the backend last told of it, and the little that is saved beside. Everything that shows the club
// asks here, listens to clubInfoUpdated, and asks for newer answers:
//
//     if (const auto club = player.GetClubSettings().GetClubProfile()) ShowMembers(club->clubMembers);
class ClubSettings : public Setting<> {
public:
    using Club = std::shared_ptr<Clubs::PrivateClubProfile>;

    explicit ClubSettings(UserSettings& userSettings);

    // Whether clubs are open to the player at all, and from which level on.
    bool HasClubsAccess() const;
    bool IsOverMinClubLevel() const;
    std::int64_t GetMinClubLevelNumber() const;

    Club GetClubProfile() const { return club; }   // none outside of clubs; each answer brings a new one
    bool IsInClub() const { return club != nullptr; }
    bool GetWasInClub() const { return wasInClub.GetValue(); }   // before the latest answer
    std::string GetClubId() const;
    std::string GetClubName() const;

    const Clubs::ClubMemberProfile* FindMember(const std::string& userId) const;   // of the present answer
    Clubs::ClubMemberState GetMyUserRole() const;
    bool IsLeader() const;   // or his deputy

    // How players are called here, to be shown as plain text. Members bear the names by which the club knows them.
    std::string GetUserName(const std::string& cognitoId, const std::string& fallbackName) const;
    std::string GetUserName(const UserProfile& user) const;
    std::string GetUserName(const Clubs::UserClubProfile& user) const;

    // Asks the backend for the club. Within five seconds the last answer is told again. RefreshNow always asks.
    void GetUpdatedClubInformation(const LambdaFailureHandler& onFailure = {});
    void RefreshNow();
    // What the player did changed his club, or took him out of it. An answer that was asked for before counts no more.
    void HandleNewUsersClub(Club usersClub);
    void ChangeClub(const std::function<void(Clubs::PrivateClubProfile& club)>& change);   // before the next answer shows it
    void DropEarlierAnswers() { ++changes; }

    // He founds a club, or changes his own, and pays once that is done. What he has ordered is saved before it is sent: if
    // its answer gets lost, or the game is killed meanwhile, it was done if the next news show the club like this.
    void PlaceOrder(const Clubs::ClubData& newClub, int price, bool isFounding);
    void PayForOrder();        // the backend has answered
    void LeaveOrderToNews();   // it hasn't, or refuses
    Engine::Event<> clubInfoUpdated;

    // Joins a club, or tells why not. Nobody is called back for what the game itself refuses.
    CommandLibrary::CommandEnumerator TryToJoinClub(std::shared_ptr<const Clubs::BasicClubProfile> clubProfile,
                                                    std::function<void(Club)> onJoinSuccess,
                                                    std::function<void(bool succeeded)> onJoinProcessEnded);

    // What the player has to see of it is shown by a screen above, which listens, and gives back a command that ends when
    // he is done with it.
    struct JoinDialog {
        std::string refusal;                                              // translated; or
        std::shared_ptr<const Clubs::BasicClubProfile> closedClub = {};   // one that wants to be asked
        std::function<void(bool succeeded)> onJoinProcessEnded = {};
        CommandLibrary::CommandDelegate show = {};
    };
    Engine::Event<JoinDialog&> joinDialogNeeded;
    Engine::Event<const ComposedErrorCode&> joinRefused;         // by the backend, or by its silence

    PROPERTY(std::int64_t, LastMessageSeenTimestamp, lastMessageSeenTimestamp)
    bool IsNewMessage(const Clubs::ClubChatMessage& chatMessage) const;
    Setting<bool>& GetChatEnabled() { return chatEnabled; }   // whether others are heard
    double GetHelpRequestSecondsLeft() const { return helpRequestCooldownEndTimestamp.GetSecondsLeft(longestHelpPause); }
    void SetHelpRequestSecondsLeft(double seconds) { helpRequestCooldownEndTimestamp.SetSecondsLeft(seconds); }

    // What the player did for goods, while no answer has come: the backend may count it as done, yet he has nothing.
    bool IsOwed(const std::string& deed) const;
    void SetOwed(const std::string& deed, bool isOwed);

private:
    static constexpr std::int64_t cooldownSecondsUntilNextRequest = 5;
    static constexpr std::chrono::days longestHelpPause{1};   // the backend says how long it is

    void TakeFromConfiguration();
    void Install(Club usersClub);
    bool HasOrder() const { return !orderedClub.GetValue().empty(); }
    void SettleOrder();
    void Ask(const LambdaFailureHandler& onFailure);
    bool IsOutdated(int askedAt, const LambdaFailureHandler& onFailure);
    CommandLibrary::CommandDelegate Show(JoinDialog dialog);

    UserSettings& userSettings;
    Setting<std::int64_t> lastMessageSeenTimestamp{"lastMessageSeenTimestamp", 0};
    Setting<std::string> readClubId{"readClubId", ""};   // whose messages that counts: at a start nobody knows yet that he is a member
    Setting<bool> wasInClub{"wasInClub", false};
    Setting<bool> chatEnabled{"chatEnabled", true};
    SettingTimestamp helpRequestCooldownEndTimestamp{"HelpRequestCooldownEndTimestamp", 0};
    SettingsGenericList<std::string> owedDeeds{"owedDeeds"};
    Setting<std::string> orderedClub{"orderedClub", ""};   // the JSON of its data; empty: none is open
    Setting<int> orderPrice{"orderPrice", 0};
    Setting<bool> isOrderToFound{"isOrderToFound", false};

    Club club;
    bool isOrderUnderWay = false;   // its own answer settles it
    std::int64_t lastRequestAt = 0;
    bool isWaitingForResponse = false;
    int changes = 0;   // that the player made
    int changesBeforeConfiguration = 0;   // when the latest one was asked for
};

}  // namespace Corvex
