/*
 * Covers the texts made from option strings, written as name:value pairs joined by |, along with
 * cutting names to a width and building log lines. The fixture puts its own strings.json ahead of
 * res, so the expected wording and number formats are those written here.
 */
#include "engine/Files.h"
#include "engine/Format.h"
#include "game/player/UserData.h"
#include "game/sync/LogLine.h"
#include "game/ui/OptionTexts.h"
#include "tests/core/GameFixture.h"

namespace game {
namespace {

namespace U = UtilManager;

// Texts of a language of its own: a game text says how a value is shown.
class OptionsTest : public GameFixture {
 protected:
  OptionsTest() {
    Files::write(Files::writable() + "strings.json",
                 R"({"atk": "Attack +%.0f%%", "hp": "Health +%.1f", "none": "Nothing", "odd": "%s%n%n %d"})");
    Files::setSearchPaths({Files::writable(), "res"});
  }
};

TEST_F(OptionsTest, TellWhatAThingDoes) {
  EXPECT_EQ(U::setTextOption("atk:5|hp:10"), "▣ Attack +5%\n▣ Health +10.0");
  // A text without a place for the value drops it.
  EXPECT_EQ(U::setTextOption("none:0"), "▣ Nothing");
  EXPECT_EQ(U::setTextOption(""), "");
  EXPECT_EQ(U::setTextMedalOption("atk:5|hp:10", 4, true), "510");
  EXPECT_EQ(U::setTextMedalOption("atk:5|hp:10", 7, true), "5\n10\n");
  // The 2.25 is an exact tie at one decimal and rounds to the even digit, giving 2.2.
  EXPECT_EQ(U::setTextMedalOption("atk:5|hp:2.25", 6, false), "5.02.2");
  EXPECT_EQ(U::setTextOptionCut("atk:5|hp:10|atk:7", "ui", 2000, 20), "Attack +5%\nHealth +10.0");
}

TEST_F(OptionsTest, DownloadedWordsAreNoFormats) {
  // The name has no text, so it serves as its own pattern. Its first conversion takes the value
  // and the rest stays as plain characters; passing it on to printf would read arguments that
  // don't exist.
  EXPECT_EQ(U::setTextOption("%s%n%p:5"), "▣ 5%n%p");
  EXPECT_EQ(U::setTextOption("odd:5"), "▣ 5%n%n %d");
  takeMisses();  // such words have no text
}

TEST_F(OptionsTest, LongNamesLoseWholeLetters) {
  const std::string name = "바다를사랑하는낚시왕";
  float width = Fonts::width(name, "ui", 20);
  // The cut keeps a margin of about 30 beside the text: 31 to spare leaves the name whole, 29
  // costs it the last of its ten letters. Each letter is three bytes in UTF-8, so cutting by bytes
  // would split one.
  EXPECT_EQ(U::GetStringCut(name, "ui", width + 31, 20), name);
  std::string cut = U::GetStringCut(name, "ui", width + 29, 20);
  EXPECT_EQ(cut, std::string(firstCharacters(name, 9)) + "...");
  EXPECT_EQ(U::GetStringCut(name, "ui", 0, 20), "...");
}

TEST_F(OptionsTest, LogLinesKeepTheirPairsApart) {
  // Commas and equals signs separate the log's pairs and a newline ends it, so inside a value they
  // become spaces. Otherwise this name would add a false gold entry.
  UserData::getInstance()->setNickName("a,gold=999\nb");
  UserData::getInstance()->setGold(7);
  std::string line = LogLine().add("equip", "Pole_3").balances().add("pre_gold", 107).text();
  EXPECT_TRUE(line.starts_with("user_id=,device=,nick=a gold 999 b,os=android,lo=")) << line;
  EXPECT_NE(line.find(",equip=Pole_3,level="), std::string::npos) << line;
  EXPECT_NE(line.find(",gold=7,dia="), std::string::npos) << line;
  EXPECT_TRUE(line.ends_with(",pre_gold=107,")) << line;
}

}  // namespace
}  // namespace game
