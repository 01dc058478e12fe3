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

// What a member says.
class UserChatMessageItem : public ChatMessageItem {
public:
    float ResizeTextHeight();   // to what he said; gives by how much it grew

    void Describe(Engine::Fields& fields) override;

protected:
    void Show(Clubs::ClubChatMessage& message) override;

private:
    static constexpr float MessageHeight = 100;   // around the text

    Engine::SpriteRef myMessageSprite, friendMessageSprite;
    Engine::Handle<Engine::Image> bubble;
    Engine::Handle<Engine::Text> nameText, dateText;
    Engine::Handle<UI::PlayerImage> playerImage;
};

// What happened in the club.
class GenericChatMessageItem : public ChatMessageItem {
public:
    // As markup. A message is a text's key and the players in it, or plain text with players between braces:
    // {"id": "…", "name": "…"}.
    static std::string ConvertSystemMessage(const Clubs::ClubChatMessage& message);

protected:
    void Show(Clubs::ClubChatMessage& message) override;
};

// A member has come to the sea behind the last city.
class EOCEntryChatMessageItem : public ChatMessageItem {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void Show(Clubs::ClubChatMessage& message) override;

private:
    Engine::Handle<UI::PlayerImage> playerImage;
};

// A member has won there.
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

// How the members did there, a row for each.
class EOCEndChatMessageItem : public ChatMessageItem {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void Show(Clubs::ClubChatMessage& message) override;

private:
    static constexpr float BaseSize = 115;

    Engine::Handle<EOCRunnerUserItem> runnerTemplate;
    Engine::Handle<Engine::Transform> runnersParent;
    std::map<std::string, Engine::Handle<EOCRunnerUserItem>> userItems;
};

}  // namespace Corvex::Zuzivaz
