// Layout files: how they are written stands in assets/README.md.
#include <algorithm>
#include <map>
#include <set>

#include "engine/Animation.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "engine/Widget.h"

namespace engine {

namespace {

// Empty until setLayoutTexts() is called. Texts are looked up once, while the nodes are built, so
// a layout loaded earlier shows its bare keys and keeps them.
std::function<std::string(std::string_view)> textLookup;

// The root keeps the layout's sheets loaded.
class LayoutRoot : public Panel {
 public:
  HeldSheets sheets;
};

// What a node may say, whatever its type.
const std::set<std::string_view> kMembers = {
    "align",    "anchor",    "animation", "area",    "armature", "bounce",      "children", "clip",
    "color",    "direction", "disabled",  "enabled", "fill",     "fillOpacity", "flipX",    "font",
    "from",     "gap",       "inner",     "like",    "limit",    "loop",        "name",     "normal",
    "opacity",  "outline",   "part",      "percent", "picture",  "placeholder", "pos",      "pressed",
    "rotation", "scale",     "scrollBar", "shadow",  "shrink",   "size",        "tag",      "text",
    "touch",    "type",      "valign",    "visible", "z"};

void warnOf(std::string_view file, const std::string& fault) {
  warn("layout " + std::string(file) + ": " + fault);
}

// A node of a layout, joined with the cell that it is like.
struct Part {
  Json json;  // but for its children
  std::vector<Part> children;
};

// Reads a layout with the cells in it, each cell once.
class Joiner {
 public:
  // Works together with join(): a node that is "like" a cell comes back here for the cell's file,
  // so cells may build on other cells. The sheets of every file read on the way gather in sheets_.
  // A file that can't be had gives a Part with empty json, which join() reports for cells.
  Part read(std::string_view file) {
    std::optional<std::string> text = Files::need(file, "layout");
    if (!text) return {};
    Json json = Json::parse(*text);
    if (!json["root"]) warnOf(file, "no JSON with a root");
    json["sheets"].each([&](std::string_view, const Json& sheet) { sheets_.push_back(sheet.asText()); });
    return join(json["root"], file);
  }
  // The sheets that the layout and its cells take their pictures from.
  const std::vector<std::string>& sheets() const { return sheets_; }

 private:
  Part join(const Json& json, std::string_view file) {
    Part part;
    if (json.has("like")) {
      // The entry is made before its file is read. A cell that is like itself, directly or through
      // others, thus finds its own empty entry and ends in the warning below instead of recursing
      // forever. The nested reads may add entries meanwhile, as a map's elements stay in place.
      auto [cell, isNew] = cells_.try_emplace(json.text("like"));
      if (isNew) cell->second = read(cell->first);
      // A copy, so that what this node changes doesn't reach the next node that is like the same
      // cell.
      part = cell->second;
      if (!part.json) warnOf(file, cell->first + " is missing, damaged or like itself");
    }
    change(part, json, file);
    return part;
  }

  // Lays a node's members and children over a part, which is empty for a node without a cell.
  // Calls itself for named children, so a change can reach down to any depth.
  void change(Part& part, const Json& json, std::string_view file) {
    json.each([&](std::string_view member, const Json&) {
      if (!kMembers.contains(member))
        warnOf(file, "no such member \"" + std::string(member) + "\" (" + nameOf(json) + ")");
    });
    // The part's children are kept apart from its json, so they survive this and are changed one
    // by one below.
    part.json = part.json ? joined(json, part.json) : json;
    // Where the next one is added: behind the one before it.
    std::vector<Part>* row = &part.children;
    size_t place = row->size();
    // A child with a type, a "like" or no name is new; any other changes the part of that name.
    // With the cell's children a and b, the list [change of a, new x] first sets place to 0 + 1,
    // then inserts x at 1, giving a, x, b. With x alone, place is still 2 and the result is a, b,
    // x.
    json["children"].each([&](std::string_view, const Json& child) {
      const std::string name = nameOf(child);
      if (name.empty() || child.has("type") || child.has("like")) {
        row->insert(row->begin() + place++, join(child, file));
      } else if (auto [itsRow, itsPlace] = find(part, name); itsRow) {
        change((*itsRow)[itsPlace], child, file);
        // Later new children follow the changed one into its row, even if that lies deeper than
        // this node's own children.
        row = itsRow;
        place = itsPlace + 1;
      } else {
        warnOf(file, nameOf(part.json) + " has no " + name + " to change");
      }
    });
  }

