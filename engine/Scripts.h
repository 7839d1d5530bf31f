#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace engine {

// What a text needs whose letters don't simply stand in a row.

// Its letters as they are drawn: Arabic ones in the form that they take beside their neighbours, without the
// signs for short vowels, and emoji without the ♀ or ♂ that only chooses among them.
std::u32string asDrawn(std::u32string letters);

// Which letter of a line stands first from the left, second, ...; empty where they stand as they are read.
std::vector<size_t> visualOrder(std::u32string_view line);

// How far above its usual place a letter stands, in parts of the size: Thai tones give way to vowels.
float riseOf(std::u32string_view line, size_t at);

// Half-width, full-width and ornate letters as the ordinary ones that a reader takes them for.
std::string plainForm(const std::string& text);
std::u32string plainForm(std::u32string_view letters);

}  // namespace engine
