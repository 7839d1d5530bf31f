#pragma once

#include <map>
#include <string>
#include <string_view>

#include "game/data/DataAchieve.h"
#include "game/ui/Buttons.h"
#include "game/ui/Screen.h"

namespace game {

// Every fish of the game in four tabs, five to a row: what the fish book and the choice of fish have in
// common. A tab's page is built when it is first shown.
class FishPages : public Screen {
 protected:
  // `word` is in the names of its layouts, as in "Csb/FishbowlLayer_Book_Rare.csb"; `other` is the title of
  // the panel that "Button_Change" leads to.
  FishPages(std::string_view word, std::string_view title, std::string_view other);

  // With a badge on each other tab that holds something new. Called when the screen is made.
  void initTabs(bool (*isNew)(const std::string& fish));
  virtual void showPage() = 0;
  // The button or column of a fish on the page that is open; null when it is on another.
  Widget* cell(const std::string& fish) const;
  template <class Draw>
  void eachCell(Draw draw) {
    for (const auto& [fish, cell] : page_->cells) draw(fish, cell);
  }

  // What the fish book says of it: nothing when it was never caught.
  static const ObjAchieve& record(const std::string& fish);
  // Gold a minute at a level of the book; before the first it earns nothing.
  static float rateAt(const std::string& fish, int level);
  // What it earns now, as both panels show it.
  static std::string rate(const std::string& fish);

 private:
  struct Page {
    Ptr<Widget> layout;
    std::map<std::string, Widget*> cells;
  };
  void initLayer(int page);

  std::string word_;
  std::map<int, Page> pages_;
  Page* page_ = nullptr;
  Ptr<Tabs> tabs_;
};

}  // namespace game