  // The cell's members count where the node has none of its own.
  static Json joined(const Json& json, const Json& cell) {
    // Members are replaced whole, not merged: a cell with type "panel" and z 1, under a node with
    // z 5, gives z 5 and type "panel". The children are left out because they live on as Parts.
    JsonWriter both;
    both.beginObject();
    json.each([&](std::string_view member, const Json& value) {
      if (member != "children") both.add(member, value);
    });
    cell.each([&](std::string_view member, const Json& value) {
      if (member != "children" && !json.has(member)) both.add(member, value);
    });
    return Json::parse(both.endObject().take());
  }

  // "part" goes before "name", so a change can find a child and rename it at once: part "title"
  // with name "heading" is found as "title", yet the node made from it is called "heading".
  static std::string nameOf(const Json& json) { return json.text("part", json.text("name")); }

  // Direct children before grandchildren.
  static std::pair<std::vector<Part>*, size_t> find(Part& part, std::string_view name) {
    // The list of rows grows while it is walked, which makes the search go level by level; hence
    // the index, as push_back may move the elements. Of several parts with one name, the first on
    // the highest level is found.
    std::vector<std::vector<Part>*> rows{&part.children};
    for (size_t i = 0; i < rows.size(); ++i)
      for (size_t place = 0; place < rows[i]->size(); ++place) {
        Part& child = (*rows[i])[place];
        if (nameOf(child.json) == name) return {rows[i], place};
        rows.push_back(&child.children);
      }
    // A null row tells change() that nothing was found.
    return {};
  }

