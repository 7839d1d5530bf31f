#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "game/data/DataRanking.h"
#include "game/ui/Buttons.h"
#include "game/ui/Screen.h"

namespace game {

class DataGuild;
class GuildPage;
class MasterScene;

// The player's guild, in four tabs: its crew, its skills, its shop and its recruits. What changes is saved at
// once; the day's end closes the screen.
class GuildLayer : public Screen {
 public:
  enum Tab { Info = 1, Skills, Shop, Recruits };
  GuildLayer(MasterScene* hub, int firstTab);
  void close() override;

  MasterScene* hub() const { return hub_; }
  // While a page covers the top bar, the counters are away.
  void showCounters(bool shown);

  // --- the guild's place among all others; 0 without one, or until it is known
  int rank() const { return rank_; }
  void requestRank();

 private:
  void showTab(int tab);
  void schGMedal();
  void askToDonate();
  void processDonate();

  MasterScene* hub_;
  Ptr<Tabs> tabs_;
  Ptr<GuildPage> page_;
  int rank_ = 0;
};

// One tab of it, built when it is chosen and gone with the next.
class GuildPage : public Layer {
 public:
  GuildPage(GuildLayer* owner, std::string_view layout);
  Widget* root() const { return root_; }
  // The guild's place has come.
  virtual void showRank() {}

 protected:
  MasterScene* hub() const { return owner_->hub(); }
  static DataGuild& guild();
  // Asks on the page "Panel_CrewName" what one of the crew is called from now on.
  void askCrewName(const std::string& now, std::function<void(const std::string& name)> named);
  GuildLayer* owner_;

 private:
  Ptr<Widget> root_;
};

}  // namespace game
