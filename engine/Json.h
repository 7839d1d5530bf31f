#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace engine {

// A value out of a JSON text, sharing it. A wrong type counts as missing, numbers are clamped, and whatever
// is asked of a missing value gives the default or another missing value: nothing that came from the network
// or the disk can stop the program.
class Json {
 public:
  Json() = default;
  // Missing when the text isn't JSON.
  static Json parse(std::string_view text);

  bool present() const { return value_ != nullptr; }
  explicit operator bool() const { return present(); }
  bool isObject() const;
  bool isArray() const;
  bool isText() const;
  bool isNumber() const;
  bool isNull() const;

  Json operator[](std::string_view member) const;
  Json operator[](const char* member) const { return (*this)[std::string_view(member)]; }
  Json operator[](size_t index) const;
  Json operator[](int index) const { return index < 0 ? Json() : (*this)[static_cast<size_t>(index)]; }
  bool has(std::string_view member) const { return (*this)[member].present(); }
  size_t size() const;
  void each(const std::function<void(std::string_view key, const Json& value)>& function) const;

  int asInt(int otherwise = 0) const;
  int64_t asLong(int64_t otherwise = 0) const;
  double asDouble(double otherwise = 0) const;
  bool asBool(bool otherwise = false) const;
  std::string asText(std::string_view otherwise = {}) const;
  // A number written as a number or as a text: the server does both.
  int64_t asCount(int64_t otherwise = 0) const;
  double asAmount(double otherwise = 0) const;
  // A text, or a number in its decimal form.
  std::string asWritten(std::string_view otherwise = {}) const;

  int integer(std::string_view member, int otherwise = 0) const { return (*this)[member].asInt(otherwise); }
  int64_t count(std::string_view member, int64_t otherwise = 0) const {
    return (*this)[member].asCount(otherwise);
  }
  double number(std::string_view member, double otherwise = 0) const {
    return (*this)[member].asDouble(otherwise);
  }
  bool flag(std::string_view member, bool otherwise = false) const {
    return (*this)[member].asBool(otherwise);
  }
  std::string text(std::string_view member, std::string_view otherwise = {}) const {
    return (*this)[member].asText(otherwise);
  }

  // As JSON text again.
  std::string dump() const;

 private:
  friend class JsonWriter;
  Json(std::shared_ptr<const void> document, const void* value)
      : document_(std::move(document)), value_(value) {}
  std::shared_ptr<const void> document_;
  const void* value_ = nullptr;
};

// Writes JSON text, members in the order in which they are added.
class JsonWriter {
 public:
  JsonWriter();
  ~JsonWriter();
  JsonWriter(JsonWriter&&) noexcept;

  JsonWriter& beginObject();
  JsonWriter& endObject();
  JsonWriter& beginArray();
  JsonWriter& endArray();
  JsonWriter& key(std::string_view name);

  JsonWriter& value(std::string_view text);
  JsonWriter& value(const char* text) { return value(std::string_view(text)); }
  JsonWriter& value(const std::string& text) { return value(std::string_view(text)); }
  template <class T, std::enable_if_t<std::is_integral_v<T> && !std::is_same_v<T, bool>, int> = 0>
  JsonWriter& value(T number) {
    return whole(static_cast<int64_t>(number));
  }
  JsonWriter& value(double number);
  JsonWriter& value(bool flag);
  JsonWriter& value(const Json& json);
  JsonWriter& null();

  template <class T>
  JsonWriter& add(std::string_view name, const T& v) {
    return key(name).value(v);
  }
  // The finished text; the writer is empty afterwards.
  std::string take();

 private:
  JsonWriter& whole(int64_t number);
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace engine
