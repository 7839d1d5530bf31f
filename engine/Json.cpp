/*
 * Reads JSON text into a tree shared by light handles, and writes such text again, with RapidJSON
 * doing the work both ways. A handle is a shared pointer to the parsed document plus a plain
 * pointer to one value inside it, so a look-up copies no values and any handle keeps the whole
 * tree alive. Reading checks the type first and falls back to the caller's default. The writer
 * gathers text in its State until take() hands it over.
 */
#include "engine/Json.h"

// Has to stand before the RapidJSON headers, which look at it while they are included.
#define RAPIDJSON_HAS_STDSTRING 1
#include <rapidjson/document.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "engine/Format.h"

namespace engine {

namespace {

using Value = rapidjson::Value;

// Deeper texts are refused: writing a value again is recursive. No honest file comes near it.
constexpr int kDeepest = 200;

// Counts how deep the text goes while it is built.
class Tree : public rapidjson::Document {
 public:
  using GenericDocument::GenericDocument;
  // A false result stops the reader with an error: 200 nested levels pass, the 201st is refused.
  // These methods hide the base's and aren't virtual, so the reader must be given a Tree for them
  // to be called.
  bool StartObject() { return ++depth_ <= kDeepest && GenericDocument::StartObject(); }
  bool EndObject(unsigned count) { return --depth_, GenericDocument::EndObject(count); }
  bool StartArray() { return ++depth_ <= kDeepest && GenericDocument::StartArray(); }
  bool EndArray(unsigned count) { return --depth_, GenericDocument::EndArray(count); }

