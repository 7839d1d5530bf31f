/*
 * Builds the tabbed pages of fish for the panels derived from it and keeps each page once it is
 * made. initTabs() sets up the tabs and opens the first; from then on a change of tab goes through
 * initLayer(), which hides the old page, finds or builds the new one and calls showPage() to draw
 * it. `page_` is null before that, so cell() and eachCell() may be used only afterwards.
 */
#include "game/aquarium/FishPages.h"

#include <algorithm>

#include "engine/Format.h"
#include "game/core/Texts.h"
#include "game/player/UserData.h"
#include "game/sync/AchManager.h"
#include "game/sync/BowlGold.h"

namespace game {

namespace {

constexpr int kColumns = 5;

// `id` is the number of the tab and the key in `pages_`, `tab` is part of node and layout names,
// and `text` labels the tab. They need not agree: 400 is "Etc" in the layouts, "Hero" on the tab
// and "Special" in its fish.
struct Kind {
  int id;
  const char *tab, *text;
  const char* grade;  // in the names of its fish
};
constexpr Kind kKinds[] = {{100, "Normal", "Normal", "Normal"},
                           {200, "Rare", "Rare", "Rare"},
                           {300, "Boss", "Boss", "Boss"},
                           {400, "Etc", "Hero", "Special"}};
constexpr int kFirst = 100;

}  // namespace

FishPages::FishPages(std::string_view word, std::string_view title, std::string_view other)
    : Screen(format("Csb/FishbowlLayer_%s.csb", word)), word_(word) {
  root()->find<Text>("Text_Title")->setText(text(title));
  root()->find<Text>("Text_MenuName")->setText(text(other));
}

void FishPages::initTabs(bool (*isNew)(const std::string& fish)) {
  std::vector<Tabs::Tab> tabs;
  for (const Kind& kind : kKinds) tabs.push_back({format("Tab_%s", kind.tab), kind.id, kind.text});
  tabs_ = make<Tabs>(root(), tabs, kFirst, [this](int page) { initLayer(page); });
  for (const Kind& kind : kKinds) {
    if (kind.id == kFirst) continue;
    const std::vector<std::string> fish = DataAchieve::fishesOf(kind.grade);
    root()
        ->find(format("Tab_%s", kind.tab))
        ->find("UI_Noti")
        ->setVisible(std::any_of(fish.begin(), fish.end(), isNew));
  }
  // Ends in the virtual showPage(), so this must run from the derived constructor, once the
  // members that showPage() reads are set.
  initLayer(kFirst);
}

void FishPages::initLayer(int page) {
  if (page_) page_->layout->setVisible(false);
  // May point into the map, since adding other pages to a std::map does not move this one.
  page_ = &pages_[page];
  if (!page_->layout) {
    // `page` must be an id from `kKinds`, as the result is used without a check.
    const Kind& kind = *std::find_if(std::begin(kKinds), std::end(kKinds),
                                     [page](const Kind& one) { return one.id == page; });
    page_->layout = centredLayout(format("Csb/FishbowlLayer_%s_%s.csb", word_, kind.tab));
    root()->add(page_->layout);
    int at = 0;
    for (const std::string& fish : DataAchieve::fishesOf(kind.grade)) {
      // Rows and columns count from 1: the eighth fish has `at` 7, so it is in row 7 / 5 + 1 = 2,
      // column 7 % 5 + 1 = 3.
      Widget* row = page_->layout->find<Widget>(format("Panel_All_%d", at / kColumns + 1));
      page_->cells[fish] = row->find<Widget>(format("Panel_%d", at % kColumns + 1));
      ++at;
    }
  }
  page_->layout->setVisible(true);
  // Runs at every showing, not just the first, so showPage() must bear being repeated.
  showPage();
}

Widget* FishPages::cell(const std::string& fish) const {
  auto found = page_->cells.find(fish);
  return found == page_->cells.end() ? nullptr : found->second;
}

const ObjAchieve& FishPages::record(const std::string& fish) {
  return *achievements()->dataAchieve.getFishPage(fish);
}

float FishPages::rateAt(const std::string& fish, int level) {
  return level > 0 ? player()->getFishProductMin(fish, level) : 0;
}

std::string FishPages::rate(const std::string& fish) {
  return format("%.1f/m", rateAt(fish, bookLevel(fish)));
}

}  // namespace game
