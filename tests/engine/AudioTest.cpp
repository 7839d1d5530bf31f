/*
 * Checks playback on two levels. Most of the logic needs no card: pass() advances a manual clock
 * and calls Audio::update(), which tells the ends of sounds to callbacks that fill ended_. What
 * really comes out is checked with SDL's disk driver, whose output file heard() looks at again and
 * again in real time until a condition holds. A pipe in place of that file plays a card that has
 * stopped taking sound.
 */
#include "engine/Audio.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <functional>
#include <thread>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/SourceDir.h"
#include "tests/engine/Scratch.h"

using namespace engine;
using Strings = std::vector<std::string>;

namespace {

// Mono, 8000 samples a second, a loud square wave.
std::string wave(double seconds) {
  auto number = [](uint32_t value, int bytes) {
    std::string text;
    for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> (8 * i));
    return text;
  };
  std::string samples;
  // The level changes every 8 samples, so the wave has 500 periods a second. 45536 is -20000 in 16
  // bits, as 65536 - 20000, and the bytes go out lowest first, as WAV wants them.
  for (int i = 0; i < static_cast<int>(seconds * 8000); ++i) samples += number(i / 8 % 2 ? 20000 : 45536, 2);
  return "RIFF" + number(static_cast<uint32_t>(36 + samples.size()), 4) + "WAVEfmt " + number(16, 4) +
         number(1, 2) + number(1, 2) + number(8000, 4) + number(16000, 4) + number(2, 2) + number(16, 2) +
         "data" + number(static_cast<uint32_t>(samples.size()), 4) + samples;
}

// Ten frames of stereo noise, then ten of mono.
std::string changingChannels() {
  std::string sound;
  // The zero is added as a char, since in a string literal it would end the text. It is the one
  // byte in which the two kinds of frame differ.
  for (char channels : {'\x00', '\xc0'})
    for (int i = 0; i < 10; ++i) sound += "\xff\xfd\x80" + (channels + std::string(413, 'U'));
  return sound;
}

class AudioTest : public testing::Test {
 protected:
  AudioTest() {
    Files::setRoot(scratch_.path());
    Clock::use(&clock_);
    scratch_.put("half.wav", wave(0.5));
  }
  ~AudioTest() override {
    // Closed while the clock and the folder still exist: members are destroyed after this body has
    // run.
    Audio::close();
    Clock::use(nullptr);
    Files::setRoot(sourceDir() + "/assets");
  }
  int play(const std::string& file, bool loop = false) {
    int id = Audio::play(file, loop);
    Audio::onFinish(id, [this](int, const std::string& ended) { ended_.push_back(ended); });
    return id;
  }
  void pass(double seconds) {
    clock_.advance(seconds);
    Audio::update();
  }

