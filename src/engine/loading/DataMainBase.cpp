/*
 * Supplies the configured entry limit to caches constructed without their own size.
 */
#include "engine/loading/DataMainBase.h"

#include "engine/config/ConfigDynamic.h"

namespace loading {

int Cache::defaultSize() { return config::ConfigDynamic::CLIENT_DATA_CACHE_SIZE; }

}  // namespace loading
