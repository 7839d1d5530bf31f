/*
 * Loads each file of res/Csb as a layout and fails if takeWarnings or takeMisses has something to
 * report, then walks the finished tree to see that the texts of tab buttons have their dim twins.
 */
#include <filesystem>

#include "engine/Animation.h"
#include "engine/Widget.h"
#include "game/core/Texts.h"
#include "tests/core/GameFixture.h"

namespace game {
namespace {

using Strings = std::vector<std::string>;
using Layouts = GameFixture;

// A tab's dim look has texts of its own.
void expectDimTexts(const Node& node) {
  const auto* button = dynamic_cast<const Button*>(&node);
  const bool isTab = button && button->picture(Button::State::Disabled) == "Kit_Tab.png";
  for (const Ptr<Node>& child : node.children()) {
    expectDimTexts(*child);
    // A text Title on a tab needs a sibling Title_Off. The _Off texts themselves are passed over,
    // or each would ask for an _Off_Off.
    if (!isTab || !dynamic_cast<Text*>(child.get()) || child->name().ends_with("_Off")) continue;
    EXPECT_TRUE(node.child(child->name() + "_Off")) << "for " << child->name() << " in " << node.name();
  }
}

TEST_F(Layouts, LackNothing) {
  setLayoutTexts(layoutText);
  for (const auto& entry : std::filesystem::directory_iterator(Files::root() + "/res/Csb")) {
    const std::string file = "Csb/" + entry.path().filename().string();
    SCOPED_TRACE(file);
    // Otherwise what one layout has brought would serve the next.
    Armature::forgetAll();
    Fonts::forget();
    // Both lists are emptied before the load, so what is found after it comes from this file.
    takeWarnings();
    takeMisses();
    const Ptr<Widget> root = loadLayout(file);
    EXPECT_EQ(takeWarnings(), Strings{});
    EXPECT_EQ(takeMisses(), Strings{});
    expectDimTexts(*root);
  }
}

}  // namespace
}  // namespace game
