#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/core/Json.h"
#include "engine/graphics/Material.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Fields.h"
#include "engine/scene/Templates.h"
#include "engine/text/Text.h"
#include "game/foundation/extensions/Translation.h"

namespace Engine {
namespace {

void PlayEveryState(SceneObject& tree) {
    tree.ForEachInTree([](SceneObject& each) {
        const auto animator = each.GetComponent<Animator>();
        if (!animator) return;
        const FieldList fields(*animator);
        const auto& name = *static_cast<std::string*>(fields.Find("animation")->address);
        const auto animation = name.empty() ? nullptr : Animation::Find(name);
        if (!animation) return;
        for (const auto& state : animation->states) animator->Play(state.name);
    });
}

// Loads all that authors wrote. Whatever is missing or can't be read is an error in the log, with its file and line: a
// reference, a component type, a picture, a field, an animation, what a clip moves and calls.
TEST(Assets, EverythingThatTemplatesAndScenesNameIsThere) {
    std::vector<std::string> errors;
    Log::SetPrinting(false);
    const int listener = Log::AddListener([&](auto& message, auto&, LogType type) {
        if (type != LogType::Log) errors.push_back(message);
    });
    std::string all;
    for (const std::string& path : Resources::List("templates", ".xml")) all += *Resources::ReadText(path);
    for (const std::string& name : Templates::GetNames()) {
        SceneObject& tree = Templates::Get(name);
        const bool isExtended = all.find("extends=\"" + name + '"') != all.npos;   // and may lack what its clips call
        if (!isExtended) PlayEveryState(tree);
    }
    for (const std::string& path : Resources::List("scenes", ".xml")) PlayEveryState(*Templates::Load(path));
    Material::Find("");
    Log::RemoveListener(listener);
    EXPECT_THAT(errors, testing::IsEmpty());
}

// And fill the same places. Names are the same everywhere.
TEST(Assets, TranslationsSayWhatTheEnglishTextsSay) {
    const auto getPlaces = [](const std::string& text) {
        std::set<std::string> places;
        for (std::size_t at = 0; (at = text.find('{', at)) != text.npos; ++at) places.insert(text.substr(at, 3));
        return places;
    };
    for (const std::string& path : Resources::List("texts/en", ".json")) {
        const std::string file = path.substr(path.rfind('/') + 1);
        if (file == "names.json") continue;
        const auto english = Json::parse(*Resources::ReadText(path));
        for (const std::string language : {"de", "ja", "ru"}) {
            const auto translated = Json::parse(Resources::ReadText("texts/" + language + '/' + file).value_or("{}"));
            for (const auto& [key, text] : english.items()) {
                EXPECT_EQ(getPlaces(translated.value(key, "{it is missing}")), getPlaces(text)) << language << ": " << key;
            }
        }
    }
}

// A misspelt key would show itself on the screen.
TEST(Assets, EveryTextThatATemplateNamesExists) {
    std::vector<std::string> missing;
    for (const char* folder : {"templates", "scenes"}) {
        for (const std::string& path : Resources::List(folder, ".xml")) {
            const std::string content = *Resources::ReadText(path);
            for (std::size_t at = 0; (at = content.find(" text=", at)) != content.npos;) {
                at += 7;
                const std::string text = content.substr(at, content.find(content[at - 1], at) - at);
                const bool isKey = text.find('_') != text.npos && text.find(' ') == text.npos;
                if (isKey && Corvex::Translate(text) == text) missing.push_back(path + ": " + text);
            }
        }
    }
    EXPECT_THAT(missing, testing::IsEmpty());
}

// Also when it has become as small as it may.
bool HasRoom(Text& text) {
    const Vector2 size = text.GetTransform().GetSize();
    if (size.x < 10 || size.y < 10) return true;   // it goes by the screen
    if (text.autoSize) text.SetFontSize(text.minSize);
    const Vector2 needed = text.GetPreferredSize(text.wraps ? size.x : 0);
    return needed.x <= size.x + 1 && needed.y <= size.y + text.GetFontSize() / 2;
}

TEST(Assets, TextsHaveRoomInEachLanguage) {
    std::vector<std::string> tooLong;
    for (const char* language : {"en", "de", "ja", "ru"}) {
        Corvex::SetTextLanguage(language);
        for (const std::string& name : Templates::GetNames()) {
            Templates::Get(name).ForEachInTree([&](SceneObject& each) {
                const auto text = each.GetComponent<Text>();
                if (!text) return;
                const std::string key = *static_cast<std::string*>(FieldList(*text).Find("text")->address);
                if (key.empty()) return;
                text->SetText(Corvex::Translate(key));
                if (!HasRoom(*text)) tooLong.push_back(fmt::format("{} {}/{}: {}", language, name, each.GetName(), text->GetText()));
                text->SetKey(key);
            });
        }
    }
    Corvex::SetTextLanguage("en");
    EXPECT_THAT(tooLong, testing::IsEmpty());
}

}  // namespace
}  // namespace Engine
