#pragma once

#include <functional>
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
  // The same for a file of the player's, where it matters why there is nothing: what is missing may be made
  // anew, what is there and can't be read may not.
  enum class Reading { Done, Missing, Failed };
  static Reading read(std::string_view name, std::string& content);
  // Same, but names a missing file in the log.
  static std::optional<std::string> need(std::string_view name, std::string_view what);
  // The file that `file` calls `name`, as seen from its own folder.
  static std::string beside(std::string_view file, std::string_view name);

  // The player's own folder, with a separator at its end.
  static void setWritable(std::string_view folder);
  static const std::string& writable();
  // Whole or not at all: written beside the file, then renamed. Owner-only.
  static bool write(std::string_view path, std::string_view content);
  // What was drawn once and has to stay: the file's text, or what `draw` gives when there is no file yet.
  // Nothing when it can't be read or kept.
  static std::optional<std::string> readOrMake(std::string_view path,
                                               const std::function<std::string()>& draw);
  // A damaged file makes room for a new one and stays beside it as "NAME.damaged".
  static bool setAside(const std::string& path);
};

// One line on the log; "warn" names what is missing and is counted for tests.
void log(std::string_view line);
void warn(std::string_view line);
std::vector<std::string> takeWarnings();

}  // namespace engine
