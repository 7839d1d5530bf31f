#include "game/ui/OptionTexts.h"

#include "engine/Format.h"
#include "engine/Label.h"
#include "game/core/Numbers.h"
#include "game/core/Texts.h"

namespace game {

namespace {

struct Option {
  std::string key, value;

  // The game text of an effect says how its value is shown.
  std::string line() const { return format(text(key), UtilManager::StringToFloat(value)); }
};

std::vector<Option> parse(std::string_view options) {
  std::vector<Option> parsed;
  for (const std::string& entry : UtilManager::tokenize(options, "|")) {
    std::vector<std::string> fields = UtilManager::tokenize(entry, ":");
    if (!fields.empty()) parsed.push_back({fields.front(), fields.back()});
  }
  return parsed;
}

}  // namespace

std::string UtilManager::setTextOption(std::string_view options) {
  std::string lines;
  for (const Option& option : parse(options)) lines += (lines.empty() ? "▣ " : "\n▣ ") + option.line();
  return lines;
}

std::string UtilManager::setTextOptionCut(std::string_view options, std::string_view font, float width,
                                          int fontSize) {
  std::vector<Option> shown = parse(options);
  if (shown.size() > 2) shown.resize(2);
  std::string lines;
  for (size_t i = 0; i < shown.size(); ++i)
    lines += (i == 0 ? "" : "\n") + GetStringCut(shown[i].line(), font, width, fontSize);
  return lines;
}

std::string UtilManager::setTextMedalOption(std::string_view options, int type, bool newline) {
  std::string pieces;
  for (const Option& option : parse(options)) {
    if (type == 3 || type == 6)
      pieces += format("%.1f", StringToFloat(option.value));
    else if (type == 4 || type == 7)
      pieces += format("%d", StringToInt(option.value));
    else
      pieces += option.line();
    if (type > 4 && newline) pieces += '\n';
  }
  return pieces;
}

std::string UtilManager::GetStringCut(std::string_view text, std::string_view font, float width,
                                      int fontSize) {
  const float limit = width - 30, size = static_cast<float>(fontSize);
  if (Fonts::width(text, font, size) <= limit) return std::string(text);
  int left = characters(text);
  while (left > 0 && Fonts::width(firstCharacters(text, left), font, size) > limit) --left;
  return std::string(firstCharacters(text, left)) + "...";
}

}  // namespace game
