#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace Engine {
class InputField;
class Text;
}

namespace Corvex {

// Settings for measuring the seeds of a level. They are only saved here. The measuring is done by `tools/levels measure`.
class StageEditorSamplerPopup : public Engine::Component {
public:
    struct Config {
        int seedAmount = 100, minRound = 100;
        double tolerance = 0.01;
        int maxRound = 500;
    };

    void InsertData(const std::string& level);   // shows the name of the level
    void SaveConfig();   // does nothing if one of the inputs isn't a number
    static Config LoadSavedConfig();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::InputField> seedAmountInput, toleranceInput, minRoundInput, maxRoundInput;
    Engine::Handle<Engine::Text> how;
};

enum class SimpleEditorPopupEnum { None, EditorSampler };

class StageEditorPopup : public Engine::Component {
public:
    Engine::Handle<Engine::Component> Show(SimpleEditorPopupEnum popup);
    void ShowSampler(const std::string& level);
    void HideAll();

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<StageEditorSamplerPopup> editorSampler;
};

}  // namespace Corvex
