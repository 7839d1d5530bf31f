#include "engine/Audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <future>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Limiter.h"

namespace engine {

namespace {

constexpr int kRate = 44100, kChannels = 2, kVoices = 48;
constexpr int kBytesPerSecond = kRate * kChannels * 2;
constexpr int kRoom = 4;           // sounds at full volume whose sum the mix can hold
constexpr double kShort = 12;      // seconds; longer sounds are decoded when they play, and kept only so long
constexpr double kLongest = 1200;  // seconds of one file
constexpr double kSlack = 0.1;     // by which a file may sound longer than it says
constexpr int64_t kTogether = 30'000;   // microseconds; what begins twice within them is heard as one
constexpr SDL_AudioDeviceID kCard = 2;  // SDL's number of the first card opened: 1 is kept for old programs
constexpr std::chrono::milliseconds kPatience{500};  // with a card that is to close
constexpr std::chrono::milliseconds kBreath{500};    // before a card that is gone is tried again
constexpr std::chrono::milliseconds kSilence{3000};  // after which a card is gone

template <auto free>
struct Freed {
  template <class T>
  void operator()(T* object) const {
    free(&object);
  }
};
using Format = std::unique_ptr<AVFormatContext, Freed<avformat_close_input>>;
using Codec = std::unique_ptr<AVCodecContext, Freed<avcodec_free_context>>;
using Packet = std::unique_ptr<AVPacket, Freed<av_packet_free>>;
using Frame = std::unique_ptr<AVFrame, Freed<av_frame_free>>;
using Converter = std::unique_ptr<SwrContext, Freed<swr_free>>;

Format openFile(const std::string& path) {
  AVFormatContext* format = nullptr;
  // "file:" keeps a path from being read as an address.
  if (avformat_open_input(&format, ("file:" + path).c_str(), nullptr, nullptr) < 0) return nullptr;
  return Format(format);
}

// Where the file's head tells its length, nothing more is read.
double secondsOf(const std::string& path) {
  Format format = openFile(path);
  if (!format) return 0;
  auto longest = [&] {
    double seconds = 0;
    for (unsigned i = 0; i < format->nb_streams; ++i) {
      const AVStream* stream = format->streams[i];
      if (stream->codecpar->codec_type != AVMEDIA_TYPE_AUDIO || stream->duration <= 0) continue;
      seconds = std::max(seconds, static_cast<double>(stream->duration) * av_q2d(stream->time_base));
    }
    return seconds;
  };
  double seconds = longest();
  if (seconds <= 0 && avformat_find_stream_info(format.get(), nullptr) >= 0) {
    seconds = std::max(longest(), static_cast<double>(format->duration) / AV_TIME_BASE);
  }
  return std::clamp(seconds, 0.0, kLongest);
}

// The whole file as the sound card wants it; empty when it holds no sound.
std::vector<uint8_t> decode(const std::string& path, double seconds, const std::atomic<bool>& stopped) {
  std::vector<uint8_t> sound;
  sound.reserve(static_cast<size_t>((seconds + kSlack) * kBytesPerSecond));
  Format format = openFile(path);
  if (!format || avformat_find_stream_info(format.get(), nullptr) < 0) return sound;
  const AVCodec* decoder = nullptr;
  int stream = av_find_best_stream(format.get(), AVMEDIA_TYPE_AUDIO, -1, -1, &decoder, 0);
  if (stream < 0) return sound;
  Codec codec(avcodec_alloc_context3(decoder));
  if (!codec || avcodec_parameters_to_context(codec.get(), format->streams[stream]->codecpar) < 0 ||
      avcodec_open2(codec.get(), decoder, nullptr) < 0) {
    return sound;
  }
  Converter converter(swr_alloc());
  Packet packet(av_packet_alloc());
  Frame frame(av_frame_alloc());

  // Fails where a file changes its channels or its rate: the sound ends there.
  auto append = [&](AVFrame* from) {
    AVChannelLayout& layout = from->ch_layout;
    if (layout.order == AV_CHANNEL_ORDER_UNSPEC) av_channel_layout_default(&layout, layout.nb_channels);
    Frame converted(av_frame_alloc());
    converted->format = AV_SAMPLE_FMT_S16;
    converted->sample_rate = kRate;
    av_channel_layout_default(&converted->ch_layout, kChannels);
    if (swr_convert_frame(converter.get(), converted.get(), from) < 0) return false;
    const uint8_t* samples = converted->data[0];
    sound.insert(sound.end(), samples, samples + converted->nb_samples * kChannels * 2);
    return static_cast<double>(sound.size()) < kLongest * kBytesPerSecond;
  };
  bool more = true;
  while (more && !stopped) {
    more = av_read_frame(format.get(), packet.get()) >= 0;
    if (more && packet->stream_index != stream) {
      av_packet_unref(packet.get());
      continue;
    }
    avcodec_send_packet(codec.get(), more ? packet.get() : nullptr);
    av_packet_unref(packet.get());
    while (avcodec_receive_frame(codec.get(), frame.get()) >= 0) {
      if (!append(frame.get())) return sound;
    }
  }
  return sound;
}

struct Clip {
  std::string path;
  double seconds = 0;
  std::vector<uint8_t> sound;  // filled by the loader, then never changed
  bool asked = false;          // the loader has it
  std::atomic<bool> ready = false;
  // Only while the card is open.
  std::unique_ptr<Mix_Chunk, decltype(&Mix_FreeChunk)> chunk{nullptr, Mix_FreeChunk};
  std::optional<int64_t> begun;  // when the card last began to play it

