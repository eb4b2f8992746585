#pragma once
// Loaded files → textures, atlases, skeletons. In low-memory mode the copy in main memory is given up after the upload,
// and a lost graphics context reads the files again: the game stands still under a cover until all are back.
#include <functional>

#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/media/BitmapDataAtlas.h"
#include "platform/display/Skeleton.h"

namespace resources {

// None, and a line in the log, when the file held no picture.
base::Ref<platform::Texture> makeTexture(const std::string& path, const loading::Content& picture);
base::Ref<media::BitmapDataAtlas> makeAtlas(
    const std::string& path, const loading::Content& picture, const loading::Content& xml);
// The figure is read beside the main thread, and answered in a later turn.
void makeSkeleton(
    const std::string& path, const loading::Content& picture, const loading::Content& xml, const loading::Content& json,
    std::function<void(base::Ref<platform::SkeletonData>)> done);

bool lowMemory();
// What the game does while textures are read again, and when the last one is back.
void onRestore(std::function<void()> begin, std::function<void()> end);

}  // namespace resources
