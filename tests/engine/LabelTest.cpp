/*
 * Checks what labels show and how much room they take, with the game's own fonts and texts. The
 * results are read from measurements: size() for the laid out text, inkBox() for the marks
 * themselves, and Fonts::width() as a yardstick. Letters are looked up in the font called "ui" and
 * then in a list of fallbacks, which some tests exchange to see where a letter comes from. Files
 * and Fonts keep these settings beyond a single label, so the fixture sets them anew for each
 * test.
 */
#include "engine/Label.h"

#include <set>

#include "engine/Files.h"
#include "engine/Glyphs.h"
#include "engine/SourceDir.h"
#include "tests/engine/Stage.h"

using namespace engine;

namespace {

class LabelTest : public Stage {
 protected:
  // The alias is set here every time, so one that a test has pointed at another language's font
  // doesn't reach the next test. Warnings so far are dropped, as one test counts its own.
  LabelTest() {
    Files::setRoot(sourceDir() + "/assets");
    Files::setSearchPaths({"res"});
    Fonts::alias("ui", "Common/Fonts/NanumGothicBold.ttf");
    Fonts::setFallbacks({"Common/Fonts/NotoSansSC-Bold.ttf", "Common/Fonts/NotoSansTC-Bold.ttf"});
    takeWarnings();
  }
  ~LabelTest() override {
    Files::setRoot(root_);
    Files::setSearchPaths({});
    Fonts::setFallbacks({});
  }

