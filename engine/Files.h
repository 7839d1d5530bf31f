#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Files by name through ordered search paths. A name with a leading "/" is taken as it is.
class Files {
 public:
  // Where assets/ lies; the search paths are below it, itself the last of them.
  static void setRoot(std::string_view folder);
  static const std::string& root();
  static void setSearchPaths(std::vector<std::string> folders);

  static std::optional<std::string> find(std::string_view name);
  static bool exists(std::string_view name) { return find(name).has_value(); }
  static std::optional<std::string> read(std::string_view name);
  // Same, but names a missing file in the log.
  static std::optional<std::string> need(std::string_view name, std::string_view what);

  // The player's own folder, with a separator at its end.
  static void setWritable(std::string_view folder);
  static const std::string& writable();
  // Whole or not at all: written beside the file, then renamed. Owner-only.
  static bool write(std::string_view path, std::string_view content);
};

// One line on the log; "warn" names what is missing and is counted for tests.
void log(std::string_view line);
void warn(std::string_view line);
std::vector<std::string> takeWarnings();

}  // namespace engine
