/*
 * Sends HTTP requests from a background thread and hands the answers to callbacks on the thread
 * that calls update(). send() collects jobs until dispatch() passes them on, while sendNow() gives
 * them to the Worker directly. The Worker turns each job into a Transfer, runs it through curl and
 * queues a Result, which update() matches by id with the callback waiting for it. The two threads
 * meet only in the Worker's locked queues, and no callback runs unless update() is called.
 * shutDown() sends what it still can and ends the thread.
 */
#include "engine/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>

#include "engine/Clock.h"
#include "engine/Files.h"
#include "engine/Url.h"

namespace engine {

namespace {

// Counted from send() or sendNow(); update() holds a faster failure back until then.
constexpr int64_t kSoonestFailure = 1'000'000;  // microseconds after sending
constexpr size_t kLargestDownload = 8u << 20;
constexpr int kLongestDownload = 30;  // seconds
constexpr long kMostRedirects = 5;
// What a closing game may still take to send its last saves.
constexpr std::chrono::seconds kLastSends{2};

// Carries copies of the certificate and time limit, so the thread needn't read the main thread's
// State, and later changes affect only new requests.
struct Job {
  int id = 0;
  HttpRequest request;
  bool queued = true;
  std::string certificate;
  int idleSeconds = 30;
};

struct Result {
  int id = 0;
  bool queued = true;
  HttpResponse response;
};

// Addresses come with names and texts in them, as the game wrote them.
std::string escaped(std::string_view url) {
  std::string clean;
  for (unsigned char c : url) {
    // A percent sign passes unchanged, so what the game has already escaped isn't escaped twice. A
    // space becomes %20, and あ becomes %E3%81%82.
    if (c > 0x20 && c < 0x7f) {
      clean += static_cast<char>(c);
    } else {
      char code[4];
      std::snprintf(code, sizeof code, "%%%02X", c);
      clean += code;
    }
  }
  return clean;
}

// One request on its way.
class Transfer {
 public:
  explicit Transfer(Job job) : job_(std::move(job)), handle_(curl_easy_init()) {
    const HttpRequest& request = job_.request;
    const std::string address = escaped(request.url);
    const Url url = Url::parse(address).value_or(Url());
    for (const std::string& header : request.headers) headers_ = curl_slist_append(headers_, header.c_str());
    headers_ = curl_slist_append(headers_, "Expect:");  // large saves go out without asking first
    set(CURLOPT_URL, address.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    // No redirect leads from a safe connection to one that isn't.
    set(CURLOPT_REDIR_PROTOCOLS_STR, url.isSecure() ? "https" : "http,https");
    set(CURLOPT_HTTPHEADER, headers_);
    set(CURLOPT_ACCEPT_ENCODING, "");
    set(CURLOPT_NOSIGNAL, 1L);
    if (url.isLocal()) set(CURLOPT_NOPROXY, "*");
    set(CURLOPT_CONNECTTIMEOUT, static_cast<long>(job_.idleSeconds));
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(job_.idleSeconds));
    set(CURLOPT_SSL_VERIFYPEER, 1L);
    set(CURLOPT_SSL_VERIFYHOST, 2L);
    // The system's own certificates still count: this replaces their one file, not their folder.
    if (!job_.certificate.empty()) set(CURLOPT_CAINFO, job_.certificate.c_str());
    // Redirects are followed only in the other branch; a redirected post reports the 3xx status as
    // its answer.
    if (request.post) {
      // Read through a callback that can't go back, a body is never sent twice: when a used connection dies
      // without an answer, the server may have done what was asked, and the game decides what follows.
      set(CURLOPT_POST, 1L);
      set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
      set(CURLOPT_READDATA, this);
      curl_read_callback read = [](char* into, size_t, size_t size, void* self) -> size_t {
        auto* transfer = static_cast<Transfer*>(self);
        // Copies the next piece of the body; once all is sent this is 0, which tells curl that the
        // body has ended.
        const size_t copied = transfer->job_.request.body.copy(into, size, transfer->sent_);
        transfer->sent_ += copied;
        return copied;
      };
      set(CURLOPT_READFUNCTION, read);
    } else {
      set(CURLOPT_FOLLOWLOCATION, 1L);
      set(CURLOPT_MAXREDIRS, kMostRedirects);
    }
    set(CURLOPT_TIMEOUT, static_cast<long>(request.seconds));
    set(CURLOPT_WRITEDATA, this);
    curl_write_callback write = [](char* data, size_t, size_t size, void* self) -> size_t {
      auto* transfer = static_cast<Transfer*>(self);
      // Taking fewer bytes than offered makes curl abort, so a body over the limit ends as a
      // failed request, not as a shortened answer.
      if (transfer->body_.size() + size > transfer->job_.request.largest) return 0;
      transfer->body_.append(data, size);
      return size;
    };
    set(CURLOPT_WRITEFUNCTION, write);
  }
  Transfer(const Transfer&) = delete;
  ~Transfer() {
    // The handle goes first, because it still refers to the header list.
    curl_easy_cleanup(handle_);
    curl_slist_free_all(headers_);
  }