  // SDL's "disk" driver writes what a card would play into a file.
  bool openCard() {
    const char* before = std::getenv("SDL_AUDIODRIVER");
    // Copied at once, because the setenv() below may make the pointer from getenv() invalid.
    const std::string driver = before ? before : "dummy";
    ::setenv("SDL_AUDIODRIVER", "disk", 1);
    ::setenv("SDL_DISKAUDIOFILE", card_.c_str(), 1);
    const bool opened = Audio::open();
    ::setenv("SDL_AUDIODRIVER", driver.c_str(), 1);
    return opened;
  }
  // The loudest sample since it was asked last.
  int loudest() {
    const std::string sound = Files::read(card_).value_or("");
    // Emptied so that the next look finds only new sound. Should the writer go on at its old
    // place, the gap before it reads as zeros, which can't raise the maximum.
    std::filesystem::resize_file(card_, 0);
    int loudest = 0;
    for (size_t i = 0; i + 1 < sound.size(); i += 2) {
      int16_t sample = 0;
      std::memcpy(&sample, &sound[i], sizeof sample);
      loudest = std::max(loudest, std::abs(int{sample}));
    }
    return loudest;
  }
  bool heard(const std::function<bool(int loudest)>& wanted) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    // The limit is in real time, as the manual clock stands still here. A wait that succeeds ends
    // with the first look that fits.
    while (std::chrono::steady_clock::now() < end) {
      std::this_thread::sleep_for(std::chrono::milliseconds(30));
      Audio::update();
      if (wanted(loudest())) return true;
    }
    return false;
  }

  // Opens a card that takes sound and never plays it: a pipe that nobody reads.
  void openStuckCard() {
    // Once the pipe has no reader, a write to it would otherwise end the whole program.
    std::signal(SIGPIPE, SIG_IGN);
    ASSERT_EQ(::mkfifo(card_.c_str(), 0600), 0);
    // Opened for both directions, so the call doesn't wait for another end, and the pipe counts as
    // having a reader although nobody reads.
    pipe_.fd = ::open(card_.c_str(), O_RDWR);
    ::setenv("SDL_DISKAUDIODELAY", "0", 1);
    ASSERT_TRUE(openCard());
    ::unsetenv("SDL_DISKAUDIODELAY");
    while (::poll(&pipe_, 1, 0) > 0) std::this_thread::yield();  // until it is full
  }
  // It goes, and the next one works.
  void changeCard() {
    // The order matters: the plain file has to stand under the same name before the pipe's last
    // reader goes. Closing that makes the blocked write fail, and a card opened anew then finds a
    // file that takes sound.
    std::filesystem::remove(card_);
    scratch_.put("card.raw", "");
    ::close(pipe_.fd);
  }

  pollfd pipe_{-1, POLLOUT, 0};
  Scratch scratch_;
  // Built from scratch_, so it must be declared after it.
  const std::string card_ = scratch_.path() + "card.raw";
  ManualClock clock_;
  Strings ended_;
};

TEST_F(AudioTest, TellsTheEndOfASoundOnlyWhenItEndsByItself) {
  int once = play("half.wav"), stopped = play("half.wav"), paused = play("half.wav");
  int loop = play("half.wav", true);
  pass(0.4);
  Audio::stop(stopped);
  Audio::pause(paused);
  EXPECT_TRUE(Audio::playing(once));
  EXPECT_FALSE(Audio::playing(paused));
  pass(0.2);
  EXPECT_EQ(ended_.size(), 1u);
  EXPECT_FALSE(Audio::playing(once));
  EXPECT_TRUE(Audio::playing(loop));
  Audio::resume(paused);
  // The sound was paused after 0.4 s and the pause doesn't count: this makes 0.45 s, and the next
  // 0.06 s carry it past its 0.5.
  pass(0.05);
  EXPECT_EQ(ended_.size(), 1u);
  pass(0.06);
  EXPECT_EQ(ended_.size(), 2u);
  Audio::pauseAll();
  EXPECT_EQ(Audio::playingFiles(), Strings{});
  Audio::resumeAll();
  EXPECT_EQ(Audio::playingFiles(), Strings{"half.wav"});
  Audio::stopAll();
  pass(5);
  EXPECT_EQ(ended_.size(), 2u);
  Audio::resume(stopped);  // unknown by now
}

TEST_F(AudioTest, CallbackMayStartAndStopSounds) {
  int second = Audio::kNone;
  int first = Audio::play("half.wav");
  Audio::onFinish(first, [&](int, const std::string&) {
    // The other sound ends at the same moment, but is stopped before its turn and so must not be
    // told. The one started here gets its full 0.5 s from now.
    Audio::stopAll();
    second = play("half.wav");
  });
  play("half.wav");
  pass(0.5);
  EXPECT_EQ(ended_, Strings{}) << "stopped by the callback before";
  pass(0.5);
  EXPECT_EQ(ended_, Strings{"half.wav"});
}