  std::vector<std::string> sheets_;
  std::map<std::string, Part> cells_;
};

// Without a lookup the key itself is shown; an empty text is never looked up.
std::string lookedUp(const Json& json) {
  std::string text = json.text("text");
  return textLookup && !text.empty() ? textLookup(text) : text;
}

Vec2 pair(const Json& json, Vec2 otherwise = {}) {
  return {static_cast<float>(json[0].asDouble(otherwise.x)),
          static_cast<float>(json[1].asDouble(otherwise.y))};
}

Size sizeOf(const Json& json) {
  Vec2 size = pair(json);
  return {size.x, size.y};
}

// What is missing keeps the default of TextStyle for font and size. A missing or unknown word for
// the alignment means left and top. The outline is a list of colour and width, the shadow one of
// colour, x and y.
TextStyle styleOf(const Json& json) {
  TextStyle style;
  style.font = json.text("font", style.font);
  style.size = static_cast<float>(json.number("size", style.size));
  style.color = parseColor(json.text("color"));
  if (Json outline = json["outline"]) {
    style.outlineColor = parseColor(outline[0].asText(), kBlack);
    style.outline = static_cast<float>(outline[1].asDouble());
  }
  if (Json shadow = json["shadow"]) {
    style.shadowColor = parseColor(shadow[0].asText(), kBlack);
    style.shadow = {static_cast<float>(shadow[1].asDouble()), static_cast<float>(shadow[2].asDouble())};
  }
  std::string align = json.text("align"), valign = json.text("valign");
  style.align = align == "center" ? Align::Center : align == "right" ? Align::Right : Align::Left;
  style.valign = valign == "center" ? VAlign::Center : valign == "bottom" ? VAlign::Bottom : VAlign::Top;
  style.area = sizeOf(json["area"]);
  style.shrink = json.flag("shrink");
  return style;
}

ScrollView::Direction directionOf(const Json& json) {
  std::string direction = json.text("direction");
  return direction == "horizontal" ? ScrollView::Direction::Horizontal
         : direction == "both"     ? ScrollView::Direction::Both
                                   : ScrollView::Direction::Vertical;
}

// The view gets its size ahead of the inner one, which may not be smaller than the view.
// readCommon() sets the view's size again later if the layout gives one.
void readScroll(ScrollView& view, const Json& json) {
  view.setDirection(directionOf(json));
  view.setSize(sizeOf(json["size"]));
  view.setInnerSize(sizeOf(json["inner"]));
  view.setScrollBar(json.flag("scrollBar"));
  view.setBounce(json.flag("bounce"));
}

void readPanel(Panel& panel, const Json& json) {
  if (json.has("fill")) panel.setFill(parseColor(json.text("fill"), kBlack));
  // Has to follow the fill, since setFill() replaces the alpha as well. With "fillOpacity" 128
  // alone, the panel's initial transparent black becomes half-transparent black.
  if (json.has("fillOpacity")) panel.setFillOpacity(json.integer("fillOpacity"));
  if (json.has("picture")) panel.setPicture(json.text("picture"));
  panel.setClipping(json.flag("clip"));
}

using Maker = Ptr<Node> (*)(const Json&);

Ptr<Node> makePanel(const Json& json) {
  auto panel = make<Panel>();
  readPanel(*panel, json);
  return panel;
}

Ptr<Node> makeButton(const Json& json) {
  // Here "disabled" names a picture; whether the button is disabled is told by "enabled" in
  // readCommon().
  return make<Button>(json.text("normal"), json.text("pressed"), json.text("disabled"));
}

Ptr<Node> makeText(const Json& json) { return make<Text>(lookedUp(json), styleOf(json)); }

Ptr<Node> makeBitmapText(const Json& json) { return make<BitmapLabel>(lookedUp(json), json.text("font")); }

Ptr<Node> makePicture(const Json& json) {
  auto picture = make<Picture>(json.text("picture"));
  picture->setFlipX(json.flag("flipX"));
  return picture;
}

Ptr<Node> makeSprite(const Json& json) {
  auto sprite = Sprite::create(json.text("picture"));
  sprite->setFlipX(json.flag("flipX"));
  return sprite;
}

Ptr<Node> makeBar(const Json& json) {
  auto bar = make<LoadingBar>(json.text("picture"));
  bar->setPercent(static_cast<float>(json.number("percent", 100)));
  bar->setFromRight(json.text("from") == "right");
  return bar;
}

Ptr<Node> makeList(const Json& json) {
  auto list = make<ListView>();
  readScroll(*list, json);
  list->setGap(static_cast<float>(json.number("gap")));
  return list;
}

Ptr<Node> makeScroll(const Json& json) {
  auto view = make<ScrollView>();
  readScroll(*view, json);
  return view;
}

Ptr<Node> makeField(const Json& json) {
  auto field = make<TextField>();
  field->setLimit(json.integer("limit"));
  field->setStyle(styleOf(json));
  std::string placeholder = json.text("placeholder");
  field->setPlaceholder(textLookup && !placeholder.empty() ? textLookup(placeholder) : placeholder);
  // Taken as it stands, unlike the placeholder, which is a key for the lookup.
  field->setText(json.text("text"));
  return field;
}

Ptr<Node> makeArmature(const Json& json) {
  std::string name = json.text("armature");
  // A screen may have loaded its figures before; all others are loaded here.
  std::string file = "Ani/" + name + ".ExportJson";
  if (!Armature::known(name) && Files::exists(file)) Armature::addFile(file);
  auto figure = Armature::create(name);
  // An absent "loop" is kept apart from a false one: it passes AsFile, not No.
  if (json.has("animation"))
    figure->play(json.text("animation"), !json.has("loop")   ? Armature::Loop::AsFile
                                         : json.flag("loop") ? Armature::Loop::Yes
                                                             : Armature::Loop::No);
  return figure;
}

// The keys are the words allowed as "type". A maker reads only what is peculiar to its type, and
// readCommon() does the rest. A new member must also be entered in kMembers, or the joiner warns
// of it.
const std::map<std::string, Maker, std::less<>> kMakers = {
    {"panel", makePanel},       {"button", makeButton},
    {"text", makeText},         {"bitmapText", makeBitmapText},
    {"picture", makePicture},   {"sprite", makeSprite},
    {"bar", makeBar},           {"list", makeList},
    {"scroll", makeScroll},     {"field", makeField},
    {"armature", makeArmature},
};

// In texts `size` and `color` speak of the letters.
bool isLettered(std::string_view type) { return type == "text" || type == "field"; }

// Members that every node may have; what isn't given stays as its type has it.
void readCommon(Node& node, const Json& json, std::string_view type) {
  node.setName(json.text("name"));
  if (json.has("tag")) node.setTag(json.integer("tag"));
  if (json.has("pos")) node.setPosition(pair(json["pos"]));
  if (json.has("anchor")) node.setAnchor(pair(json["anchor"]));
  // Set only when given, because setSize() marks buttons and pictures as sized, and they would no
  // longer take the size of their picture.
  if (Json size = json["size"]; size && !isLettered(type)) node.setSize(sizeOf(size));
  // A list gives x and y, a single number serves for both: 0.5 becomes {0.5, 0.5}.
  if (Json scale = json["scale"]) {
    Vec2 both = scale.isArray() ? pair(scale, {1, 1}) : Vec2{1, 1} * static_cast<float>(scale.asDouble(1));
    node.setScale(both.x, both.y);
  }
  node.setRotation(static_cast<float>(json.number("rotation")));
  if (json.has("opacity")) node.setOpacity(json.integer("opacity", 255));
  if (json.has("color") && !isLettered(type)) node.setColor(parseColor(json.text("color")));
  node.setZ(json.integer("z"));
  node.setVisible(json.flag("visible", true));
  if (auto* widget = dynamic_cast<Widget*>(&node)) {
    // A button turns touch on in its constructor, so an absent member must not turn it off here.
    if (json.has("touch")) widget->setTouchEnabled(json.flag("touch"));
    widget->setEnabled(json.flag("enabled", true));
  }
}

void readChildren(Node& parent, const Part& part, std::string_view file);

// Builds a node and everything below it. An unknown type gives null after a warning, and its
// children are dropped with it.
Ptr<Node> readNode(const Part& part, std::string_view file) {
  const Json& json = part.json;
  std::string type = json.text("type");
  auto maker = kMakers.find(type);
  if (maker == kMakers.end()) {
    warnOf(file, "no such type \"" + type + "\" (" + json.text("name") + ")");
    return nullptr;
  }
  Ptr<Node> node = maker->second(json);
  readCommon(*node, json, type);
  // A panel may be a mere place, and a text grows with its words.
  const bool grows = type == "panel" || type == "text";
  // For letters an absent "size" counts as 1 and passes; only a written 0 or less is reported. A
  // field is tested twice, for its letters and for its box. The box is measured after
  // readCommon(), so a picture without a "size" passes if its frame gave it one.
  if ((isLettered(type) && json.number("size", 1) <= 0) ||
      (!grows && std::min(node->size().width, node->size().height) <= 0))
    warnOf(file, type + " " + node->name() + " has no size, so nobody sees it");
  readChildren(*node, part, file);
  return node;
}

void readChildren(Node& parent, const Part& part, std::string_view file) {
  auto* list = dynamic_cast<ListView*>(&parent);
  auto* widget = dynamic_cast<Widget*>(&parent);
  for (const Part& each : part.children) {
    Ptr<Node> child = readNode(each, file);
    if (!child) continue;
    // Widgets in a list go through append(); plain nodes can't be items and are added to the inner
    // panel directly. For other widgets content() chooses the place, which in a scroll view is the
    // inner panel too.
    if (auto* item = dynamic_cast<Widget*>(child.get()); list && item)
      list->append(item);
    else
      (widget ? widget->content() : &parent)->add(child);
  }
}

}  // namespace

void setLayoutTexts(std::function<std::string(std::string_view)> lookup) { textLookup = std::move(lookup); }

Ptr<Widget> loadLayout(std::string_view file) {
  Joiner joiner;
  Part body = joiner.read(file);
  auto root = make<LayoutRoot>();
  // Comes before anything is built, since the panel and the makers look up their pictures as they
  // go.
  root->sheets = HeldSheets(joiner.sheets());
  // A cell may also be opened alone, to look at it, and needn't be a panel.
  if (body.json.text("type", "panel") != "panel") body = {.children = {body}};
  // A cell wrapped just above leaves this json empty, so the root takes the defaults and the cell
  // is built as its only child. A missing file likewise ends as a bare root.
  readPanel(*root, body.json);
  readCommon(*root, body.json, "panel");
  // Replaces whatever size the file gave its root.
  root->setSize(kCanvas);
  readChildren(*root, body, file);
  return root;
}

Ptr<Widget> centredLayout(std::string_view file) {
  Ptr<Widget> root = loadLayout(file);
  // Overrides the anchor and position that the file may have set.
  root->setAnchor({0.5f, 0.5f});
  root->setPosition(kCentre);
  return root;
}

}  // namespace engine