  CURL* handle() const { return handle_; }
  bool queued() const { return job_.queued; }
  Result finish(CURLcode code) {
    Result result{job_.id, job_.queued, {}};
    // Any complete answer counts as a success, a 404 too; callers have to look at the status.
    if (code == CURLE_OK) {
      long status = 0;
      curl_easy_getinfo(handle_, CURLINFO_RESPONSE_CODE, &status);
      result.response = {true, static_cast<int>(status), {}, std::move(body_)};
    } else {
      result.response.error = curl_easy_strerror(code);
    }
    return result;
  }

 private:
  // curl_easy_setopt() takes variable arguments and converts nothing, so callers must pass the
  // exact type, such as long.
  template <class T>
  void set(CURLoption option, T value) {
    curl_easy_setopt(handle_, option, value);
  }
  Job job_;
  CURL* handle_;
  curl_slist* headers_ = nullptr;
  std::string body_;
  size_t sent_ = 0;
};

// The thread that talks to servers: queued requests one after another, urgent ones beside them.
class Worker {
 public:
  Worker() : multi_(curl_multi_init()), thread_([this] { work(); }) {}
  ~Worker() {
    {
      std::lock_guard hold(lock_);
      // Tells the thread to finish. The transfers and the multi handle may go only after the join,
      // as the thread uses them until then.
      end_ = std::chrono::steady_clock::now() + kLastSends;
    }
    curl_multi_wakeup(multi_);
    thread_.join();
    transfers_.clear();
    curl_multi_cleanup(multi_);
  }

  void add(Job job) {
    {
      std::lock_guard hold(lock_);
      jobs_.push_back(std::move(job));
      ++unanswered_;
    }
    curl_multi_wakeup(multi_);
  }
  std::deque<Result> take() {
    std::lock_guard hold(lock_);
    return std::exchange(results_, {});
  }
  void await(std::chrono::duration<double> longest) {
    std::unique_lock hold(lock_);
    came_.wait_for(hold, longest, [this] { return unanswered_ == 0 || !results_.empty(); });
  }
  void awaitAll() {
    std::unique_lock hold(lock_);
    came_.wait(hold, [this] { return unanswered_ == 0; });
  }

 private:
  void work() {
    for (;;) {
      start();
      int running = 0;
      curl_multi_perform(multi_, &running);
      bool finished = collect();
      std::optional<std::chrono::steady_clock::time_point> end;
      {
        std::lock_guard hold(lock_);
        end = end_;
        // When closing, the loop ends once nothing is left or the time is up; transfers still
        // running then are dropped without a result.
        if (end && (std::chrono::steady_clock::now() >= *end || (transfers_.empty() && jobs_.empty()))) break;
      }
      // After a finished transfer there is no pause, as the next queued job may start at once. A
      // closing worker sleeps at most 50 milliseconds, to notice its time limit; otherwise add()
      // wakes it.
      if (!finished) curl_multi_poll(multi_, nullptr, 0, end ? 50 : 1000, nullptr);
    }
    for (auto& [handle, transfer] : transfers_) curl_multi_remove_handle(multi_, handle);
  }

