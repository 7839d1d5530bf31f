/*
 * Reads the command line and then does one of three things: plays the tour, makes a picture of one
 * asset, or runs the game. main() gathers all options before it chooses, so --from or --language
 * may stand behind --tour; the tour goes before the picture, and the game runs when neither is
 * asked for and no word is left over. play() takes the player's folder, sets the engine's folders,
 * brings up a server of its own unless a settings file names another, and hands over to the
 * launcher. The exit code is 0 when it went well, 1 when something failed and 2 for a command line
 * it can't use.
 */
#include <getopt.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>

#include "engine/Files.h"
#include "engine/SourceDir.h"
#include "phone/Launcher.h"
#include "phone/LocalServer.h"
#include "phone/PlayerFolder.h"
#include "phone/Show.h"
#include "phone/Tour.h"

namespace {

constexpr const char* kUsage = R"(Brontavel, a fishing role-playing game.

  --tour DIR             play from the logo to every screen and write a picture of each into DIR
  --show ASSET OUT.png   a picture of a layout, of a figure's animations, or of a sheet,
                         by its name below assets/, such as Csb/OptionLayer.csb
  --from PICTURE         the tour begins with the picture of that name, and those that lead to it
  --language CODE        for --tour and --show: en, ko, tw, jp or ja, cn or zh
  --settings FILE        play on the server whose addresses stand in FILE, not on one of our own
  --help
)";
// By their folders below assets/locale/, and as phones call them.
constexpr std::pair<std::string_view, const char*> kLanguages[] = {
    {"en", "en"}, {"ko", "ko"}, {"tw", "tw"}, {"jp", "ja"}, {"cn", "zh"}};

// As a phone calls it; empty when the game doesn't speak it.
std::string languageOf(std::string_view name) {
  // Either spelling leads to the phone's code: "jp" and "ja" both give "ja".
  for (const auto& [folder, code] : kLanguages)
    if (name == folder || name == code) return code;
  return "";
}

// A service or a bare shell may have no HOME.
std::string homeFolder() {
  const char* home = std::getenv("HOME");
  // A relative HOME is passed over, or the folder would depend on where the program was started.
  if (home && home[0] == '/') return home;
  const passwd* user = ::getpwuid(::getuid());
  return user ? user->pw_dir : "";
}

// Where the player's store and her server keep what they know.
std::string playerFolder() {
  // Relative paths are passed over here as well. Both results end with a slash, because play()
  // puts names such as "server" straight behind the folder.
  const char* data = std::getenv("XDG_DATA_HOME");
  if (data && data[0] == '/') return std::string(data) + "/brontavel/";
  return homeFolder() + "/.local/share/brontavel/";
}

int play(const std::string& settings) {
  const std::string home = playerFolder();
  const std::string kept = settings.empty() ? home : phone::folderElsewhere(home, settings);
  // Taken before anything else touches the folder. Declared first, it is also destroyed last,
  // after the launcher and the server that use it.
  phone::PlayerFolder folder(kept);
  std::string reason;
  if (!folder.take(reason)) {
    std::fprintf(stderr, "%s\n", reason.c_str());
    return 1;
  }
  engine::Files::setRoot(engine::sourceDir() + "/assets");
  engine::Files::setWritable(kept);
  phone::LocalServer server(kept + "server");
  if (settings.empty()) server.begin();
  phone::Launcher launcher;
  if (!launcher.open(reason)) {
    std::fprintf(stderr, "%s\n", reason.c_str());
    return 1;
  }
  // A game without its server opens all the same: it says in the player's language what is missing.
  const bool served = !settings.empty() || server.start();
  // A failed prepare() ends the program when there is a server to play on; without one the
  // launcher runs all the same.
  if (!phone::prepare(settings.empty() ? server.settings() : settings) && served) return 1;
  // Watched only when it is our own server and it has started. The lambda holds a reference to it,
  // which lasts because the server is declared before the launcher and so outlives it.
  if (settings.empty() && served) launcher.watch = [&server] { server.revive(); };
  launcher.run();
  return 0;
}

}  // namespace

int main(int count, char** words) {
  std::string settings, from, language = "en";
  const char *tour = nullptr, *show = nullptr;
  std::error_code error;
  // The letters are no short options, since getopt_long gets an empty list of those; they only
  // tell the cases apart, which is why --from can be 'b' and --settings 'f'. The empty entry ends
  // the table.
  const option options[] = {{"tour", required_argument, nullptr, 't'},
                            {"show", required_argument, nullptr, 's'},
                            {"from", required_argument, nullptr, 'b'},
                            {"language", required_argument, nullptr, 'l'},
                            {"settings", required_argument, nullptr, 'f'},
                            {"help", no_argument, nullptr, 'h'},
                            {}};
  for (int which; (which = ::getopt_long(count, words, "", options, nullptr)) != -1;) {
    switch (which) {
      case 't':
        tour = optarg;
        break;
      case 'b':
        from = optarg;
        break;
      case 's':
        show = optarg;
        break;
      case 'l':
        language = languageOf(optarg);
        // A known language leaves the switch here; anything else runs on into the refusal.
        if (!language.empty()) break;
        std::fprintf(stderr, "Brontavel doesn't speak \"%s\".\n%s", optarg, kUsage);
        return 2;
      case 'f':
        // With an error code in place of an exception, a failure gives an empty path, which the
        // next line refuses like a missing file.
        settings = std::filesystem::absolute(optarg, error);
        if (std::filesystem::is_regular_file(settings, error)) break;
        std::fprintf(stderr, "There is no settings file \"%s\".\n", optarg);
        return 1;
      case 'h':
        std::fputs(kUsage, stdout);
        return 0;
      default:
        // getopt_long has already named the unknown option or the missing value on stderr.
        std::fputs(kUsage, stderr);
        return 2;
    }
  }
  if (tour) return phone::playTour(tour, language, from) ? 0 : 1;
  // --show takes one word as its value; the name of the picture is the first word left over after
  // all options.
  if (show && optind < count) return phone::showAsset(show, words[optind], language) ? 0 : 1;
  if (show) {
    std::fprintf(stderr, "--show %s needs a name for the picture, such as out.png.\n", show);
    return 2;
  }
  if (optind < count) {
    std::fprintf(stderr, "Brontavel doesn't know \"%s\"; --help tells what it knows.\n", words[optind]);
    return 2;
  }
  // An exception that is caught here has destroyed the launcher, the server and the folder in
  // play() on its way, as a return does.
  try {
    return play(settings);
  } catch (const std::exception& trouble) {
    // Such as a machine that has no room for another thread.
    std::fprintf(stderr, "Brontavel can't go on: %s.\n", trouble.what());
    return 1;
  }
}
