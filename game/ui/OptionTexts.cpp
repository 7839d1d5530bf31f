/*
 * Turns an option string into text: readEffects splits it, and lineOf writes each effect by its
 * own game text. setTextOption lists them all, setTextOptionCut shortens the first two by their
 * measured width, and setTextMedalOption can write the bare values instead.
 */
#include "game/ui/OptionTexts.h"

#include "engine/Format.h"
#include "engine/Label.h"
#include "game/core/Texts.h"
#include "game/data/Records.h"

namespace game {

namespace {

// The game text of an effect says how its value is shown.
std::string lineOf(const Effect& effect) { return format(text(effect.key), effect.value); }

}  // namespace

std::string UtilManager::setTextOption(std::string_view options) {
  std::string lines;
  for (const Effect& effect : readEffects(options)) lines += (lines.empty() ? "▣ " : "\n▣ ") + lineOf(effect);
  return lines;
}

std::string UtilManager::setTextOptionCut(std::string_view options, std::string_view font, float width,
                                          int fontSize) {
  std::vector<Effect> shown = readEffects(options);
  if (shown.size() > 2) shown.resize(2);
  std::string lines;
  for (size_t i = 0; i < shown.size(); ++i)
    lines += (i == 0 ? "" : "\n") + GetStringCut(lineOf(shown[i]), font, width, fontSize);
  return lines;
}

std::string UtilManager::setTextMedalOption(std::string_view options, int type, bool newline) {
  std::string pieces;
  for (const Effect& effect : readEffects(options)) {
    if (type == 3 || type == 6)
      pieces += format("%.1f", effect.value);
    else if (type == 4 || type == 7)
      pieces += format("%d", truncate(effect.value));
    else
      pieces += lineOf(effect);
    // Up to type 4 nothing parts the pieces: values 5 and 10 of type 4 become "510". From 5 on,
    // the last piece gets its line break, too.
    if (type > 4 && newline) pieces += '\n';
  }
  return pieces;
}

std::string UtilManager::GetStringCut(std::string_view text, std::string_view font, float width,
                                      int fontSize) {
  // A width of 200 leaves 170 for the words; the dots are added without being measured.
  const float limit = width - 30, size = static_cast<float>(fontSize);
  if (Fonts::width(text, font, size) <= limit) return std::string(text);
  // Takes one character at a time from the end. Where not even one fits, as with a width of 30,
  // only the dots are left.
  int left = characters(text);
  while (left > 0 && Fonts::width(firstCharacters(text, left), font, size) > limit) --left;
  return std::string(firstCharacters(text, left)) + "...";
}

}  // namespace game
