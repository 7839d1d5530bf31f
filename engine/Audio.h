#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Sounds by file; what a file holds decides how it is read, not its name. Without a sound card everything
// works and nothing is heard.
class Audio {
 public:
  static constexpr int kNone = -1;

  static bool open();
  // Waits only a moment for a sound card that no longer answers.
  static void close();

  // A missing file is named in the log and gives kNone.
  static int play(std::string_view file, bool loop = false, float volume = 1);
  // Called on the main thread when the sound ends by itself, never when it is stopped.
  static void onFinish(int id, std::function<void(int id, const std::string& file)> function);
  // For the game the sound is over at once; the player hears it fade for `fade` seconds.
  static void stop(int id, double fade = 0);
  static void pause(int id);
  static void resume(int id);
  static void setVolume(int id, float volume);
  static bool playing(int id);
  static void stopAll();
  static void pauseAll();
  static void resumeAll();
  static void preload(std::string_view file);
  static void release(std::string_view file);
  // The files of all sounds that play now, for tests.
  static std::vector<std::string> playingFiles();
  // Hears of every sound that begins.
  static void setListener(std::function<void(const std::string& file)> function);
  // Tells the ends of sounds, and opens a card anew that was gone; called once a step.
  static void update();
};

}  // namespace engine
