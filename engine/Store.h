#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

namespace engine {

// Texts by key in one file in the writable folder. A damaged file is set aside, never half read.
class Store {
 public:
  // Reads the file. Opening another one later forgets the first.
  void open(std::string_view path);
  // A file that can't be read stays as it is: what is set then is forgotten with the store.
  bool isReadable() const { return readable_; }
  // Treats the file as one that can't be read: for who can't make sense of its texts.
  void leaveAlone() { readable_ = false; }
  std::string get(std::string_view key, std::string_view otherwise = {}) const;
  bool has(std::string_view key) const;
  void set(std::string_view key, std::string_view value);
  void remove(std::string_view key);
  // Costs nothing when nothing has changed.
  bool flush();
  // True after a failure, for a time that grows with each: who flushes in every frame waits meanwhile.
  bool isResting() const;
  bool hasFailed() const { return rest_ > 0; }
  const std::string& path() const { return path_; }

  static Store& get();

 private:
  std::string path_;
  std::map<std::string, std::string, std::less<>> values_;
  bool changed_ = false, readable_ = true;
  int64_t rest_ = 0, failedAt_ = 0;  // microseconds
};

}  // namespace engine
