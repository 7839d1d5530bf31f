#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/Node.h"

namespace engine {

enum class Align { Left, Center, Right };
enum class VAlign { Top, Center, Bottom };

// How a text looks. A font is a file, or a name given by Fonts::alias ("ui", "title").
struct TextStyle {
  std::string font = "ui";
  float size = 24;
  Color color = kWhite;
  Color outlineColor = kBlack;
  float outline = 0;
  Color shadowColor{0, 0, 0, 0};
  Vec2 shadow;
  Align align = Align::Left;
  VAlign valign = VAlign::Top;
  Size area;            // 0 = as large as the text
  bool shrink = false;  // too wide for the area: smaller, to 75 %, then wrapped
};

class Fonts {
 public:
  // "ui" and "title" mean another file in each language.
  static void alias(std::string_view name, std::string_view file);
  // Letters that a font lacks come from these, in order.
  static void setFallbacks(std::vector<std::string> files);
  // The width of one line, without drawing it and without a window.
  static float width(std::string_view text, std::string_view font, float size);
  static void forget();
};

// A text in a TrueType font. Its size is right directly after a change.
class Label : public Node {
 public:
  explicit Label(std::string_view text = {}, TextStyle style = {});
  ~Label() override;

  void setText(std::string_view text);
  const std::string& text() const;
  const TextStyle& style() const;
  void setStyle(TextStyle style);

  // Whole characters, not bytes; spaces count and show nothing. They keep what is set until the text changes.
  int letters() const;
  void setLetterOpacity(int index, int opacity);
  int letterOpacity(int index) const;
  void setLetterColor(int index, Color color);

  // The box that the letters really take, in this node's space; for the list of texts that leave their box.
  Rect inkBox() const;
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 private:
  struct Layout;
  std::unique_ptr<Layout> layout_;
};

// A text in a font made of pictures (`.fnt`, text format, with its sheet).
class BitmapLabel : public Node {
 public:
  explicit BitmapLabel(std::string_view text = {}, std::string_view font = {});
  ~BitmapLabel() override;
  void setText(std::string_view text);
  const std::string& text() const;
  void draw(Renderer& renderer, const Affine& transform, Color tint) override;

 private:
  struct Layout;
  std::unique_ptr<Layout> layout_;
};

}  // namespace engine
