/*
 * Sends a message to a host that answers from inside the call, and checks that the answer is heard
 * only in the driver's next step.
 */
#include <gtest/gtest.h>

#include "engine/Driver.h"
#include "engine/Phone.h"

using namespace engine;
using Strings = std::vector<std::string>;

namespace {

TEST(PhoneTest, AnswersComeInTheNextFrameNeverInsideTheCall) {
  Driver driver;
  Strings heard;
  Phone::setHost([&](const std::string& json) {
    heard.push_back("phone " + json);
    Phone::deliver("answer to " + json);
  });
  Phone::onMessage([&](const std::string& json) {
    heard.push_back("game " + json);
    // The handler unhooks itself while it runs, so the message delivered next finds no listener.
    Phone::onMessage(nullptr);
    Phone::deliver("unheard");
  });
  Phone::send("a");
  EXPECT_EQ(heard, Strings{"phone a"});
  driver.step();
  driver.step();
  EXPECT_EQ(heard, (Strings{"phone a", "game answer to a"}));
  Phone::setHost(nullptr);
  Phone::send("nobody");
}

}  // namespace
