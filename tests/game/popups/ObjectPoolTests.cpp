#include "game/popups/pool/ObjectPool.h"

#include <gtest/gtest.h>

#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "game/popups/messages/PopupMessage.h"

namespace Corvex::Zuzivaz {

TEST(ObjectPool, ObjectsArePreloadedLentAndReturned) {
    const auto original = Engine::Templates::Parse(R"(
        <object name="Pool">
          <ObjectPool><objectPoolData>
            <item template="@PopupMessage" preloadAmount="2"/>
            <item template="@PopupYesNo" preloadAmount="0"/>
          </objectPoolData></ObjectPool>
        </object>)");
    auto& pool = *Engine::SceneObject::Instantiate(*original).GetComponent<ObjectPool>();
    std::vector<float> progress;
    for (auto copies = pool.PrewarmPool(); copies.Advance();) {
        progress.push_back(copies.GetCurrent());
        Engine::World::Get().Step(0.1);   // OnStart() runs now, and must not create more copies
    }
    EXPECT_EQ(progress, (std::vector<float>{0.25, 0.5, 0.75, 1, 1}));
    EXPECT_EQ(pool.GetTransform().GetChildCount(), 4);

    const auto first = pool.GetPoolObjectIfExist<PopupMessage>();
    EXPECT_FALSE(first->GetObject().IsActive());
    pool.GetPoolObjectIfExist<PopupMessage>();
    pool.GetPoolObjectIfExist<PopupMessage>();
    EXPECT_FALSE(pool.GetPoolObjectIfExist<PopupMessage>());
    pool.ReturnPoolObject(*first);
    pool.ReturnPoolObject(*first);   // returning an object twice has no effect
    EXPECT_EQ(pool.GetPoolObjectIfExist<PopupMessage>(), first);
    EXPECT_FALSE(pool.GetPoolObjectIfExist<PopupMessage>());
}

}  // namespace Corvex::Zuzivaz
