#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace engine {

// How well a line ends between two letters.
enum class LineEnd : uint8_t {
  Never,   // only where a word alone is too wide
  Poor,    // inside a word of a language that writes without blanks
  Word,    // between words; in Japanese, between phrases
  Clause,  // after punctuation
};

// How well a line ends before each letter.
std::vector<LineEnd> lineEnds(std::u32string_view text);

}  // namespace engine
