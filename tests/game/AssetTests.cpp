#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Material.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Fields.h"
#include "engine/scene/Templates.h"

namespace Engine {
namespace {

void LoadAnimations(SceneObject& tree) {
    tree.ForEachInTree([](SceneObject& each) {
        const auto animator = each.GetComponent<Animator>();
        const Field* name = animator ? FieldList(*animator).Find("animation") : nullptr;
        if (name && !static_cast<std::string*>(name->address)->empty())
            Animation::Find(*static_cast<std::string*>(name->address));
    });
}

// Loads all that authors wrote. Whatever is missing or can't be read is an error in the log, with its file and line: a
// reference, a component type, a picture, a field, an animation.
TEST(Assets, EverythingThatTemplatesAndScenesNameIsThere) {
    std::vector<std::string> errors;
    Log::SetPrinting(false);
    const int listener = Log::AddListener([&](auto& message, auto&, LogType type) {
        if (type != LogType::Log) errors.push_back(message);
    });
    for (const std::string& name : Templates::GetNames()) LoadAnimations(Templates::Get(name));
    for (const std::string& path : Resources::List("scenes", ".xml")) LoadAnimations(*Templates::Load(path));
    Material::Find("");
    Log::RemoveListener(listener);
    EXPECT_THAT(errors, testing::IsEmpty());
}

}  // namespace
}  // namespace Engine
