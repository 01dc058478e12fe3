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
    // `onToggled` gets `index` when the region is opened, and -1 when it is closed.
    void Init(const Engine::SpriteRef& sprite, const std::string& textKey, bool isOpen, int index,
              std::function<void(int)> onToggled);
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
    std::function<void(int)> onToggled;
    int index = 0;
};

class HelpTextComponent : public Engine::Component {
public:
    enum class TextType { Default, Headline };

    void SetText(const std::string& plainText, TextType type);   // adds an empty line below normal text

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Text> text;
    std::string defaultMaterial, headlineMaterial;   // font styles
};

class HelpImageComponent : public Engine::Component {
public:
    void SetImage(const Engine::SpriteRef& sprite);   // also adjusts the height of the row

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Image> image;
};

}  // namespace Corvex::Zuzivaz
