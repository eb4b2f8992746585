#pragma once
// Creates textures, atlases and skeletons from loaded files. On a device with little memory, the decoded image is freed
// once it is on the GPU. If such a device loses the graphics context, the files of all textures are loaded again, and
// the game is paused under a cover until this is done.
#include <functional>

#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/media/BitmapDataAtlas.h"
#include "platform/display/Skeleton.h"

namespace resources {

// Returns null and writes an error to the log if the file contains no image.
base::Ref<platform::Texture> makeTexture(const std::string& path, const loading::Content& picture);
base::Ref<media::BitmapDataAtlas> makeAtlas(
    const std::string& path, const loading::Content& picture, const loading::Content& xml);
// Reads the skeleton on a worker thread. `done` receives null if it can't be read.
void makeSkeleton(
    const std::string& path, const loading::Content& picture, const loading::Content& xml, const loading::Content& json,
    std::function<void(base::Ref<platform::SkeletonData>)> done);

bool hasLowMemory();
// Sets the functions that are called before lost textures are loaded again, and after the last one has been loaded.
void setRestoreCallbacks(std::function<void()> begin, std::function<void()> end);

}  // namespace resources
