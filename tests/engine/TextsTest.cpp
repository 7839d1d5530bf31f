/*
 * Checks the text side of the engine: filling values into format strings, counting characters, and
 * reading and writing JSON. The inputs are deliberately awkward, with values that don't match
 * their placeholders, missing keys, broken bytes and extreme depth. The answer expected is a
 * usable text, a default or a refusal. The last test measures memory instead of results.
 */
#include <gtest/gtest.h>
#include <malloc.h>

#include <random>
#include <vector>

#include "engine/Format.h"
#include "engine/Json.h"

using namespace engine;

namespace {

TEST(Format, PutsValuesIntoGameTexts) {
  EXPECT_EQ(format("%d of %lld, %s!", 3, int64_t{9'000'000'000}, "fish"), "3 of 9000000000, fish!");
  // 1.25 is an exact half and goes to the even digit, 1.2. 2.005 is stored slightly below its name
  // and so gives 2.00.
  EXPECT_EQ(format("%.1f %.2lf %5.1f|%-5d|%05d|%+d", 1.25, 2.005, 3.14, 7, -42, 5),
            "1.2 2.00   3.1|7    |-0042|+5");
  EXPECT_EQ(format("%02d:%02d 100%%", 5, 7), "05:07 100%");
  // Code writes precision on whole numbers, and gives whole numbers to %f and real ones to %d.
  EXPECT_EQ(format("%.2lld %02.f %.1f %d %s", 7, 3.6, 4, 5.9, 2.5), "07 04 4.0 5 2.5");
  // Text that is no number goes in as it is. "2.55" is read as a number first, and that lies just
  // under 2.55, hence 2.5.
  EXPECT_EQ(format("%d %d %.1f", "12", std::string("many"), "2.55"), "12 many 2.5");
  EXPECT_EQ(format("%'d %'.0f %'.1f %'.0f", 1234567, 1e6, -1234.5, 999.0),
            "1,234,567 1,000,000 -1,234.5 999");
  // Width and precision count characters: 한 has three bytes but is padded with two spaces to a
  // width of 3.
  EXPECT_EQ(format("%3s|%-3s|%.1s", "한", "한", "한국"), "  한|한  |한");
}

TEST(Format, SurvivesTextsThatDoNotFitTheirValues) {
  // Numbered placeholders don't use up values, so the plain ones after them start at the first.
  // There is no third value, so %3$d stays as written.
  EXPECT_EQ(format("%2$d of %1$s|%'d|%'d|%3$d", "pearl", 30), "30 of pearl|pearl|30|%3$d");
  EXPECT_EQ(format("%'d %'d %'d %'lld", 999, 1000, -123456, int64_t{1234567890}),
            "999 1,000 -123,456 1,234,567,890");
  EXPECT_EQ(format("%d and %s", 1), "1 and %s");
  EXPECT_EQ(format("none", 1, 2), "none");
  EXPECT_EQ(format("100% sure, %n %x %", 5), "100% sure, %n %x %");
  EXPECT_EQ(format("%s", "%s%n%d"), "%s%n%d");
  EXPECT_EQ(format("%d", 1e300), "9223372036854775807");
  // Grouping counts towards the width: 1,234,567 has nine characters and gets one zero to make
  // ten. Infinity and words are padded with spaces, not zeros.
  EXPECT_EQ(format("%.0d|%+05d|%'010d|%05f|%05d", 0, 42, 1234567, INFINITY, "many"),
            "0|+0042|01,234,567|  inf| many");
  // Width is held to 200, but a long number isn't cut: 1e308 alone has 309 digits.
  EXPECT_EQ(format("%999999999999d", 1).size(), 200u);
  EXPECT_GT(format("%.999f", 1e308).size(), 300u);
}

TEST(Format, CountsCharactersNotBytes) {
  EXPECT_EQ(characters("낚시a魚😀"), 5);
  // Bytes that form no whole character count one each.
  EXPECT_EQ(characters("\xff\xe3\x81"), 3);
  EXPECT_EQ(firstCharacters("낚시a", 2), "낚시");
  EXPECT_EQ(firstCharacters("낚", 9), "낚");
}

TEST(Json, WrongTypesAreMissingAndNumbersClamped) {
  Json json = Json::parse(R"({"a":1,"a":2,"big":99999999999,"huge":1e30,"t":"12","x":"1.5","no":"12b",
                              "list":[1,"two",null],"o":{"b":true}})");
  // Of two equal keys the first counts.
  EXPECT_EQ(json.integer("a"), 1);
  EXPECT_EQ(json.integer("big"), 2147483647);
  EXPECT_EQ(json["huge"].asLong(), INT64_MAX);
  // integer() takes numbers only and falls back to the default, while count() also reads "12" and
  // cuts "1.5" to 1.
  EXPECT_EQ(json.integer("t", 5), 5);
  EXPECT_EQ(json.count("t"), 12);
  EXPECT_EQ(json.count("x"), 1);
  EXPECT_EQ(json["x"].asAmount(), 1.5);
  EXPECT_EQ(json.count("no", 7), 7);
  EXPECT_EQ(json.text("a", "none"), "none");
  EXPECT_EQ(json["big"].asWritten(), "99999999999");
  EXPECT_EQ(json["list"][1].asText(), "two");
  EXPECT_TRUE(json["list"][2].isNull());
  EXPECT_FALSE(json["list"][3]["x"][-1].present());
  EXPECT_TRUE(json["o"].flag("b"));
  EXPECT_EQ(json["o"].dump(), R"({"b":true})");
  EXPECT_FALSE(Json::parse("{} x"));
}

TEST(Json, ReadingAgainWhatWasWritten) {
  JsonWriter writer;
  writer.beginObject().add("z", 1).add("a", "q\"\n").add("r", 0.1).add("l", size_t{7}).add("f", false);
  writer.key("list").beginArray().value(Json::parse("[1,{}]")).value(Json()).endArray().endObject();
  // Keys keep the order they were added in, and an empty Json is written as null.
  EXPECT_EQ(writer.take(), R"({"z":1,"a":"q\"\n","r":0.1,"l":7,"f":false,"list":[[1,{}],null]})");
}

// Nothing that comes in can stop the program: neither depth nor damage.
TEST(Json, SurvivesDeepAndDamagedTexts) {
  constexpr int kDepth = 1'000'000;
  std::string deepList = std::string(kDepth, '[') + std::string(kDepth, ']'), deepObject;
  for (int i = 0; i < kDepth; ++i) deepObject += "{\"a\":";
  deepObject += "1" + std::string(kDepth, '}');
  // Both texts are well formed; depth alone gets them refused.
  for (const std::string& deep : {deepList, deepObject}) EXPECT_FALSE(Json::parse(deep));
  const std::string good = R"({"name":"A\u00e9","n":[1,-2.5e3,{"k":null,"t":true}],"s":"\ud83d\ude00"})";
  std::mt19937 random(11);
  int read = 0;
  for (int round = 0; round < 20'000; ++round) {
    std::string bad = good;
    // Replaces one to four bytes. The fixed seed makes every run damage the same ones.
    for (unsigned n = 1 + random() % 4; n-- > 0;) bad[random() % bad.size()] = static_cast<char>(random());
    Json json = Json::parse(bad);
    json.each([&](std::string_view, const Json& value) {
      value.asCount();
      value.asAmount();
      value.asWritten();
      value[0].asInt();
      ++read;
    });
    json.dump();
  }
  // If every damaged text were refused, the calls above would never have run.
  EXPECT_GT(read, 0);
}

// The phone's messages are kept by the hundred.
TEST(Json, ShortTextsTakeLittleMemory) {
  auto inUse = [] { return static_cast<int64_t>(::mallinfo2().uordblks); };
  const int64_t before = inUse();
  std::vector<Json> kept;
  for (int i = 0; i < 1000; ++i)
    kept.push_back(Json::parse(R"({"name": "cancelPush", "params": {"id": 7}})"));
  // Under 1000 bytes for each text on average, the vector's own storage included.
  EXPECT_LT(inUse() - before, 1'000'000);
}

}  // namespace
