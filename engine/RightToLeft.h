#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Arabic letters in the form that they take beside their neighbours; all others as they are.
std::u32string joined(std::u32string letters);

// Which letter of a line stands first from the left, second, ...; empty where they stand as they are read.
std::vector<size_t> visualOrder(std::u32string_view line);

}  // namespace engine
