#include "game/social/feed/ChatMessageItems.h"

#include <optional>

#include "engine/core/ParseJson.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/text/SpriteAssetExtensions.h"

namespace Corvex::Zuzivaz {

using Clubs::ClubChatMessage;
using Clubs::UserChatMessageProfile;
using Engine::Text;

REGISTER_COMPONENT(UserChatMessageItem)
REGISTER_COMPONENT(GenericChatMessageItem)
REGISTER_COMPONENT(EOCEntryChatMessageItem)
REGISTER_COMPONENT(EOCWinChatMessageItem)
REGISTER_COMPONENT(EOCRunnerUserItem)
REGISTER_COMPONENT(EOCEndChatMessageItem)

namespace {

// Distances from the edges of the feed. besidePicture leaves room for the picture of the message's sender.
constexpr float nearSide = 14, besidePicture = 122;

ClubSettings& GetClubs() { return GetPlayer().GetSettings().GetClubSettings(); }

// Returns the name as rich text.
std::string NameOf(const std::string& id, const std::string& name) { return Text::Escape(GetClubs().GetUserName(id, name)); }
std::string NameOf(const UserChatMessageProfile& user) { return NameOf(user.id, user.name); }

struct SystemChatMessageInternalJson {
    std::string id, name;
};

// Reads a player who is mentioned in a message, for example {"id": "42", "name": "Ann"}. Returns nothing if the text isn't a
// player.
std::optional<SystemChatMessageInternalJson> ReadMentionedPlayer(std::string_view json) {
    try {
        SystemChatMessageInternalJson player;
        Engine::ReadJson(Engine::ParseJson(json), player);
        return player;
    } catch (const Engine::JsonError&) {
        return std::nullopt;
    }
}

// The server's messages to a club can mention players: `{"id": "42", "name": "Ann"} has joined`. Returns the text that members see,
// with the players' names: `Ann has joined`.
std::string ReplaceReferences(std::string_view message) {
    std::string shownText;
    while (true) {
        const auto open = message.find('{'), close = message.find('}', open);
        if (close == std::string_view::npos) break;   // no more players are mentioned
        const auto player = ReadMentionedPlayer(message.substr(open, close - open + 1));
        if (!player) break;   // the braces are an ordinary part of the text, so the rest of the message is shown unchanged
        shownText += Text::Escape(message.substr(0, open)) + NameOf(player->id, player->name);
        message.remove_prefix(close + 1);   // `message` is now the part behind the player
    }
    return shownText + Text::Escape(message);
}

}  // namespace

void ChatMessageItem::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, messageText); }

// --- Members

void UserChatMessageItem::Describe(Engine::Fields& fields) {
    ChatMessageItem::Describe(fields);
    LIST_FIELDS(fields, myMessageSprite, friendMessageSprite, bubble, nameText, dateText, playerImage);
}

// Shows a message with the picture of its author. The player's own messages are on the right.
void UserChatMessageItem::Show(ClubChatMessage& message) {
    const bool isMine = IsMe(message.ownerId);
    dateText->SetText(Extension::Int64Extension::AsTimeAgo(message.timestamp));
    messageText->SetPlainText(message.message);
    nameText->SetPlainText(GetClubs().GetUserName(message.ownerId, ""));
    playerImage->SetProfile(message.ownerId, GetClubs().GetClubProfile().get());
    PlaceOnSide(playerImage->GetTransform(), isMine, nearSide);

    bubble->SetSprite(isMine ? myMessageSprite : friendMessageSprite);
    Engine::Transform& area = bubble->GetTransform();
    area.SetOffsets({isMine ? nearSide : besidePicture, area.GetOffsetMin().y},
                    {isMine ? -besidePicture : -nearSide, area.GetOffsetMax().y});
    ResizeTextHeight();
}

float UserChatMessageItem::ResizeTextHeight() {
    const float before = GetTransform().GetSize().y;
    GetTransform().SetHeight(messageText->GetPreferredSize(messageText->GetTransform().GetSize().x).y + MessageHeight);
    return GetTransform().GetSize().y - before;
}

