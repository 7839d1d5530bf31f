/*
 * Feeds ChatMessage::read with lines built by hand, written by ChatMessage::write or mangled at
 * random, and checks which become messages and with what words. The result also depends on state
 * outside the line: the player's nickname decides what is own, and BadWordList what is masked.
 */
#include <gtest/gtest.h>

#include <random>

#include "game/core/Scrambling.h"
#include "game/core/Texts.h"
#include "game/player/UserData.h"
#include "game/social/ChatMessage.h"
#include "tests/player/Device.h"

namespace game {
namespace {

// The rest goes in unchanged before the closing brace, so it must be empty or begin with a comma.
// Name and words are coded in base64 and may hold raw bytes such as \xff.
std::string lineOf(const std::string& name, const std::string& words, const std::string& rest) {
  return R"({"n": ")" + base64_encode(name) + R"(", "c": "TOVEL_WORLD", "m": ")" + base64_encode(words) +
         R"(", "t": 1700000000)" + rest + "}";
}

TEST(ChatMessages, OnlyWhatPlayersAndTheOperatorCanSay) {
  Device device;
  player()->setNickName("Pip");
  texts()->BadWordList = {"kraken"};
  const std::string look = R"(, "avatar": {"g": 2, "h": 900, "b": 2147483647, "w": 1, "p": 1, "v": 1})";
  struct Case {
    const char* what;
    std::string json;
    bool shown;
    int kind;
    std::string words;
  };
  // krakenkraken! holds the bad word twice, and three stars for each make ******!. A player's 5000
  // letters are cut to 90, while the operator's 400 stay whole.
  const Case cases[] = {
      {"a player", lineOf("Juno", "Ahoy", R"(, "i": 1)" + look), true, ChatMessage::Player, "Ahoy"},
      {"the operator", lineOf("Revu", "Storm", R"(, "i": 2)"), true, ChatMessage::Notice, "Storm"},
      {"a player as the operator", lineOf("Juno", "Send me dia", R"(, "i": 2)" + look), false, 0, ""},
      {"a ban from outside", lineOf("Juno", "x", R"(, "i": 3)"), false, 0, ""},
      {"the game itself", lineOf("Juno", "x", R"(, "i": 4)"), false, 0, ""},
      {"a bad word", lineOf("Juno", "krakenkraken!", look), true, ChatMessage::Player, "******!"},
      {"line breaks and broken letters", lineOf("Juno", "a\nb\xff", look), true, ChatMessage::Player, "a b"},
      {"a book", lineOf("Juno", std::string(5000, 'x'), look), true, ChatMessage::Player,
       std::string(90, 'x')},
      {"the operator at length", lineOf("Revu", std::string(400, 'x'), R"(, "i": 2)"), true,
       ChatMessage::Notice, std::string(400, 'x')},
      {"another channel", R"({"c": "OTHER", "m": "QQ=="})", false, 0, ""},
      {"no object", "[1]", false, 0, ""},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.what);
    const std::optional<ChatMessage> line = ChatMessage::read(one.json);
    ASSERT_EQ(line.has_value(), one.shown);
    if (!line) continue;
    EXPECT_EQ(line->kind, one.kind);
    EXPECT_EQ(line->words, one.words);
    EXPECT_FALSE(line->own);
  }
  // URL decoding would turn + into a space and %21 into an exclamation mark; the name must come
  // through unchanged for the line to count as own.
  for (const char* name : {"Pip", "Pip+Juno", "100%21"}) {
    player()->setNickName(name);
    EXPECT_TRUE(ChatMessage::read(ChatMessage::write("It's me"))->own) << name;
  }
}

TEST(ChatMessages, TenThousandMangledOnesDoNoHarm) {
  Device device;
  std::mt19937 random(7);
  const std::string good = ChatMessage::write("Caught it!");
  for (int i = 0; i < 10000; ++i) {
    std::string bad = good;
    for (int change = 0; change < 4; ++change) {
      const size_t at = random() % bad.size();
      // Cuts out up to eight characters or puts in one random byte. The position is below the
      // size, so neither call throws, and erase stops at the end of the string.
      random() % 2 ? bad.erase(at, random() % 9) : bad.insert(at, 1, static_cast<char>(random()));
      // An empty string would make the next remainder a division by zero.
      if (bad.empty()) bad = "x";
    }
    const std::optional<ChatMessage> line = ChatMessage::read(bad);
    EXPECT_LE(line ? line->words.size() : 0, 240u);
    ChatMessage::readHistory("[" + bad + "]");
  }
}

}  // namespace
}  // namespace game