  void start() {
    std::lock_guard hold(lock_);
    for (auto job = jobs_.begin(); job != jobs_.end();) {
      // With queued A and B and an urgent C, A and C start now, while B waits until collect()
      // clears the flag.
      if (job->queued && busy_) {
        ++job;
        continue;
      }
      busy_ |= job->queued;
      auto transfer = std::make_unique<Transfer>(std::move(*job));
      job = jobs_.erase(job);
      curl_multi_add_handle(multi_, transfer->handle());
      transfers_.emplace(transfer->handle(), std::move(transfer));
    }
  }

  bool collect() {
    bool any = false;
    int left = 0;
    while (CURLMsg* message = curl_multi_info_read(multi_, &left)) {
      if (message->msg != CURLMSG_DONE) continue;
      // Read before the handle is removed, since the message is no longer valid after that.
      CURLcode code = message->data.result;
      auto found = transfers_.find(message->easy_handle);
      curl_multi_remove_handle(multi_, found->first);
      if (found->second->queued()) busy_ = false;
      Result result = found->second->finish(code);
      transfers_.erase(found);
      any = true;
      std::lock_guard hold(lock_);
      results_.push_back(std::move(result));
      --unanswered_;
      came_.notify_one();
    }
    return any;
  }

  CURLM* multi_;
  std::map<CURL*, std::unique_ptr<Transfer>> transfers_;
  bool busy_ = false;  // with a queued request