// --- Messages about the club

// Returns the text of a message from the game. The message is either the key of a translation, which has placeholders for the
// players' names, or a text that contains references to players.
std::string GenericChatMessageItem::ConvertSystemMessage(const ClubChatMessage& message) {
    const std::string format = Translate(message.message);
    if (format == message.message) return ReplaceReferences(message.message);   // not a translation key
    std::vector<std::string> names;
    for (const UserChatMessageProfile& user : message.users) names.push_back(NameOf(user));
    return Extension::StringExtensions::Fill(format, names);
}

void GenericChatMessageItem::Show(ClubChatMessage& message) { messageText->SetText(ConvertSystemMessage(message)); }

// --- End-of-content tournament

void EOCEntryChatMessageItem::Describe(Engine::Fields& fields) {
    ChatMessageItem::Describe(fields);
    LIST_FIELDS(fields, playerImage);
}

// Announces that a member has reached the Lantern Festival (EOC: end of content).
void EOCEntryChatMessageItem::Show(ClubChatMessage& message) {
    if (message.users.empty()) return;
    const UserChatMessageProfile& user = message.users.front();
    playerImage->SetProfile(user.id, GetClubs().GetClubProfile().get());
    messageText->SetText(Translate("club_msg_enterEOC", "<size=130%><b>" + NameOf(user) + "</b></size>"));
}

void EOCWinChatMessageItem::Describe(Engine::Fields& fields) {
    ChatMessageItem::Describe(fields);
    LIST_FIELDS(fields, playerImage, userNameText, scoreText);
}

// Announces the member who has won the tournament, with their score.
void EOCWinChatMessageItem::Show(ClubChatMessage& message) {
    if (message.users.empty()) return;
    const UserChatMessageProfile& user = message.users.front();
    playerImage->SetProfile(user.id, GetClubs().GetClubProfile().get());
    userNameText->SetText(NameOf(user));
    scoreText->SetText(
        SpriteAssetExtensions::AsAssetString(std::to_string(user.data.score.value_or(0)), SpriteAsset::EOCScore, /*inFront=*/true));
}

void EOCRunnerUserItem::Describe(Engine::Fields& fields) {
    RankedUserItem::Describe(fields);
    LIST_FIELDS(fields, separator);
}

void EOCRunnerUserItem::SetLeagueUserProfile(const RankingUserProfile& eocProfile, bool showSeparator) {
    SetUserProfile(eocProfile, eocProfile.rank);
    separator->SetActive(showSeparator);
}

bool EOCRunnerUserItem::RefreshUserProfile() {
    if (!RankedUserItem::RefreshUserProfile()) return false;
    levelText->SetText(std::to_string(userProfile.score));
    return true;
}

void EOCEndChatMessageItem::Describe(Engine::Fields& fields) {
    ChatMessageItem::Describe(fields);
    LIST_FIELDS(fields, runnerTemplate, runnersParent);
}

// Announces that a tournament at the Lantern Festival has ended (EOC: end of content). Lists the results of all members who took
// part, the "runners".
void EOCEndChatMessageItem::Show(ClubChatMessage& message) {
    for (std::size_t i = 0; i < message.users.size(); ++i) {
        const UserChatMessageProfile& user = message.users[i];
        auto& row = userItems[user.id];
        const bool isNew = !row;   // false if the chat has shown this message before, and is only being updated
        if (isNew) row = Engine::SceneObject::Instantiate(runnerTemplate, runnersParent.Get());
        const bool isLast = i + 1 == message.users.size();
        row->SetLeagueUserProfile(user.data.leagueUserProfile.value_or(RankingUserProfile()), /*showSeparator=*/!isLast);
        row->GetObject().SetActive(true);
    }
    const float rowHeight = runnerTemplate->GetTransform().GetSize().y;
    GetTransform().SetHeight(rowHeight * message.users.size() + heightWithoutRows);
}

}  // namespace Corvex::Zuzivaz
