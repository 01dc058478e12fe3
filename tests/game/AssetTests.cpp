#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/core/AuthoredJson.h"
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

// Loads all templates and scenes. Returns an error, with file and line, for everything that is missing or can't be read:
// references, component types, pictures, fields, animations, and objects or functions that a clip uses.
std::vector<std::string> FindErrors() {
    std::vector<std::string> errors;
    Log::SetPrinting(false);
    const int listener = Log::AddListener([&](auto& message, auto&, LogType type) {
        if (type != LogType::Log) errors.push_back(message);
    });
    std::string all;
    for (const std::string& path : Resources::List("templates", ".xml")) all += *Resources::ReadText(path);
    for (const std::string& name : Templates::GetNames()) {
        SceneObject& tree = Templates::Get(name);
        // Templates that other templates extend may lack objects that their clips use.
        const bool isExtended = all.find("extends=\"" + name + '"') != all.npos;
        if (!isExtended) PlayEveryState(tree);
    }
    for (const std::string& path : Resources::List("scenes", ".xml")) PlayEveryState(*Templates::Load(path));
    Material::Find("");   // the first call loads all materials
    Log::RemoveListener(listener);
    return errors;
}

TEST(Assets, TemplatesAndScenesOnlyReferToExistingAssets) { EXPECT_THAT(FindErrors(), testing::IsEmpty()); }

TEST(Assets, StoreDownloadHasAllAssetsThatItRefersTo) {
    const auto download = Resources::FindFolderBeside("download");
    ASSERT_TRUE(download) << "build the target 'download' first";
    Resources::SetFolders({*download / "assets"});
    EXPECT_THAT(FindErrors(), testing::IsEmpty());
}

constexpr const char* languages[] = {"en", "de", "fr", "es", "it", "pt-BR", "ru", "ja", "ko", "zh-CN", "zh-TW"};

std::map<std::string, std::string> ReadTexts(const std::string& language) {
    AuthoredJson authored;
    for (const std::string& path : Resources::List("texts/" + language, ".json")) {
        if (path.ends_with("names.json")) continue;   // names are the same in all languages
        authored.Read(path, *Resources::ReadText(path));
    }
    if (!authored.GetMistakes().empty()) throw std::runtime_error(authored.GetMistakes()[0]);
    return authored.Get();
}

// Placeholders must be the same, too. Plural forms may differ, but each language needs the form "_other".
TEST(Assets, EachTextIsTranslatedIntoAllLanguages) {
    const auto getPlaces = [](const std::string& text) {
        std::set<std::string> places;
        for (std::size_t at = 0; (at = text.find('{', at)) != text.npos; ++at) places.insert(text.substr(at, 3));
        return places;
    };
    const auto english = ReadTexts("en");
    for (const std::string language : languages) {
        const auto translated = ReadTexts(language);
        for (const auto& [key, text] : english) {
            if (key.ends_with("_one") && english.contains(key.substr(0, key.size() - 4) + "_other")) continue;
            const auto found = translated.find(key);
            if (found == translated.end()) ADD_FAILURE() << language << " lacks " << key;
            else EXPECT_EQ(getPlaces(found->second), getPlaces(text)) << language << ": " << key;
        }
    }
}

// Normal spaces would allow a line break between the word and the mark.
TEST(Assets, FrenchPunctuationHasNonBreakingSpaces) {
    for (const auto& [key, text] : ReadTexts("fr")) {
        for (const char* mark : {" !", " ?", " :", " ;", " %", " »", "« "}) {
            EXPECT_EQ(text.find(mark), text.npos) << key << ": " << text;
        }
    }
}

// Misspelled keys would appear on the screen.
TEST(Assets, TextsOfTemplatesAndScenesExist) {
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

TEST(Assets, TextsThatTheCodeUsesExist) {
    std::set<std::string> missing;
    for (const auto& file : std::filesystem::recursive_directory_iterator("src")) {
        if (file.path().extension() != ".cpp") continue;
        std::ifstream stream(file.path());
        const std::string code(std::istreambuf_iterator<char>(stream), {});
        constexpr std::string_view call = "Translate(\"";
        for (std::size_t at = 0; (at = code.find(call, at)) != code.npos;) {
            at += call.size();
            const std::size_t end = code.find('"', at);
            const std::string key = code.substr(at, end - at);
            const bool isWhole = code[end + 1] == ')' || code[end + 1] == ',';   // false if the code appends something to the key
            if (isWhole && Corvex::Translate(key) == key && Corvex::Translate(key + "_other") == key + "_other") {
                missing.insert(key);
            }
        }
    }
    EXPECT_THAT(missing, testing::IsEmpty());
}

// Returns true if the text fits, if necessary in its smallest size.
bool HasRoom(Text& text) {
    const Vector2 size = text.GetTransform().GetSize();
    if (size.x < 10 || size.y < 10) return true;   // the text is stretched, so its size is only known on the screen
    if (text.autoSize) text.SetFontSize(text.minSize);
    const Vector2 needed = text.GetPreferredSize(text.wraps ? size.x : 0);
    return needed.x <= size.x + 1 && needed.y <= size.y + text.GetFontSize() / 2;
}

TEST(Assets, TextsFitInEachLanguage) {
    std::vector<std::string> tooLong;
    for (const char* language : languages) {
        Corvex::SetTextLanguage(language);
        for (const std::string& name : Templates::GetNames()) {
            Templates::Get(name).ForEachInTree([&](SceneObject& each) {
                const auto text = each.GetComponent<Text>();
                if (!text) return;
                const std::string key = *static_cast<std::string*>(FieldList(*text).Find("text")->address);
                if (key.empty()) return;
                text->SetText(Corvex::Translate(key));
                if (!HasRoom(*text)) {
                    tooLong.push_back(fmt::format("{} {}/{}: {}", language, name, each.GetName(), text->GetText()));
                }
                text->SetKey(key);
            });
        }
    }
    Corvex::SetTextLanguage("en");
    EXPECT_THAT(tooLong, testing::IsEmpty());
}

}  // namespace
}  // namespace Engine
