/*
 * Checks file lookup, reading and writing, and the key-value store built on them, against real
 * files in a scratch folder. The store tests fill one Store, flush it and open a second one on the
 * same path, so that what counts is what reached the disk. Others damage the file, block its way
 * or kill its writer first, then look at both the returned values and the files left behind. Root
 * and search paths are static state of Files, which the fixture puts back after each test.
 */
#include "engine/Files.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "engine/Store.h"
#include "tests/engine/Scratch.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

class FilesTest : public testing::Test {
 protected:
  ~FilesTest() override {
    Files::setRoot(root_);
    Files::setSearchPaths({});
  }
  void put(const std::string& name, std::string_view content) { scratch_.put(name, content); }
  Scratch scratch_;
  // Read while the fixture is built, before a test body can change the root, so the destructor has
  // the old value to restore.
  std::string root_ = Files::root();
};

TEST_F(FilesTest, LooksInTheLanguageThenInTheSharedFolderThenInTheRoot) {
  put("locale/ko/a.txt", "ko");
  put("res/a.txt", "res");
  put("res/b.txt", "res");
  put("res/c/B.txt", "deep");
  Files::setRoot(scratch_.path());
  Files::setSearchPaths({"locale/ko", "res"});
  EXPECT_EQ(Files::read("a.txt"), "ko");
  EXPECT_EQ(Files::read("b.txt"), "res");
  EXPECT_EQ(Files::read("res/c/B.txt"), "deep");
  EXPECT_EQ(Files::read(scratch_.path() + "res/a.txt"), "res");
  // The name differs from res/b.txt in case alone, and res/c/B.txt lies a folder deeper: a search
  // neither ignores case nor descends. In the next line c is there, but as a folder.
  EXPECT_FALSE(Files::exists("B.txt"));
  EXPECT_FALSE(Files::exists("c"));
  // The same name now has to give another file, so an earlier answer must not outlive a change of
  // the search paths.
  Files::setSearchPaths({"res"});
  EXPECT_EQ(Files::read("a.txt"), "res");

  // Drops warnings from the steps above; the comparison below wants exactly one.
  takeWarnings();
  EXPECT_FALSE(Files::need("none.txt", "text"));
  EXPECT_EQ(takeWarnings(), std::vector<std::string>{"missing text: none.txt"});
}

TEST_F(FilesTest, StoreKeepsTextsOwnerOnlyAndWritesOnlyChanges) {
  // The length is given because the text holds a zero byte, where it would otherwise end: eight
  // single bytes and three for the Korean letter make 11.
  std::string path = scratch_.path() + "store", odd = std::string("+/=\"\\\n\0 한", 11);
  Store store;
  store.open(path);
  store.set("key", odd);
  store.set("gone", "1");
  store.remove("gone");
  EXPECT_TRUE(store.flush());
  struct stat info;
  ASSERT_EQ(::stat(path.c_str(), &info), 0);
  EXPECT_EQ(info.st_mode & 0777, 0600u);

  // With the file gone, a write would show by its return. Setting an equal value must not cause
  // one, though flush() still reports success.
  fs::remove(path);
  store.set("key", odd);
  EXPECT_TRUE(store.flush());
  EXPECT_FALSE(fs::exists(path)) << "nothing had changed";

  // A new key is a change even if its value is empty, so the whole store is written again, the old
  // key included.
  store.set("key2", "");
  EXPECT_TRUE(store.flush());
  Store again;
  again.open(path);
  EXPECT_EQ(again.get("key"), odd);
  EXPECT_TRUE(again.has("key2"));
  EXPECT_EQ(again.get("gone", "default"), "default");
}

TEST_F(FilesTest, WhatLiesInItsWayNeitherStopsNorOpensAFile) {
  const std::string path = scratch_.path() + "store", way = path + ".new", other = scratch_.path() + "other";
  put("other", "mine");
  fs::permissions(other, fs::perms::all);
  // Both calls have the same signature, so one loop plants first a symbolic, then a hard link
  // where the ".new" file would go. Writing through either would turn "mine" into "hers", as the
  // target is writable by all.
  for (const auto plant : {::symlink, ::link}) {
    ASSERT_EQ(plant(other.c_str(), way.c_str()), 0);
    EXPECT_TRUE(Files::write(path, "hers"));
    EXPECT_EQ(Files::read(path), "hers");
    EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_EQ(Files::read(other), "mine");
  }
}

