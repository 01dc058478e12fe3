#include "game/social/feed/ChatMessageItems.h"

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

// Returns the position of the brace that ends the JSON object at `open`. Braces in quotes don't count, because a player's name may
// contain them. The object never contains other objects.
std::size_t FindClosingBrace(std::string_view text, std::size_t open) {
    bool isInQuotes = false;
    for (std::size_t i = open; i < text.size(); ++i) {
        if (text[i] == '\\') {
            ++i;   // skips an escaped character, such as a quote in a name
        } else if (text[i] == '"') {
            isInQuotes = !isInQuotes;
        } else if (text[i] == '}' && !isInQuotes) {
            return i;
        }
    }
    return text.npos;
}

// Messages of the game can mention players, in the form {"id": "…", "name": "…"}. Replaces these references with the players'
// names. If other braces appear, they and the rest of the message are shown unchanged.
std::string ReplaceReferences(std::string_view message) {
    std::string text;
    while (true) {
        const auto open = message.find('{'), close = FindClosingBrace(message, open);
        if (close == std::string_view::npos) break;
        SystemChatMessageInternalJson user;
        try {
            Engine::ReadJson(Engine::ParseJson(message.substr(open, close - open + 1)), user);
        } catch (const Engine::JsonError&) {
            break;   // these braces don't contain a reference
        }
        text += Text::Escape(message.substr(0, open)) + NameOf(user.id, user.name);
        message.remove_prefix(close + 1);   // never searches in the inserted name, which may contain braces
    }
    return text + Text::Escape(message);
}

}  // namespace

void ChatMessageItem::Describe(Engine::Fields& fields) { AUTHORED(fields, messageText); }

// --- Members

void UserChatMessageItem::Describe(Engine::Fields& fields) {
    ChatMessageItem::Describe(fields);
    AUTHORED(fields, myMessageSprite, friendMessageSprite, bubble, nameText, dateText, playerImage);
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
    AUTHORED(fields, playerImage);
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
    AUTHORED(fields, playerImage, userNameText, scoreText);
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
    AUTHORED(fields, separator);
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
    AUTHORED(fields, runnerTemplate, runnersParent);
}

// Lists the results of all members who took part in the tournament. The item is as high as the list.
void EOCEndChatMessageItem::Show(ClubChatMessage& message) {
    for (std::size_t i = 0; i < message.users.size(); ++i) {
        const UserChatMessageProfile& user = message.users[i];
        auto& row = userItems[user.id];
        if (!row) row = Engine::SceneObject::Instantiate(runnerTemplate, runnersParent.Get());
        const bool isLast = i + 1 == message.users.size();
        row->SetLeagueUserProfile(user.data.leagueUserProfile.value_or(RankingUserProfile()), /*showSeparator=*/!isLast);
        row->GetObject().SetActive(true);
    }
    GetTransform().SetHeight(runnerTemplate->GetTransform().GetSize().y * message.users.size() + BaseSize);
}

}  // namespace Corvex::Zuzivaz
