#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "game/backend/LambdaCallbacks.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/settings/SettingTimestamp.h"

namespace Corvex {

class UserSettings;
struct UserProfile;

namespace Clubs {
enum class ClubMemberState;
struct BasicClubProfile;
struct ClubChatMessage;
struct ClubMemberProfile;
struct PrivateClubProfile;
struct UserClubProfile;
}  // namespace Clubs

// The player's club, as last received from the backend, and a few settings. To show the club, read it here and listen to
// clubInfoUpdated. Call RequestUpdate() to request newer data.
//
//     if (const auto club = player.GetClubSettings().GetClubProfile()) ShowMembers(club->clubMembers);
class ClubSettings : public Setting<> {
public:
    using Club = std::shared_ptr<Clubs::PrivateClubProfile>;

    explicit ClubSettings(UserSettings& userSettings);

    // Whether the player can use clubs, and from which level on.
    bool HasClubsAccess() const;
    bool IsOverMinClubLevel() const;
    std::int64_t GetMinClubLevelNumber() const;

    Club GetClubProfile() const { return club; }   // null if the player has no club; each response replaces the object
    bool IsInClub() const { return club != nullptr; }
    bool GetWasInClub() const { return wasInClub.GetValue(); }   // true if the player was in a club before the latest response
    std::string GetClubId() const;
    std::string GetClubName() const;

    const Clubs::ClubMemberProfile* FindMember(const std::string& userId) const;   // valid until the next response
    Clubs::ClubMemberState GetMyUserRole() const;
    bool IsLeader() const;   // true for leaders and co-leaders

    // Returns a player's name as plain text. If the player is a member of the club, returns the name that the club has for them.
    std::string GetUserName(const std::string& cognitoId, const std::string& fallbackName) const;
    std::string GetUserName(const UserProfile& user) const;
    std::string GetUserName(const Clubs::UserClubProfile& user) const;

    // Requests the club from the backend. If the last request is less than 5 seconds old, no new request is sent, and listeners of
    // clubInfoUpdated get the club that is already known. RefreshNow() doesn't wait for these 5 seconds.
    void RequestUpdate(const LambdaFailureHandler& onFailure = {});
    void RefreshNow();
    // Call these when the player has changed, joined or left a club. Responses to earlier requests are then ignored.
    void HandleNewUsersClub(Club usersClub);
    void ChangeClub(const std::function<void(Clubs::PrivateClubProfile& club)>& change);   // only changes the copy on this device

    Engine::Event<> clubInfoUpdated;

    // Joins a club, or shows why that isn't possible. If the game refuses without asking the backend, no callback is called.
    CommandLibrary::CommandEnumerator TryToJoinClub(std::shared_ptr<const Clubs::BasicClubProfile> clubProfile,
                                                    std::function<void(Club)> onJoinSuccess,
                                                    std::function<void(bool succeeded)> onJoinProcessEnded);

    // Describes a dialog for the player. A screen in a higher layer listens to joinDialogNeeded, and sets `show` to a
    // command that ends when the player has closed the dialog.
    struct JoinDialog {
        std::string refusal;                                              // the translated reason, or empty
        std::shared_ptr<const Clubs::BasicClubProfile> closedClub = {};   // a club that the player has to ask for admission
        std::function<void(bool succeeded)> onJoinProcessEnded = {};
        CommandLibrary::CommandDelegate show = {};
    };
    Engine::Event<JoinDialog&> joinDialogNeeded;
    Engine::Event<const ComposedErrorCode&> joinRefused;         // the backend has refused, or hasn't responded

    PROPERTY(std::int64_t, LastMessageSeenTimestamp, lastMessageSeenTimestamp)
    bool IsNewMessage(const Clubs::ClubChatMessage& chatMessage) const;
    Setting<bool>& GetChatEnabled() { return chatEnabled; }   // false if the player doesn't want to see messages
    double GetHelpRequestSecondsLeft() const { return helpRequestCooldownEndTimestamp.GetSecondsLeft(maxHelpRequestCooldown); }
    void SetHelpRequestSecondsLeft(double seconds) { helpRequestCooldownEndTimestamp.SetSecondsLeft(seconds); }

private:
    static constexpr std::int64_t cooldownSecondsUntilNextRequest = 5;
    static constexpr std::chrono::days maxHelpRequestCooldown{1};   // upper limit; the backend sends the actual time

    void TakeFromConfiguration();
    void InvalidatePendingRequests();
    void SetClub(Club newClub);
    void RequestClub(const LambdaFailureHandler& onFailure);
    std::optional<std::string> FindReasonAgainstJoining(const Clubs::BasicClubProfile& clubProfile) const;
    CommandLibrary::CommandDelegate Show(JoinDialog dialog);

    UserSettings& userSettings;
    Setting<std::int64_t> lastMessageSeenTimestamp{"lastMessageSeenTimestamp", 0};
    // The club to which lastMessageSeenTimestamp belongs. Its ID has to be saved, because the player's club isn't
    // known yet when the game starts.
    Setting<std::string> readClubId{"readClubId", ""};
    Setting<bool> wasInClub{"wasInClub", false};
    Setting<bool> chatEnabled{"chatEnabled", true};
    SettingTimestamp helpRequestCooldownEndTimestamp{"HelpRequestCooldownEndTimestamp", 0};

    Club club;
    std::int64_t lastRequestAt = 0;
    bool isWaitingForResponse = false;
    int generation = 0;   // increased whenever the responses to earlier requests must be ignored
    bool isConfigurationOutdated = false;   // true if the club in the configuration that is on its way must be ignored
};

}  // namespace Corvex
