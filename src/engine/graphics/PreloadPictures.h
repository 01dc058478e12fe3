#pragma once

namespace Engine {

class SceneObject;

// Starts to load the pictures of all images in a tree that will soon be shown. Skips inactive children.
void PreloadPictures(const SceneObject& tree);

}  // namespace Engine
