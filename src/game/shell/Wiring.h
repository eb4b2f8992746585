#pragma once

namespace shell {

// Lower modules can't include higher ones. Where they need one nevertheless, they call a function that is set here.
void wire();

}  // namespace shell