  bool isShort() const { return seconds <= kShort; }
};
using ClipPtr = std::shared_ptr<Clip>;

// Decodes on a thread of its own, so that no sound stalls a frame.
class Loader {
 public:
  Loader() : thread_([this] { work(); }) {}
  ~Loader() {
    {
      std::lock_guard hold(lock_);
      stopped_ = true;
    }
    wake_.notify_one();
    thread_.join();
  }
  // Music waits until the clicks are ready.
  void add(const ClipPtr& clip) {
    {
      std::lock_guard hold(lock_);
      (clip->isShort() ? clicks_ : music_).push_back(clip);
    }
    wake_.notify_one();
  }
  void forgetDone() {
    std::vector<ClipPtr> done;
    std::lock_guard hold(lock_);
    done.swap(done_);
  }

 private:
  void work() {
    for (;;) {
      std::unique_lock hold(lock_);
      wake_.wait(hold, [this] { return stopped_ || !clicks_.empty() || !music_.empty(); });
      if (stopped_) return;
      auto& clips = clicks_.empty() ? music_ : clicks_;
      ClipPtr clip = clips.front().lock();
      clips.pop_front();
      if (!clip) continue;
      hold.unlock();
      clip->sound = decode(clip->path, clip->seconds, stopped_);
      clip->ready = true;
      // The last holder frees the clip's chunk, which is the main thread's business.
      hold.lock();
      done_.push_back(std::move(clip));
    }
  }