TEST_F(FilesTest, DamagedStoreIsSetAsideWhole) {
  std::string path = scratch_.path() + "store";
  Store store;
  store.open(path);
  for (int i = 0; i < 20; ++i) store.set("key" + std::to_string(i), std::string(i, 'x'));
  ASSERT_TRUE(store.flush());
  const std::string good = *Files::read(path);

  testing::internal::CaptureStderr();
  std::mt19937 random(7);
  for (int round = 0; round < 100; ++round) {
    std::string bad = good;
    // Rounds 0, 3, 6 and so on cut the file to between 0 and size - 1 bytes. The others flip bits
    // of one byte with a value from 1 to 255; zero is left out because it would change nothing.
    if (round % 3 == 0)
      bad.resize(random() % bad.size());
    else
      bad[random() % bad.size()] ^= static_cast<char>(1 + random() % 255);
    put("store", bad);
    Store read;
    read.open(path);
    // One wrong byte anywhere condemns the whole store, even if key1 itself was untouched.
    EXPECT_FALSE(read.has("key1")) << round;
    EXPECT_FALSE(fs::exists(path));
    EXPECT_EQ(Files::read(path + ".damaged"), bad);
    // The store has to be usable again after the damaged file was moved away.
    read.set("new", "start");
    EXPECT_TRUE(read.flush());
  }
  EXPECT_NE(testing::internal::GetCapturedStderr().find("store is damaged"), std::string::npos);
}

TEST_F(FilesTest, OnlyWhatIsMissingIsMadeAnew) {
  const std::string fresh = scratch_.path() + "fresh", lost = scratch_.path() + "lost";
  const auto draw = [] { return "drawn"; };
  fs::create_symlink("/nowhere/at/all", lost);  // as unreadable as a bad disk
  std::string content;
  EXPECT_EQ(Files::read(fresh, content), Files::Reading::Missing);
  EXPECT_EQ(Files::readOrMake(fresh, draw), "drawn");
  EXPECT_EQ(Files::read(fresh, content), Files::Reading::Done);
  EXPECT_EQ(Files::read(lost, content), Files::Reading::Failed);
  // Failed is not Missing: new content here would replace something that may still exist, so
  // nothing is made.
  EXPECT_EQ(Files::readOrMake(lost, draw), std::nullopt);
  EXPECT_EQ(Files::readOrMake(scratch_.path() + "none/file", draw), std::nullopt) << "can't be kept";

  Store store;
  store.open(lost);
  EXPECT_FALSE(store.isReadable());
  // Setting works in memory, but flush() must refuse, or the few new keys would take the place of
  // the unread ones.
  store.set("key", "1");
  EXPECT_FALSE(store.flush());
  EXPECT_TRUE(fs::is_symlink(lost));
}

// A child writes without end and is killed in the middle, again and again.
TEST_F(FilesTest, KilledWriterNeverLeavesHalfAStore) {
  std::string path = scratch_.path() + "store";
  Store first;
  first.open(path);
  first.set("big", "");
  // Agrees with the empty "big", so the check below also holds if the child dies before its first
  // flush.
  first.set("count", "0");
  ASSERT_TRUE(first.flush());
  for (int round = 0; round < 30; ++round) {
    pid_t child = ::fork();
    if (child == 0) {
      Store store;
      store.open(path);
      for (int i = 0;; ++i) {
        // Length and count change together: for i = 8 there are 200001 letters "i" and the count
        // says 200001. A mixture of two writes would break the match.
        store.set("big", std::string(200'000 + i % 7, static_cast<char>('a' + i % 26)));
        store.set("count", std::to_string(200'000 + i % 7));
        store.flush();
      }
    }
    // A failed fork gives -1, and kill() with -1 would signal every process it may. The pause then
    // grows from 3 to 23.3 ms, to hit different moments of a write, and waitpid() makes sure that
    // the child is gone before the file is read.
    ASSERT_GT(child, 0);
    ::usleep(3000 + 700 * round);
    ::kill(child, SIGKILL);
    ::waitpid(child, nullptr, 0);
    Store store;
    store.open(path);
    ASSERT_TRUE(store.has("big"));
    ASSERT_EQ(store.get("big").size(), std::stoul(store.get("count")));
    ASSERT_FALSE(fs::exists(path + ".damaged"));
  }
}

}  // namespace
