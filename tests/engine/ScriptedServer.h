/*
 * Runs a small HTTP server on a thread of its own, bound to the loopback address, so client code
 * can be tested without a network. The constructor listens before the thread starts, so url()
 * works at once. The thread takes one caller at a time, reads a whole request, notes it, and sends
 * what the script returns. Tests read the notes through requests() under a lock; the destructor
 * wakes the thread and waits for it.
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <functional>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <utility>
#include <vector>

// An HTTP server in this process that answers as a test says, and remembers what it was asked.
class ScriptedServer {
 public:
  // Gets the whole request and gives the whole reply; kSilence leaves the caller waiting, no text hangs up. A
  // reply that doesn't close the connection may be followed by another request on it.
  using Script = std::function<std::string(const std::string& request)>;
  static constexpr const char* kSilence = "silence";

  static std::string reply(std::string_view body, int status = 200) {
    return "HTTP/1.1 " + std::to_string(status) +
           " x\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
           std::string(body);
  }

  explicit ScriptedServer(Script script) : script_(std::move(script)) {
    listener_ = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    // Port 0 lets the system pick a free one, so tests can run side by side; getsockname then
    // tells which it was.
    if (::bind(listener_, reinterpret_cast<sockaddr*>(&address), size) != 0 || ::listen(listener_, 16) != 0 ||
        ::getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
      std::abort();
    }
    port_ = ntohs(address.sin_port);
    thread_ = std::thread([this] { serve(); });
  }
  ScriptedServer(const ScriptedServer&) = delete;
  ~ScriptedServer() {
    // Set before the shutdown, which wakes the waiting accept4: the loop must find the flag when
    // it looks again. The silent connections are closed after the join, when no other thread uses
    // them.
    stopped_ = true;
    ::shutdown(listener_, SHUT_RDWR);
    thread_.join();
    for (int waiting : silent_) ::close(waiting);
    ::close(listener_);
  }

  std::string url(std::string_view path = "/") const {
    return "http://127.0.0.1:" + std::to_string(port_) + std::string(path);
  }
  std::vector<std::string> requests() const {
    std::lock_guard hold(lock_);
    return requests_;
  }

 private:
  void serve() {
    while (!stopped_) {
      int caller = ::accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
      if (caller < 0) continue;
      bool open = true;
      while (open) {
        std::string request = read(caller);
        if (request.empty()) break;
        {
          std::lock_guard hold(lock_);
          requests_.push_back(request);
        }
        // The script runs on the server's thread, so what it shares with the test needs its own
        // guard. The lock is already released, so it may call requests().
        std::string answer = script_(request);
        if (answer == kSilence) {
          // Keeps the connection open until the server is destroyed; the -1 left behind stops the
          // loop's end from closing it.
          silent_.push_back(std::exchange(caller, -1));
          break;
        }
        // An empty answer sends 0 bytes, which ends the loop and hangs up.
        open = ::send(caller, answer.data(), answer.size(), MSG_NOSIGNAL) > 0 &&
               answer.find("Connection: close") == answer.npos;
      }
      if (caller >= 0) ::close(caller);
    }
  }

  // Gathers pieces until the head and the announced body are complete. If the caller hangs up
  // first, it returns what came so far, which is empty between two requests and ends the
  // connection.
  static std::string read(int caller) {
    std::string text;
    char buffer[4096];
    for (;;) {
      size_t head = text.find("\r\n\r\n");
      if (head != text.npos) {
        size_t length = text.find("Content-Length: ");
        // The 16 skips the header's name. A missing header gives npos, which is never below head,
        // so the body counts as empty; a match inside the body is ignored likewise.
        size_t body = length < head ? std::strtoul(text.c_str() + length + 16, nullptr, 10) : 0;
        // With the blank line found at 40 and a length of 5, the request is whole at 40 + 4 + 5 =
        // 49 bytes.
        if (text.size() >= head + 4 + body) return text;
      }
      ssize_t got = ::recv(caller, buffer, sizeof buffer, 0);
      if (got <= 0) return text;
      text.append(buffer, static_cast<size_t>(got));
    }
  }

  Script script_;
  int listener_ = -1, port_ = 0;
  std::atomic<bool> stopped_ = false;
  // Mutable, so that the const requests() can lock it.
  mutable std::mutex lock_;
  std::vector<std::string> requests_;
  std::vector<int> silent_;
  std::thread thread_;
};