  std::mutex lock_;
  std::condition_variable wake_;
  std::deque<std::weak_ptr<Clip>> clicks_, music_;  // what was stopped meanwhile is gone
  std::vector<ClipPtr> done_;
  std::atomic<bool> stopped_ = false;
  std::thread thread_;
};

// The clock tells when a sound ends, and the card only plays along: so a machine without one, and a test with
// a clock of its own, hear of it just the same.
struct Sound {
  std::string file;
  ClipPtr clip;
  bool loop = false;
  float volume = 1;
  int channel = -1;
  bool joined = false;  // is heard through another one, or not at all
  int64_t end = 0;
  std::optional<int64_t> paused;
  std::function<void(int, const std::string&)> finished;
};

struct State {
  bool card = false;             // open, and the main thread's to use
  std::future<bool> turned;      // valid while another thread has it
  const char* driver = nullptr;  // SDL's, for the sound service that it found
  std::unique_ptr<Loader> loader;
  Limiter limiter;  // only the card's thread uses it
  std::map<std::string, std::weak_ptr<Clip>> clips;
  std::map<std::string, ClipPtr> kept;
  std::map<int, Sound> sounds;
  std::vector<std::pair<int, ClipPtr>> tails;  // still on the card, though over by the clock
  std::function<void(const std::string&)> listener;
  int lastId = 0;
  std::atomic<std::chrono::steady_clock::time_point> asked;  // when the card last wanted sound
};

State& state() {
  static State state;
  return state;
}

int volumeOf(float volume) { return static_cast<int>(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME); }

ClipPtr clipOf(std::string_view file) {
  std::optional<std::string> path = Files::find(file);
  if (!path) {
    warn("missing sound: " + std::string(file));
    return nullptr;
  }
  State& s = state();
  ClipPtr clip = s.clips[*path].lock();
  if (clip) return clip;
  clip = std::make_shared<Clip>();
  clip->path = *path;
  clip->seconds = secondsOf(*path);
  if (clip->seconds <= 0) {
    warn("no sound in " + std::string(file));
    return nullptr;
  }
  s.clips[*path] = clip;
  if (clip->isShort()) s.kept[*path] = clip;
  return clip;
}

void load(const ClipPtr& clip) {
  if (!state().loader || std::exchange(clip->asked, true)) return;
  state().loader->add(clip);
}

void begin(Sound& sound) {
  Clip& clip = *sound.clip;
  if (!state().card || sound.channel >= 0 || sound.joined || sound.paused || !clip.ready ||
      clip.sound.empty())
    return;
  // Ten coins that arrive together are no louder than one.
  const int64_t now = Clock::get().steadyMicros();
  sound.joined = !sound.loop && clip.begun && now - *clip.begun < kTogether;
  if (sound.joined) return;
  if (!clip.chunk) {
    clip.chunk.reset(Mix_QuickLoad_RAW(clip.sound.data(), static_cast<Uint32>(clip.sound.size())));
  }
  sound.channel = Mix_PlayChannel(-1, clip.chunk.get(), sound.loop ? -1 : 0);
  if (sound.channel < 0) return;
  Mix_Volume(sound.channel, volumeOf(sound.volume));
  clip.begun = now;
}

// The card may be through with a sound a little early, and its channel with another one by now.
bool plays(int channel, const Clip& clip) {
  return clip.chunk && channel >= 0 && Mix_Playing(channel) && Mix_GetChunk(channel) == clip.chunk.get();
}
bool sounds(const Sound& sound) { return plays(sound.channel, *sound.clip); }

void pauseSound(Sound& sound) {
  if (sound.paused) return;
  sound.paused = Clock::get().steadyMicros();
  if (sounds(sound)) Mix_Pause(sound.channel);
}

void resumeSound(Sound& sound) {
  if (!sound.paused) return;
  sound.end += Clock::get().steadyMicros() - *sound.paused;
  sound.paused.reset();
  if (sounds(sound)) Mix_Resume(sound.channel);
}

Sound* soundOf(int id) {
  auto found = state().sounds.find(id);
  return found == state().sounds.end() ? nullptr : &found->second;
}

// The sounds were mixed softly, to have room. Here they get their volume back.
void limit(void* limiter, Uint8* mix, int bytes) {
  state().asked = std::chrono::steady_clock::now();
  constexpr float kFull = 32768;
  auto* samples = reinterpret_cast<int16_t*>(mix);
  for (int16_t* sample = samples; sample != samples + bytes / 2; ++sample)
    *sample = static_cast<int16_t>(kFull * static_cast<Limiter*>(limiter)->pass(*sample * (kRoom / kFull)));
}

void sayNothing(const char*, int, const char*, int, const char*, ...) {}

// Without a sound card the library beneath SDL fills the terminal.
void quietenDriver() {
  void* library = SDL_LoadObject("libasound.so.2");  // stays loaded, as SDL uses it
  if (!library) return;
  auto* listen = reinterpret_cast<int (*)(decltype(&sayNothing))>(
      SDL_LoadFunction(library, "snd_lib_error_set_handler"));
  if (listen) listen(sayNothing);
}

bool openCard() {
  Limiter& limiter = state().limiter;
  limiter = {};
  state().asked = std::chrono::steady_clock::now();
  // SDL converts for a card that wants another rate: our sounds are decoded for this one.
  if (Mix_OpenAudioDevice(kRate, AUDIO_S16SYS, kChannels, 1024, nullptr, 0) != 0) return false;
  Mix_AllocateChannels(kVoices);
  Mix_MasterVolume(MIX_MAX_VOLUME / kRoom);
  Mix_SetPostMix(limit, &limiter);
  return true;
}

// Closes the card, and opens it anew if it is to be on. The sound service may take as long as it likes, or
// for ever: so another thread asks it, and nobody else may use the mixer until that has answered.
void turnCard(bool on) {
  State& s = state();
  s.card = false;
  for (auto& [path, clip] : s.clips)
    if (ClipPtr held = clip.lock()) held->chunk.reset();
  std::packaged_task<bool()> turn([on, driver = s.driver] {
    Mix_CloseAudio();
    if (!on) return false;
    std::this_thread::sleep_for(kBreath);
    // Newer versions of SDL share one connection to the service, which went with it. The driver has to stay:
    // another one might take the card from the whole desktop while the service starts.
    if (SDL_VERSION_ATLEAST(2, 28, 0) && SDL_AudioInit(driver) != 0) return false;
    return openCard();
  });
  s.turned = turn.get_future();
  std::thread(std::move(turn)).detach();
}

// True when the card has come back from the other thread.
bool answered(std::chrono::milliseconds patience) {
  State& s = state();
  if (!s.turned.valid() || s.turned.wait_for(patience) != std::future_status::ready) return false;
  s.card = s.turned.get();
  return true;
}

// The card is gone when the sound service ends, as in an update of the desktop.
bool gone() {
  if (!SDL_VERSION_ATLEAST(2, 32, 50)) return SDL_GetAudioDeviceStatus(kCard) == SDL_AUDIO_STOPPED;
  // From there on SDL 2 is a layer over SDL 3, which never says so. Either it lists no card any more, or
  // nobody asks for sound.
  return SDL_GetNumAudioDevices(0) == 0 || std::chrono::steady_clock::now() - state().asked.load() > kSilence;
}

void keepCard() {
  State& s = state();
  if (s.card && gone()) turnCard(true);
  if (!answered({})) return;
  if (!s.card) return turnCard(true);
  // Music begins anew, and anything else would come too late.
  for (auto& [id, sound] : s.sounds) {
    sound.channel = -1;
    sound.joined = !sound.loop;
  }
}

}  // namespace

bool Audio::open() {
  State& s = state();
  if (s.card) return true;
  av_log_set_level(AV_LOG_QUIET);
  quietenDriver();
  // After a restart the old card may still be gone or closing: then update() opens it.
  if (!s.turned.valid()) {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || !openCard()) {
      log(std::string("The game plays without sound: there is no usable sound card (") + SDL_GetError() +
          ").");
      return false;
    }
    s.driver = SDL_GetCurrentAudioDriver();
    s.card = true;
  }
  s.loader = std::make_unique<Loader>();
  return s.card;
}