 private:
  int depth_ = 0;
};

// Memory is taken in pieces that fit the text: some documents are kept for long, and most are a few lines.
constexpr size_t kSmallestPiece = 256, kLargestPiece = 64 * 1024;

// The order of the members matters: root allocates from memory, which must be built first and
// destroyed last. A text of 50 bytes gets pieces of 256, one of 1000 gets 2000, a megabyte gets
// 65536.
struct Document {
  explicit Document(size_t text) : memory(std::clamp(2 * text, kSmallestPiece, kLargestPiece)) {}
  rapidjson::MemoryPoolAllocator<> memory;
  Tree root{&memory};
};

const Value* of(const void* value) { return static_cast<const Value*>(value); }

int64_t wholeOf(const Value& value) {
  // A value that fits counts as Int64 too, so what reaches the Uint64 test is above the largest
  // int64 and is clamped to it.
  if (value.IsInt64()) return value.GetInt64();
  if (value.IsUint64()) return std::numeric_limits<int64_t>::max();
  return toWhole(value.GetDouble());
}

std::string_view textOf(const Value& value) { return {value.GetString(), value.GetStringLength()}; }

// Apart from blanks around it, the whole text has to be the number: "12a" fails, and so does "1.5"
// for a whole T, since reading stops at the point.
template <class T>
bool written(std::string_view text, T& number) {
  while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
  while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
  // from_chars takes a minus sign but no plus.
  if (text.starts_with('+')) text.remove_prefix(1);
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && !text.empty() && end == text.data() + text.size();
}

}  // namespace

Json Json::parse(std::string_view text) {
  auto document = std::make_shared<Document>(text.size());
  rapidjson::MemoryStream stream(text.data(), text.size());
  // Skips a UTF-8 byte order mark. The length bounds the reading, so the text needs no terminator.
  rapidjson::EncodedInputStream<rapidjson::UTF8<>, rapidjson::MemoryStream> input(stream);
  bool good = false;
  auto build = [&](rapidjson::Document&) {
    // The iterative parser doesn't recurse, so deep nesting meets the limit in Tree before it can
    // use up the stack. Populate() takes over the finished root only when this gives true.
    return good = !rapidjson::Reader().Parse<rapidjson::kParseIterativeFlag>(input, document->root).IsError();
  };
  const Value* root = &document->root.Populate(build);
  return good ? Json(std::move(document), root) : Json();
}

bool Json::isObject() const { return value_ && of(value_)->IsObject(); }
bool Json::isArray() const { return value_ && of(value_)->IsArray(); }
bool Json::isText() const { return value_ && of(value_)->IsString(); }
bool Json::isNumber() const { return value_ && of(value_)->IsNumber(); }
bool Json::isNull() const { return value_ && of(value_)->IsNull(); }

Json Json::operator[](std::string_view member) const {
  if (!isObject()) return {};
  const char* name = member.data() ? member.data() : "";
  // The name is referenced, not copied. Of members with the same name the first is found, while
  // each() visits them all.
  const auto found = of(value_)->FindMember(Value(rapidjson::StringRef(name, member.size())));
  return found == of(value_)->MemberEnd() ? Json() : Json(document_, &found->value);
}

Json Json::operator[](size_t index) const {
  if (!isArray() || index >= of(value_)->Size()) return {};
  return {document_, &(*of(value_))[static_cast<rapidjson::SizeType>(index)]};
}

size_t Json::size() const {
  if (isArray()) return of(value_)->Size();
  if (isObject()) return of(value_)->MemberCount();
  return 0;
}

void Json::each(const std::function<void(std::string_view, const Json&)>& function) const {
  // One handle serves all the calls and is moved along, so a callback that keeps an element must
  // copy it, not its address. It also holds the document while the callbacks run.
  Json json(document_, nullptr);
  if (isObject()) {
    for (const auto& member : of(value_)->GetObject()) {
      json.value_ = &member.value;
      function(textOf(member.name), json);
    }
  } else if (isArray()) {
    for (const Value& value : of(value_)->GetArray()) {
      json.value_ = &value;
      function({}, json);
    }
  }
}

int Json::asInt(int otherwise) const {
  return isNumber()
             ? static_cast<int>(std::clamp<int64_t>(wholeOf(*of(value_)), std::numeric_limits<int>::min(),
                                                    std::numeric_limits<int>::max()))
             : otherwise;
}

int64_t Json::asLong(int64_t otherwise) const { return isNumber() ? wholeOf(*of(value_)) : otherwise; }

double Json::asDouble(double otherwise) const { return isNumber() ? of(value_)->GetDouble() : otherwise; }

bool Json::asBool(bool otherwise) const {
  return value_ && of(value_)->IsBool() ? of(value_)->GetBool() : otherwise;
}

std::string Json::asText(std::string_view otherwise) const {
  return std::string(isText() ? textOf(*of(value_)) : otherwise);
}

int64_t Json::asCount(int64_t otherwise) const {
  if (!isText()) return asLong(otherwise);
  int64_t whole = 0;
  // Whole numbers are tried first because a double loses digits above 2^53. "1e3" or "12.5" fail
  // here and go through the double.
  if (written(textOf(*of(value_)), whole)) return whole;
  double number = 0;
  return written(textOf(*of(value_)), number) ? toWhole(number) : otherwise;
}

double Json::asAmount(double otherwise) const {
  if (!isText()) return asDouble(otherwise);
  double number = 0;
  // from_chars also reads "inf" and "nan", which count as no number here.
  return written(textOf(*of(value_)), number) && std::isfinite(number) ? number : otherwise;
}

std::string Json::asWritten(std::string_view otherwise) const {
  if (!isNumber()) return asText(otherwise);
  const Value& value = *of(value_);
  if (value.IsInt64()) return std::to_string(value.GetInt64());
  if (value.IsUint64()) return std::to_string(value.GetUint64());
  // Fixed notation has no exponent, so the largest doubles take 309 digits and the tiniest over
  // 320 characters. 2.0 comes out as "2".
  char buffer[400];
  auto result = std::to_chars(buffer, buffer + sizeof buffer, value.GetDouble(), std::chars_format::fixed);
  return std::string(buffer, result.ptr);
}

std::string Json::dump() const {
  if (!value_) return {};
  rapidjson::StringBuffer buffer;
  rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
  of(value_)->Accept(writer);
  return {buffer.GetString(), buffer.GetSize()};
}

// The writer keeps a reference to the buffer, which therefore has to come first.
struct JsonWriter::State {
  rapidjson::StringBuffer buffer;
  rapidjson::Writer<rapidjson::StringBuffer> writer{buffer};
};

JsonWriter::JsonWriter() : state_(std::make_unique<State>()) {}
JsonWriter::~JsonWriter() = default;
JsonWriter::JsonWriter(JsonWriter&&) noexcept = default;

JsonWriter& JsonWriter::beginObject() { return state_->writer.StartObject(), *this; }
JsonWriter& JsonWriter::endObject() { return state_->writer.EndObject(), *this; }
JsonWriter& JsonWriter::beginArray() { return state_->writer.StartArray(), *this; }
JsonWriter& JsonWriter::endArray() { return state_->writer.EndArray(), *this; }

JsonWriter& JsonWriter::key(std::string_view name) {
  state_->writer.Key(name.data() ? name.data() : "", static_cast<rapidjson::SizeType>(name.size()));
  return *this;
}

JsonWriter& JsonWriter::value(std::string_view text) {
  state_->writer.String(text.data() ? text.data() : "", static_cast<rapidjson::SizeType>(text.size()));
  return *this;
}

JsonWriter& JsonWriter::whole(int64_t number) { return state_->writer.Int64(number), *this; }

// JSON has no word for what isn't finite.
JsonWriter& JsonWriter::value(double number) {
  return state_->writer.Double(std::isfinite(number) ? number : 0), *this;
}

JsonWriter& JsonWriter::value(bool flag) { return state_->writer.Bool(flag), *this; }

JsonWriter& JsonWriter::value(const Json& json) {
  // A key already written needs a value after it, so a missing one becomes null.
  if (!json.value_) return null();
  of(json.value_)->Accept(state_->writer);
  return *this;
}

JsonWriter& JsonWriter::null() { return state_->writer.Null(), *this; }

std::string JsonWriter::take() {
  std::string text(state_->buffer.GetString(), state_->buffer.GetSize());
  // A RapidJSON writer is finished after one root value, so the next text gets a new one with an
  // empty buffer.
  state_ = std::make_unique<State>();
  return text;
}

}  // namespace engine
