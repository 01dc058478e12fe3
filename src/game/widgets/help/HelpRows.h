#pragma once

#include <functional>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex::Zuzivaz {

// A title that shows and hides the rows below it.
class HelpRegionComponent : public Engine::Component {
public:
    // The action gets the index when the region was opened, and -1 when it was closed.
    void Init(const Engine::SpriteRef& sprite, const std::string& locTag, bool isOn, int index,
              std::function<void(int)> refreshAction);
    void AddObject(Engine::SceneObject& obj);
    void OnTogglePressed();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Toggle> toggle;
    Engine::Handle<Engine::Image> icon;
    Engine::Handle<Engine::Text> text;
    std::vector<Engine::Handle<Engine::SceneObject>> children;
    std::function<void(int)> refreshAction;
    int index = 0;
};

class HelpTextComponent : public Engine::Component {
public:
    enum class TextType { Default, Headline };

    void SetText(const std::string& plainText, TextType type);   // a line stays free below a paragraph

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> text;
    std::string defaultMaterial, headlineMaterial;   // letterings
};

class HelpImageComponent : public Engine::Component {
public:
    void SetImage(const Engine::SpriteRef& sprite);   // the row becomes as high as it

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Image> image;
};

}  // namespace Corvex::Zuzivaz