void Audio::close() {
  State& s = state();
  s.loader.reset();
  if (s.card) Mix_HaltChannel(-1);
  s.sounds.clear();
  s.tails.clear();
  s.kept.clear();
  s.clips.clear();
  if (!s.card) return;
  turnCard(false);
  if (answered(kPatience)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

int Audio::play(std::string_view file, bool loop, float volume) {
  ClipPtr clip = clipOf(file);
  if (!clip) return kNone;
  load(clip);
  State& s = state();
  int id = ++s.lastId;
  Sound& sound = s.sounds[id];
  sound.file = file;
  sound.end = Clock::get().steadyMicros() + static_cast<int64_t>(clip->seconds * 1e6);
  sound.clip = std::move(clip);
  sound.loop = loop;
  sound.volume = volume;
  begin(sound);
  if (s.listener) s.listener(sound.file);
  return id;
}

void Audio::onFinish(int id, std::function<void(int, const std::string&)> function) {
  if (Sound* sound = soundOf(id)) sound->finished = std::move(function);
}

void Audio::stop(int id, double fade) {
  Sound* sound = soundOf(id);
  if (!sound) return;
  if (sounds(*sound)) {
    sound->clip->begun.reset();  // nothing can join it any more
    // A paused channel would never come to the end of its fading.
    if (fade > 0 && !sound->paused) {
      Mix_FadeOutChannel(sound->channel, static_cast<int>(fade * 1000));
      state().tails.emplace_back(sound->channel, sound->clip);
    } else {
      Mix_HaltChannel(sound->channel);
    }
  }
  state().sounds.erase(id);
}

void Audio::pause(int id) {
  if (Sound* sound = soundOf(id)) pauseSound(*sound);
}

void Audio::resume(int id) {
  if (Sound* sound = soundOf(id)) resumeSound(*sound);
}

void Audio::setVolume(int id, float volume) {
  Sound* sound = soundOf(id);
  if (!sound) return;
  sound->volume = volume;
  if (sounds(*sound)) Mix_Volume(sound->channel, volumeOf(volume));
}

bool Audio::playing(int id) {
  Sound* sound = soundOf(id);
  return sound && !sound->paused;
}

void Audio::stopAll() {
  State& s = state();
  if (s.card) Mix_HaltChannel(-1);
  s.sounds.clear();
  s.tails.clear();
}

void Audio::pauseAll() {
  for (auto& [id, sound] : state().sounds) pauseSound(sound);
}

void Audio::resumeAll() {
  for (auto& [id, sound] : state().sounds) resumeSound(sound);
}

void Audio::preload(std::string_view file) {
  if (ClipPtr clip = clipOf(file); clip && clip->isShort()) load(clip);
}

void Audio::release(std::string_view file) {
  if (std::optional<std::string> path = Files::find(file)) state().kept.erase(*path);
}

std::vector<std::string> Audio::playingFiles() {
  std::vector<std::string> files;
  for (const auto& [id, sound] : state().sounds) {
    if (!sound.paused) files.push_back(sound.file);
  }
  return files;
}

void Audio::setListener(std::function<void(const std::string&)> function) {
  state().listener = std::move(function);
}

void Audio::update() {
  keepCard();
  State& s = state();
  if (s.loader) s.loader->forgetDone();
  std::erase_if(s.tails, [](const auto& tail) { return !plays(tail.first, *tail.second); });

  const int64_t now = Clock::get().steadyMicros();
  std::vector<int> ended;
  for (auto& [id, sound] : s.sounds) {
    begin(sound);
    if (!sound.loop && !sound.paused && now >= sound.end) ended.push_back(id);
  }
  for (int id : ended) {
    auto found = s.sounds.find(id);  // a callback before may have stopped it
    if (found == s.sounds.end()) continue;
    Sound sound = std::move(found->second);
    s.sounds.erase(found);
    if (sounds(sound)) s.tails.emplace_back(sound.channel, sound.clip);
    if (sound.finished) sound.finished(id, sound.file);
  }
}

}  // namespace engine