 private:
  std::string root_ = Files::root();
};

// The fonts are cut down to the letters that people write: art/kit/fonts.py. One that another language's font
// has to lend looks like a misprint.
TEST_F(LabelTest, EveryLanguageHasTheLettersOfItsTextsAndNames) {
  struct Row {
    std::string language;
    // Letters that players or characters may have in their names without their being in any text
    // file.
    std::u32string names;
    std::vector<std::string> second;  // for what the first font leaves to it
  };
  const char* hangul = "Common/Fonts/NanumGothicBold.ttf";
  const Row rows[] = {{"ko", U"뷁햏", {hangul}},
                      {"en", U"éñß", {hangul}},
                      {"jp", U"髙﨑煒翊", {"Common/Fonts/NotoSansJP-Rare.ttf"}},
                      {"cn", U"堃囧煒翊瑄", {}},
                      {"tw", U"煒佢咗翊瑄囧", {}}};
  for (const auto& [language, names, second] : rows) {
    Fonts::alias("ui", "locale/" + language + "/Common/Fonts/NanumGothicBold.ttf");
    Fonts::setFallbacks(second);
    // A full stop may reach at most 0.03 below the foot of the H; the tail of a comma goes deeper.
    EXPECT_GT(Font::named("ui")->ink('.').bottom(), Font::named("ui")->ink('H').bottom() - 0.03f)
        << language << ": 1.5 reads like 1,5";
    std::u32string written = names;
    for (const char* name : {"strings", "story", "tutorial", "speech"}) {
      const std::optional<std::string> texts = Files::read("locale/" + language + "/" + name + ".json");
      ASSERT_TRUE(texts) << language << " " << name;
      // The whole file is decoded, keys and punctuation included, which checks a little more than
      // is ever shown.
      written += decodeUtf8(*texts);
    }
    constexpr std::u32string_view kLanguages = U"한국어简体";  // they call themselves so everywhere
    // The set has each letter tested once, however often the texts use it.
    for (char32_t letter : std::set<char32_t>(written.begin(), written.end())) {
      if (letter <= ' ' || kLanguages.find(letter) != kLanguages.npos) continue;
      // having() gives the font that can draw the letter, be it "ui" itself or one of the
      // fallbacks set above, and null if there is none.
      EXPECT_TRUE(Font::named("ui")->having(letter))
          << language << " U+" << std::hex << static_cast<uint32_t>(letter);
    }
  }
}

TEST_F(LabelTest, AnEmojiIsAPicture) {
  Fonts::setFallbacks({"Common/Fonts/NotoColorEmoji.ttf"});
  for (char32_t letter : U"😀😂😍👍🙏🎣🐟🐙❤🎉👑👩🇰🫶") {
    // The loop runs over an array, so it also meets the zero that ends the literal.
    if (!letter) continue;
    Font* font = Font::named("ui")->having(letter);
    ASSERT_TRUE(font) << std::hex << static_cast<uint32_t>(letter);
    EXPECT_NEAR(font->advance(letter), 1.2f, 0.1f) << std::hex << static_cast<uint32_t>(letter);
  }
  // Joined to others, or told to be in colour or of a skin, it takes no more room.
  const std::pair<const char*, const char*> kSameWidth[] = {
      {"\u2764\uFE0F", "\u2764"}, {"👍🏽", "👍"}, {"👩\u200D👧", "👩👧"}, {"1\uFE0F\u20E3", "1"}};
  // Selectors, joiners, skin tones and the key cap add no width. A joined pair is as wide as its
  // two pictures side by side, not as one.
  for (const auto& [written, shown] : kSameWidth)
    EXPECT_FLOAT_EQ(Fonts::width(written, "ui", 24), Fonts::width(shown, "ui", 24)) << written;
}

TEST_F(LabelTest, TheSizeIsRightDirectlyAfterAChange) {
  Label label("Coins");
  // Asked without a frame in between: layout must not wait for drawing.
  float width = label.size().width;
  EXPECT_GT(width, 0);
  EXPECT_FLOAT_EQ(width, Fonts::width("Coins", "ui", 24));
  label.setText("Coins Coins");
  // More than double because of the blank between the words.
  EXPECT_GT(label.size().width, 2 * width);
  label.setText("Coins\nCoins");
  // The widest line counts, not the sum of them.
  EXPECT_FLOAT_EQ(label.size().width, width);
  float height = label.size().height;
  label.setStyle({.size = 48});
  EXPECT_NEAR(label.size().height, 2 * height, 0.01);
  // Four A and four V without kerning would be as wide as the sum of their advances; the pairs
  // must save more than 5 points at size 100.
  EXPECT_LT(Fonts::width("AVAVAVAV", "ui", 100),
            4 * (Fonts::width("A", "ui", 100) + Fonts::width("V", "ui", 100)) - 5)
      << "pairs are kerned";
}

TEST_F(LabelTest, LettersAreWholeCharactersAndKeepTheirLookUntilTheTextChanges) {
  Label label("낚시 왕é!");
  // Two letters, the blank, two more letters and the exclamation mark, though they take 13 bytes.
  ASSERT_EQ(label.letters(), 6) << "spaces count";
  label.setLetterOpacity(1, 0);
  // There is no letter 17; this must be ignored and not write past the end.
  label.setLetterOpacity(17, 0);
  EXPECT_EQ(label.letterOpacity(0), 255);
  EXPECT_EQ(label.letterOpacity(1), 0);
  label.setOpacity(100);
  label.setStyle({.size = 30});
  EXPECT_EQ(label.letterOpacity(1), 0);
  label.setText("낚시 왕é!");
  EXPECT_EQ(label.letterOpacity(1), 0) << "the same text is no change";
  label.setText("낚시");
  EXPECT_EQ(label.letterOpacity(1), 255);
  // Neither byte is valid UTF-8 by itself, so each one stands for a letter instead of vanishing or
  // swallowing the next.
  EXPECT_EQ(Label("\xff\xc3").letters(), 2) << "bad bytes are letters, too";
}

TEST_F(LabelTest, LettersThatAFontLacksComeFromTheFallbacks) {
  // Simplified letters that the Korean font doesn't have.
  Fonts::setFallbacks({});
  // The width of whatever is shown in place of letters that no font has; the next steps compare
  // with it.
  float missing = Label("钓鱼").inkBox().width;
  Fonts::setFallbacks({"scales.json", "Common/Fonts/BossDamage.fnt"});
  EXPECT_EQ(Label("钓鱼").inkBox().width, missing) << "neither is a font";
  Fonts::setFallbacks({"Common/Fonts/NotoSansSC-Bold.ttf"});
  float found = Label("钓鱼").inkBox().width;
  // Two full-width letters at the default size of 24 come to about 48, so real ones exceed 40.
  EXPECT_GT(found, 40);
  EXPECT_NE(found, missing);
  // Half-width and ornate letters, which no font has.
  for (const auto& [written, plain] :
       {std::pair{"ﾐﾅ ﾊﾟ(´･ω･`)", "ミナ パ(´・ω・`)"}, {"(ﾟдﾟ)", "(゜д゜)"}, {"𝓜𝓲𝓷𝓪", "Mina"}}) {
    // Such letters are measured as their plain forms. The half-width ha and the mark after it even
    // melt into one letter, so the counts may differ while the widths agree.
    EXPECT_EQ(Label(written).inkBox().width, Label(plain).inkBox().width) << written;
    EXPECT_EQ(Fonts::width(written, "ui", 20), Fonts::width(plain, "ui", 20)) << written;
  }
}

TEST_F(LabelTest, TextsWrapShrinkAndAlignInTheirArea) {
  // Counts lines by dividing the height by that of a single line, rounded because heights are
  // fractions. A zero in an area's height sets no limit.
  auto lines = [](const Label& label) {
    return static_cast<int>(std::lround(label.size().height / Label("x").size().height));
  };
  EXPECT_EQ(lines(Label("One two three four five six", {.area = {150, 0}})), 3);
  // Japanese has no blanks to break at, so any letter may start a line: 15 letters of about 24
  // points, six to a line, make three lines.
  EXPECT_EQ(lines(Label("釣りをする人はとても楽しいです", {.area = {150, 0}})), 3);
  // A word wider than the area is broken inside as a last resort.
  EXPECT_EQ(lines(Label("Unbreakableunbreakable", {.area = {150, 0}})), 2);
  EXPECT_EQ(lines(Label("a\n\nb", {.area = {150, 0}})), 3);

  float width = Fonts::width("Ready to fish", "ui", 24);
  // The area is exactly as wide as the text, so a rounding error in the comparison would already
  // wrap it.
  Label fits("Ready to fish", {.area = {width, 0}});
  EXPECT_EQ(lines(fits), 1) << "what just fits doesn't wrap";
  // Shrinking to 80 % is enough here, and the text stays on one line.
  Label shrunk("Ready to fish", {.area = {width * 0.8f, 30}, .shrink = true});
  EXPECT_LE(shrunk.inkBox().right(), width * 0.8f);
  EXPECT_LT(shrunk.inkBox().height, fits.inkBox().height) << "smaller";
  // This would need 60 %, which is below the limit, so it wraps and its ink becomes taller than
  // one line.
  Label wrapped("Ready to fish", {.area = {width * 0.6f, 0}, .shrink = true});
  EXPECT_GT(wrapped.inkBox().height, fits.inkBox().height) << "too wide even at 75 %";
  // A number has no such limit: it shrinks as far as it must, since one split over two lines would
  // be misread.
  Label number("1,234,567", {.area = {50, 0}, .shrink = true});
  EXPECT_LT(number.inkBox().height, fits.inkBox().height) << "numbers never fall apart";
  EXPECT_LE(number.inkBox().right(), 50);

  Rect right = Label("x", {.align = Align::Right, .valign = VAlign::Bottom, .area = {200, 100}}).inkBox();
  EXPECT_GT(right.left(), 180);
  // The y axis points up, so text at the bottom has a small top.
  EXPECT_LT(right.top(), 30);
  Rect middle = Label("x", {.align = Align::Center, .valign = VAlign::Center, .area = {200, 100}}).inkBox();
  EXPECT_NEAR(middle.centre().x, 100, 1);
  EXPECT_NEAR(middle.centre().y, 50, 5);
}

TEST_F(LabelTest, AMissingFontIsNamedOnceAndTheTextShowsInAnother) {
  Label label("Text", {.font = "Common/Fonts/None.ttf"});
  Label again("Text", {.font = "Common/Fonts/None.ttf"});
  std::vector<std::string> warnings = takeWarnings();
  // Two labels ask for the same missing font, but one warning is enough.
  ASSERT_EQ(warnings.size(), 1u);
  EXPECT_NE(warnings[0].find("Common/Fonts/None.ttf"), std::string::npos);
  EXPECT_GT(label.size().width, 0);
}

TEST_F(LabelTest, BitmapFontsMeasureInPoints) {
  BitmapLabel label("110", "Common/Fonts/BossDamage.fnt");
  // Half of the pixels: advances 34, 34 and 53, a line of 104.
  EXPECT_EQ(label.size(), (Size{60.5f, 52}));
  label.setText("1?");
  EXPECT_EQ(label.size().width, 17) << "a letter that the font lacks takes no room";
}

}  // namespace
