#pragma once

#include <string>

namespace engine {

// The checkout that this was built from, with assets/ and server/. CMakeLists.txt writes it.
std::string sourceDir();

}  // namespace engine
