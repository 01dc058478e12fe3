#include <filesystem>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/SceneObject.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/GameController.h"

namespace Corvex {

// Holds a level still, with or without its buttons, so that pictures of it can be taken.
class GameViewExtractor : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override { AUTHORED(fields, outputPath, gameController, uiObject, uiEnabled); }

protected:
    void OnCreate() override {
        Assertions::Assert::IsTrue(std::filesystem::exists(outputPath), "Directory.Exists(outputPath)");
        ASSERT_PRESENT(gameController, uiObject);
        if (gameController) gameController->SetEnabled(false);
        if (uiObject) uiObject->SetActive(uiEnabled);
    }

private:
    std::string outputPath;
    Engine::Handle<Zuzivaz::GameController> gameController;
    Engine::Handle<Engine::SceneObject> uiObject;
    bool uiEnabled = false;
};
REGISTER_COMPONENT(GameViewExtractor)

}  // namespace Corvex
