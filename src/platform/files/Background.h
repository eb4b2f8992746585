#pragma once
// Slow work on worker threads, such as decoding an image.
#include <functional>

#include "base/Scope.h"

namespace platform {

// Runs `work` on a worker thread, and then `done` on the main thread. If several jobs run, their `done` functions are
// called in the order in which the jobs were started. `work` may create objects, but must not use any that the main
// thread has access to.
//
// `portion` is optional, and is for slow work that must run on the main thread, such as uploading textures. After
// `work`, each iteration of the main loop calls `portion` once, which does a small part and returns true when
// everything is complete. Then `done` is called.
void inBackground(
    const base::Life& life, std::function<void()> work, std::function<void()> done, std::function<bool()> portion = {});

// `Request` calls these functions, so that the main loop handles background work and requests together.
namespace background {
void deliver();  // runs the callbacks of finished work
bool isBusy();
void finish();  // waits for all work, but doesn't run the callbacks
void forgetAll();
}  // namespace background

}  // namespace platform
