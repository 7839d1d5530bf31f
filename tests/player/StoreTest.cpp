/*
 * Exercises the phone's own key-value store and the downloaded tables that lie in it as JSON text.
 * Values go in through SaveGameData and come back as text through LoadGameData, with a default
 * where nothing was saved. Each test builds its own Device and so begins with an empty store.
 * DataManager is a single shared object, so its RequestStopFlag has to be lowered before a read
 * can be judged by it.
 */
#include <gtest/gtest.h>

#include "tests/player/Device.h"

namespace game {
namespace {

TEST(LocalStore, ReadsDefaultsUntilSaved) {
  Device device;
  struct {
    // Plain ints, because the last row also asks for 0 and DB_END, which answer with empty text.
    std::vector<int> keys;
    const char* value;
  } cases[] = {{{DB_EFFECT, DB_BGM, DB_PUSH, DB_PUSH_MOVE, DB_CHAT, DB_VIBRATE}, "true"},
               {{DB_TERMS, DB_SIGN, DB_LOCALE, DB_DOWN_ACHIEVEMENT, DB_DOWN_BUILD}, "NO"},
               {{DB_TESTMODE, DB_CHATMODE, DB_SOCIAL_ID, DB_DAILY, DB_AUTOFISHING, DB_VIP_PLUS}, "false"},
               {{DB_SSO_KEY, DB_DOWN_VERSION, DB_TUTORIAL, DB_VIPPOPUP, DB_PLAYER, DB_GUILD, DB_URL}, "0"},
               {{DB_SERVER_TIME_GAP, 0, DB_END}, ""}};
  for (auto& c : cases) {
    for (int key : c.keys) EXPECT_EQ(GameData::LoadGameData(static_cast<GAMEDATA>(key)), c.value) << key;
  }
}

TEST(LocalStore, KeepsWhatWasSavedAndShowsNoneOfIt) {
  Device device;
  // The length is given because the zero byte would otherwise end the text after one letter. The
  // blank keeps b from being read as a third digit of the hex escape.
  std::string odd("a\0\xff b", 5);
  GameData::SaveGameData(DB_SSO_KEY, odd);
  GameData::SaveGameData(DB_CHAT, false);
  GameData::SaveGameData(DB_SOCIAL_ID, "someone");
  GameData::SaveGameData(DB_DOWN_SHOP, "{}");
  GameData::flush();
  std::string file = Files::read(device.scratch.path() + "store").value_or("");
  ASSERT_FALSE(file.empty());
  EXPECT_EQ(file.find("DB_"), file.npos);
  EXPECT_EQ(file.find("someone"), file.npos);

  // Another folder is another phone; back in the first one everything is still there.
  {
    Scratch other;
    Files::setWritable(other.path());
    EXPECT_EQ(GameData::LoadGameData(DB_SSO_KEY), "0");
    Files::setWritable(device.scratch.path());
  }
  EXPECT_EQ(GameData::LoadGameData(DB_SSO_KEY), odd);
  EXPECT_FALSE(GameData::isOn(DB_CHAT));

  // Settings and account go back to their defaults, but the downloaded table stays.
  GameData::resetGameData();
  EXPECT_EQ(GameData::LoadGameData(DB_SSO_KEY), "0");
  EXPECT_TRUE(GameData::isOn(DB_CHAT));
  EXPECT_EQ(GameData::LoadGameData(DB_DOWN_SHOP), "{}");
  EXPECT_EQ(GameData::LoadGameData(DB_SOCIAL_ID), "false");
}

TEST(LocalStore, ReportsDamagedTables) {
  Device device;
  DataManager* data = DataManager::getInstance();
  auto stops = [&](auto reads) {
    data->RequestStopFlag = false;
    reads();
    return data->RequestStopFlag;
  };
  EXPECT_FALSE(stops([&] { EXPECT_FALSE(data->loadDownJson(DB_PLAYER, true).present()); }));
  EXPECT_FALSE(stops([&] { EXPECT_FALSE(data->loadDownJson(DB_DOWN_SHOP, false).present()); }));
  // The same missing table raises the flag only when it is asked for with true.
  EXPECT_TRUE(stops([&] { EXPECT_FALSE(data->loadDownJson(DB_DOWN_SHOP, true).present()); }));
  EXPECT_TRUE(stops([&] { EXPECT_FALSE(data->isEnableDownJson(DB_DOWN_SHOP)); }));
  // An empty Json is stored as the word null, and that still counts as a table that is there.
  data->saveDownJson(Json(), DB_DOWN_SHOP);
  EXPECT_EQ(GameData::LoadGameData(DB_DOWN_SHOP), "null");
  EXPECT_FALSE(stops([&] { EXPECT_TRUE(data->isEnableDownJson(DB_DOWN_SHOP)); }));
  data->RequestStopFlag = true;
}

}  // namespace
}  // namespace game
