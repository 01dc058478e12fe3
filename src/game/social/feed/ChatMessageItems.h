#pragma once

#include <map>
#include <string>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/content/PlayerImage.h"
#include "game/popups/profile/UserItem.h"
#include "game/social/feed/FetchableItem.h"

namespace Corvex::Zuzivaz {

class ChatMessageItem : public FetchableItemOf<Clubs::ClubChatMessage> {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    Engine::Handle<Engine::Text> messageText;
};

// A chat message from a member.
class UserChatMessageItem : public ChatMessageItem {
public:
    // Fits the height to the text. Returns by how much the height has changed.
    float ResizeTextHeight();

    void Describe(Engine::Fields& fields) override;

protected:
    void Show(Clubs::ClubChatMessage& message) override;

private:
    static constexpr float MessageHeight = 100;   // height without the text

    Engine::SpriteRef myMessageSprite, friendMessageSprite;
    Engine::Handle<Engine::Image> bubble;
    Engine::Handle<Engine::Text> nameText, dateText;
    Engine::Handle<UI::PlayerImage> playerImage;
};

// A message about something that has happened in the club.
class GenericChatMessageItem : public ChatMessageItem {
public:
    // Returns the message as rich text. There are two formats: a translation key with a list of players, or plain text
    // that contains players in braces, such as {"id": "…", "name": "…"}.
    static std::string ConvertSystemMessage(const Clubs::ClubChatMessage& message);

protected:
    void Show(Clubs::ClubChatMessage& message) override;
};

// Announces that a member has reached the end-of-content map.
class EOCEntryChatMessageItem : public ChatMessageItem {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void Show(Clubs::ClubChatMessage& message) override;

private:
    Engine::Handle<UI::PlayerImage> playerImage;
};

// Announces that a member has won an end-of-content tournament.
class EOCWinChatMessageItem : public ChatMessageItem {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void Show(Clubs::ClubChatMessage& message) override;

private:
    Engine::Handle<UI::PlayerImage> playerImage;
    Engine::Handle<Engine::Text> userNameText, scoreText;
};

class EOCRunnerUserItem : public RankedUserItem<RankingUserProfile> {
public:
    void SetLeagueUserProfile(const RankingUserProfile& eocProfile, bool showSeparator);
    bool RefreshUserProfile() override;

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> separator;
};

// Lists the members' results in an end-of-content tournament.
class EOCEndChatMessageItem : public ChatMessageItem {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void Show(Clubs::ClubChatMessage& message) override;

private:
    static constexpr float heightWithoutRows = 115;

    Engine::Handle<EOCRunnerUserItem> runnerTemplate;
    Engine::Handle<Engine::Transform> runnersParent;
    std::map<std::string, Engine::Handle<EOCRunnerUserItem>> userItems;
};

}  // namespace Corvex::Zuzivaz
