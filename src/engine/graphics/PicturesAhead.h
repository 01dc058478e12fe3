#pragma once

namespace Engine {

class SceneObject;

// For what will soon be shown: a worker unpacks the pictures of these images meanwhile. Children that are put away are left out.
void LoadPicturesAhead(const SceneObject& tree);

}  // namespace Engine
