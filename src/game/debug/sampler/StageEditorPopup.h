#pragma once

#include <string>

#include "engine/scene/Component.h"

namespace Engine {
class InputField;
class Text;
}

namespace Corvex {

// How often the seeds of a level are to be played, until enough is known of them. The numbers last; here `tools/levels
// measure` does the work.
class StageEditorSamplerPopup : public Engine::Component {
public:
    struct Config {
        int seedAmount = 100, minRound = 100;
        double tolerance = 0.01;
        int maxRound = 500;
    };

    void InsertData(const std::string& level);   // which of them it is about
    void SaveConfig();   // unless one of them is no number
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