  // Guards the members from here to the closing time. The transfers and the busy flag belong to
  // the thread alone while it runs.
  std::mutex lock_;
  std::deque<Job> jobs_;
  std::deque<Result> results_;
  int unanswered_ = 0;
  std::condition_variable came_;  // a result
  std::optional<std::chrono::steady_clock::time_point> end_;
  // Declared last, so that the thread starts when all it uses has been built.
  std::thread thread_;
};

// Who waits for an answer; main thread only.
struct Waiting {
  Weak<Ref> target;
  Http::Callback callback;
  int64_t sent = 0;
};

struct State {
  std::unique_ptr<Worker> worker;
  std::vector<Job> leaving;
  std::function<bool()> beforeLeaving;
  std::map<int, Waiting> waiting;
  std::deque<Result> results;
  int lastId = 0;
  std::string certificate;
  int idleSeconds = 30;
};

State& state() {
  static State state;
  return state;
}

void leave(Job job) {
  // A body given as a function is written only now, so it holds the state at departure, not at
  // send().
  if (const auto write = std::exchange(job.request.write, {})) job.request.body = write();
  state().worker->add(std::move(job));
}

void enqueue(HttpRequest request, bool queued, Ref* target, Http::Callback callback) {
  static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
  State& s = state();
  if (ready != CURLE_OK) warn("requests can't be sent");
  if (!s.worker) s.worker = std::make_unique<Worker>();
  int id = ++s.lastId;
  if (target && callback) callback = weakly(target, std::move(callback));
  // Registered before the job can leave, or an answer might find nobody waiting.
  s.waiting[id] = {target, std::move(callback), Clock::get().steadyMicros()};
  Job job{id, std::move(request), queued, s.certificate, s.idleSeconds};
  queued ? s.leaving.push_back(std::move(job)) : leave(std::move(job));
}

}  // namespace

void Http::send(HttpRequest request, Ref* target, Callback callback) {
  enqueue(std::move(request), true, target, std::move(callback));
}

void Http::sendNow(HttpRequest request, Ref* target, Callback callback) {
  enqueue(std::move(request), false, target, std::move(callback));
}

void Http::cancel(Ref* target) {
  // The request itself still goes out; update() then drops its answer for want of an entry here.
  std::erase_if(state().waiting, [target](const auto& item) { return item.second.target.get() == target; });
}

void Http::download(std::string_view url, std::string_view path, Ref* target,
                    std::function<void(bool)> done) {
  HttpRequest request;
  request.url = url;
  request.post = false;
  request.largest = kLargestDownload;
  request.seconds = kLongestDownload;
  sendNow(std::move(request), target,
          [path = std::string(path), done = std::move(done)](const HttpResponse& response) {
            // The file is written inside the callback, so a cancelled download leaves none. An
            // empty body counts as a failure.
            bool good = response.succeeded && response.status == 200 && !response.body.empty() &&
                        Files::write(path, response.body);
            if (done) done(good);
          });
}

void Http::setCertificate(std::string_view path) { state().certificate = path; }

const std::string& Http::certificate() { return state().certificate; }

// At least 1, because curl reads 0 as its own default for connecting and as no limit on idling.
void Http::setIdleSeconds(int seconds) { state().idleSeconds = std::max(seconds, 1); }

void Http::setBeforeLeaving(std::function<bool()> function) { state().beforeLeaving = std::move(function); }

void Http::dispatch() {
  State& s = state();
  // A refusal keeps all queued jobs for the next call.
  if (s.beforeLeaving && !s.beforeLeaving()) return;
  // The list is taken out first, so a request sent while a body is being written joins a new list
  // instead of the one being walked.
  for (Job& job : std::exchange(s.leaving, {})) leave(std::move(job));
}

void Http::update() {
  State& s = state();
  if (!s.worker) return;
  for (Result& result : s.worker->take()) s.results.push_back(std::move(result));
  // In the order of their questions, whichever of those side by side was answered first.
  std::ranges::sort(s.results, {}, &Result::id);
  // Only now: however fast the server is, the answer comes in a later frame.
  if (!s.leaving.empty()) dispatch();

  // Replies to queued requests keep their order, also behind a failure that has to wait.
  std::deque<Result> due, later;
  bool held = false;
  const int64_t now = Clock::get().steadyMicros();
  for (Result& result : s.results) {
    auto found = s.waiting.find(result.id);
    if (found == s.waiting.end()) continue;
    bool early = !result.response.succeeded && now - found->second.sent < kSoonestFailure;
    // If queued request 5 fails after 0.2 seconds and 6 has succeeded, both wait until a second
    // after 5 was sent; an urgent 7 that succeeded is delivered now.
    bool waits = early || (result.queued && held);
    held |= waits && result.queued;
    (waits ? later : due).push_back(std::move(result));
  }
  s.results = std::move(later);

  for (const Result& result : due) {
    auto found = s.waiting.find(result.id);  // a callback before may have cancelled it
    if (found == s.waiting.end()) continue;
    // Taken out before the call, so the callback may send or cancel requests without disturbing
    // its own entry.
    Waiting waiting = std::move(found->second);
    s.waiting.erase(found);
    if (waiting.callback) waiting.callback(result.response);
  }
}

int Http::waiting() { return static_cast<int>(state().waiting.size()); }
void Http::await(double seconds) {
  // Returns at the first result or when the time is up; delivering it is still left to update().
  if (waiting() > 0 && state().worker) state().worker->await(std::chrono::duration<double>(seconds));
}
void Http::awaitAll() {
  // Jobs that dispatch() hasn't passed on yet aren't waited for.
  if (state().worker) state().worker->awaitAll();
}

void Http::shutDown() {
  // The last queued requests leave here, unless the function set for this refuses; then they are
  // dropped below.
  dispatch();
  State& s = state();
  s.leaving.clear();
  s.waiting.clear();
  s.results.clear();
  // Blocks until the thread has ended, about two seconds at most for unfinished transfers. Their
  // callbacks are already gone.
  s.worker.reset();
}

}  // namespace engine
