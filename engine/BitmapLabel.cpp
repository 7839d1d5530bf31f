/*
 * Draws a single line of text from a picture font: a text file of letter measures and the texture
 * it names. A font is shared between labels for as long as one of them holds it. Each label keeps
 * a Layout, which turns the text into placed pictures and gives the size the label takes; drawing
 * only walks over those pictures, so a new text must be arranged before it shows.
 */
#include <charconv>
#include <map>
#include <unordered_map>

#include "engine/Files.h"
#include "engine/Glyphs.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace engine {

namespace {

struct Picture {
  Frame frame;
  Vec2 offset;  // of the picture's top left from the pen at the line's top, y down
  float advance = 0;
};

struct BitmapFont {
  std::unordered_map<char32_t, Picture> letters;
  float lineHeight = 0;
};
using BitmapFontPtr = std::shared_ptr<const BitmapFont>;

// The value of `key` in a line such as `char id=48 x=0 file="A.png"`.
std::string_view value(std::string_view line, std::string_view key) {
  // The space and the equals sign keep the key `x` from being found in `xoffset=`.
  std::string wanted = " " + std::string(key) + "=";
  size_t at = line.find(wanted);
  if (at == std::string_view::npos) return {};
  line.remove_prefix(at + wanted.size());
  if (line.starts_with('"')) return line.substr(1, line.find('"', 1) - 1);
  return line.substr(0, line.find_first_of(" \r"));
}

// A missing key or text that is no number gives 0; a minus sign is read, so offsets can be
// negative.
int number(std::string_view line, std::string_view key) {
  std::string_view text = value(line, key);
  int result = 0;
  std::from_chars(text.data(), text.data() + text.size(), result);
  return result;
}

BitmapFontPtr read(std::string_view file) {
  auto font = std::make_shared<BitmapFont>();
  std::string text = Files::need(file, "font").value_or("");
  Ptr<Texture> texture;
  for (std::string_view rest = text; !rest.empty();) {
    std::string_view line = rest.substr(0, rest.find('\n'));
    // The last line may lack a newline, so the step is kept within the text.
    rest.remove_prefix(std::min(rest.size(), line.size() + 1));
    if (line.starts_with("page ")) texture = Textures::load(Files::beside(file, value(line, "file")));
    float point = texture ? 1 / texture->pixelsPerPoint() : 1;
    auto points = [&](std::string_view key) { return static_cast<float>(number(line, key)) * point; };
    if (line.starts_with("common ")) font->lineHeight = points("lineHeight");
    if (line.starts_with("char ") && texture) {
      Picture& p = font->letters[static_cast<char32_t>(number(line, "id"))];
      auto pixels = [&](std::string_view key) { return static_cast<float>(number(line, key)); };
      p.frame.texture = texture;
      // The cutout stays in texture pixels while lengths are in points: at 2 pixels per point, a
      // width of 30 is drawn 15 wide.
      p.frame.pixels = {pixels("x"), pixels("y"), pixels("width"), pixels("height")};
      p.frame.size = {points("width"), points("height")};
      p.offset = {points("xoffset"), points("yoffset")};
      p.advance = points("xadvance");
    }
  }
  // The height stands before the page that tells the scale.
  if (texture) font->lineHeight /= texture->pixelsPerPoint();
  return font;
}

BitmapFontPtr fontOf(std::string_view file) {
  // The entries are weak, so a font goes with its last label and is read again when next wanted.
  static auto* fonts = new std::map<std::string, std::weak_ptr<const BitmapFont>, std::less<>>;
  std::weak_ptr<const BitmapFont>& known = (*fonts)[std::string(file)];
  BitmapFontPtr font = known.lock();
  if (!font) known = font = read(file);
  return font;
}

}  // namespace

// The placed letters point into the font's map, so `font` must be held as long as they are.
struct BitmapLabel::Layout {
  std::string text;
  BitmapFontPtr font;
  struct Placed {
    const Picture* picture;
    Vec2 at;  // lower left
  };
  std::vector<Placed> letters;

  Size arrange() {
    letters.clear();
    if (!font) return {};
    float x = 0;
    for (char32_t code : decodeUtf8(text)) {
      auto known = font->letters.find(code);
      // A letter the font lacks takes no room.
      if (known == font->letters.end()) continue;
      const Picture& p = known->second;
      // The file measures down from the line's top, the label up from its bottom: line height 40,
      // offset 6 and picture height 30 put the lower edge at 4.
      letters.push_back({&p, {x + p.offset.x, font->lineHeight - p.offset.y - p.frame.size.height}});
      x += p.advance;
    }
    return {x, font->lineHeight};
  }
};

BitmapLabel::BitmapLabel(std::string_view text, std::string_view font) : layout_(std::make_unique<Layout>()) {
  layout_->text = text;
  if (!font.empty()) layout_->font = fontOf(font);
  setSize(layout_->arrange());
}

BitmapLabel::~BitmapLabel() = default;

void BitmapLabel::setText(std::string_view text) {
  if (layout_->text == text) return;
  layout_->text = text;
  setSize(layout_->arrange());
}

const std::string& BitmapLabel::text() const { return layout_->text; }

void BitmapLabel::draw(Renderer& renderer, const Affine& transform, Color tint) {
  for (const Layout::Placed& letter : layout_->letters)
    renderer.frame(letter.picture->frame, transform * Affine{1, 0, 0, 1, letter.at.x, letter.at.y}, tint);
}

}  // namespace engine