TEST_F(AudioTest, ContentDecidesNotTheName) {
  namespace fs = std::filesystem;
  fs::copy_file(sourceDir() + "/assets/res/Sound/EffectSound/ABM_MainMenu.m4a",
                scratch_.path() + "music.wav");
  scratch_.put("wave.m4a", wave(0.5));
  scratch_.put("text.wav", "no sound at all");
  takeWarnings();
  EXPECT_NE(play("music.wav"), Audio::kNone);
  EXPECT_NE(play("wave.m4a"), Audio::kNone);
  EXPECT_EQ(play("text.wav"), Audio::kNone);
  EXPECT_EQ(play("lost.wav"), Audio::kNone);
  EXPECT_EQ(takeWarnings(), (Strings{"no sound in text.wav", "missing sound: lost.wav"}));
  pass(0.6);
  EXPECT_EQ(ended_, Strings{"wave.m4a"});
}

TEST_F(AudioTest, NoCardMeansSilence) {
  const char* before = std::getenv("SDL_AUDIODRIVER");
  std::string driver = before ? before : "dummy";
  ::setenv("SDL_AUDIODRIVER", "none there", 1);
  EXPECT_FALSE(Audio::open());
  ::setenv("SDL_AUDIODRIVER", driver.c_str(), 1);
  EXPECT_TRUE(Audio::playing(play("half.wav")));
  pass(0.5);
  EXPECT_EQ(ended_, Strings{"half.wav"});
}

TEST_F(AudioTest, MusicAndEffectsReachTheCard) {
  ASSERT_TRUE(openCard());
  const auto sound = [](int loudest) { return loudest > 0; };
  const auto silence = [](int loudest) { return loudest == 0; };
  scratch_.put("changing.mp3", changingChannels());
  const std::string music = sourceDir() + "/assets/res/Sound/BGM/BGM_Title.m4a";
  for (const std::string& file : Strings{"half.wav", music, "changing.mp3"}) {
    int id = Audio::play(file, true);
    EXPECT_TRUE(heard(sound)) << file;
    Audio::pause(id);
    EXPECT_TRUE(heard(silence)) << file;
    Audio::resume(id);
    EXPECT_TRUE(heard(sound)) << file;
    Audio::setVolume(id, 0);
    EXPECT_TRUE(heard(silence)) << file;
    Audio::stop(id);
  }
  int fading = Audio::play("half.wav", true);
  EXPECT_TRUE(heard(sound));
  // The sound counts as stopped from the call on, while it may still be heard fading, so silence
  // is waited for.
  Audio::stop(fading, 0.1);
  EXPECT_FALSE(Audio::playing(fading));
  EXPECT_TRUE(heard(silence));
}

TEST_F(AudioTest, MusicComesBackWithTheCard) {
  openStuckCard();
  Audio::play("half.wav", true);
  changeCard();
  EXPECT_TRUE(heard([](int loudest) { return loudest > 0; }));
}

TEST_F(AudioTest, AStuckCardHoldsNobodyUpAndTheNextGameHasSound) {
  openStuckCard();
  const auto begin = std::chrono::steady_clock::now();
  // The card's writer is blocked in the full pipe here, and neither closing nor opening again may
  // wait for it.
  Audio::close();
  openCard();
  EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5));
  Audio::play("half.wav", true);
  changeCard();
  EXPECT_TRUE(heard([](int loudest) { return loudest > 0; }));
}

TEST_F(AudioTest, OneSoundIsAsLoudAsItsFileAndManyNeverClip) {
  ASSERT_TRUE(openCard());
  // Each side gets half the power of its 20000, and the wave's edges ring.
  const auto asTheFile = [](int loudest) { return std::abs(loudest - 18200) < 200; };
  Audio::play("half.wav", true);
  EXPECT_TRUE(heard(asTheFile));
  for (int i = 0; i < 12; ++i) Audio::play("half.wav", true);
  int most = 0;
  // The comma makes the condition true whatever was heard, so each call is a single look of about
  // 30 ms and the loop collects the peak of some 0.9 s.
  for (int i = 0; i < 30; ++i) heard([&](int loudest) { return most = std::max(most, loudest), true; });
  EXPECT_GT(most, 28000);
  // Thirteen waves of 18200 in step would add up to 236600, far beyond the 32767 that a sample can
  // hold, so the mix has to be held down below that.
  EXPECT_LT(most, 29500);
}

}  // namespace
