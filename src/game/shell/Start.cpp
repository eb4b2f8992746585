#include "game/shell/Start.h"

namespace shell {

void start() {}

}  // namespace shell
