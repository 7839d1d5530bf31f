/*
 * Plays a script line by line: figures talk, pictures change, a curtain fades, and a hand asks for
 * a touch. onEnter calls begin, where a derived class reads the lines and starts showLine; that
 * takes the line at next_ and hands it to speak, fade or point. What moves the script on
 * afterwards is a touch, the end of a hold, or act, which lets the derived class perform
 * something. held_, typing_ and the visible finger decide which touches count. Once the lines are
 * used up, showLine closes the screen.
 */
#include "game/story/ScriptPlayer.h"

#include <algorithm>
#include <cmath>

#include "engine/Files.h"
#include "engine/Json.h"
#include "game/core/Numbers.h"
#include "game/core/SoundManager.h"
#include "game/core/Texts.h"
#include "game/player/UserData.h"
#include "game/ui/Artwork.h"
#include "game/ui/Buttons.h"
#include "game/ui/Typing.h"

namespace game {

namespace {

constexpr float kLetter = 0.03f;
constexpr double kFade = 1;
constexpr Vec2 kFigureOffset{0, 120};
constexpr Color kSilent{77, 77, 77};
// Half the side of a square: around a target at 300, 200 a touch counts from 200 to 400 across and
// from 100 to 300 up.
constexpr float kReach = 100;
constexpr float kLight = 6;  // the scale of what is dark around the hand
enum { kBackZ = -3, kDarkZ = -2, kFigureZ = -1, kTouchZ = 100 };
constexpr int kFingerZ = 2;

// Where a story happens, and what is heard there.
struct Place {
  const char* word;
  const char* picture;
  Music music;  // None: as before
};
constexpr Place kPlaces[] = {{"BED", "UI/BG/BG_Bedroom.png", Music::Home},
                             {"CASTLE", "UI/BG/BG_Castle.png", Music::Castle},
                             {"HALL", "UI/BG/Bg_Hall.png", Music::Castle},
                             {"DUNGEON", "UI/BG/BG_Dungeon.png", Music::Dungeon},
                             {"BLACK", "UI/BG/BG_Bedroom.png", Music::None}};

std::string speakerOf(const ScriptLine& line) {
  return line.N == "My" ? (player()->isDog() ? "DogPrince" : "CatPrincess") : line.N;
}

bool isPlayer(const std::string& name) { return name == "DogPrince" || name == "CatPrincess"; }

// A name without a file of its own gets the player's figure, so an unknown speaker still shows
// somebody.
std::string figureFile(const std::string& name) {
  if (name == "Ruza") return "Live2d_Beta";
  if (name == "Rado" || name == "Revu" || name == "Vovi") return "Live2d_" + name;
  if (name == "DogPrince") return "Prince_main";
  if (name == "CatPrincess") return "Princess_main";
  return player()->isDog() ? "Prince_main" : "Princess_main";
}

void setMood(Skeleton* figure, const std::string& mood) {
  std::string word =
      mood == "Smile" || mood == "Angry" || mood == "Serious" ? UtilManager::ToLower(mood) : "basic";
  figure->setSkin(word);
  figure->setAnimation("ani_" + word, true);
}

Ptr<Action> blinking() { return forever(sequence({show(), delay(1), hide(), delay(0.2)})); }

}  // namespace

// Appends to what the vector already holds and leaves it alone on failure. An empty array still
// counts as found; the player then closes at its first showLine.
bool readScript(std::string_view file, std::string_view name, std::vector<ScriptLine>& lines) {
  std::optional<std::string> content = Files::read(file);
  if (!content) return false;
  Json script = Json::parse(*content)[name];
  if (!script.isArray()) return false;
  for (size_t i = 0; i < script.size(); ++i) {
    Json line = script[i];
    lines.push_back(
        {line.text("T"), line.text("N"), line.text("D"), line.text("U"), line.text("S"), line.text("A")});
  }
  return true;
}

ScriptPlayer::ScriptPlayer(ScriptHost host, bool replay)
    : Screen("Csb/StoryLayer.csb", kBarsOfBelow),
      host_(host),
      replay_(replay),
      music_(sounds()->CurrentBgmId) {
  auto* dark = root()->find<Panel>("Panel_LayerBack");
  dark->setScale(1.5f);
  dark->setZ(kDarkZ);
  left_.place = root()->find("ArmatureNode_Left")->position() + kFigureOffset;
  right_.place = root()->find("ArmatureNode_Right")->position() + kFigureOffset;
  buildFinger();
  buildWords();

  auto* touch = root()->find<Widget>("Button_Touch");
  touch->setZ(kTouchZ);
  touch->onTouch([this](Widget*, TouchPhase phase) {
    if (phase == TouchPhase::Ended) touched();
  });
  auto* leave = root()->find<Widget>("Button_Skip");
  // One above the touch area, which would otherwise lie over it and take the press.
  leave->setZ(kTouchZ + 1);
  leave->setVisible(replay);
  onPress(leave, [this](Widget*) { skip(); });
  hideTalk();
}

void ScriptPlayer::buildFinger() {
  finger_ = centredLayout("Csb/TutorialLayer.csb");
  finger_->setVisible(false);
  add(finger_, kFingerZ);
  Ptr<Sprite> light = Sprite::create("Effect/tutorial.png");  // dark, with a hole to look through
  light->setName("Finger_BG");
  light->setScale(kLight);
  finger_->add(light, -1);
  finger_->find<Widget>("Button_Touch")->onTouch([this](Widget* area, TouchPhase phase) {
    Vec2 away = area->touch().position - target_;
    if (phase == TouchPhase::Ended && std::abs(away.x) <= kReach && std::abs(away.y) <= kReach) act();
  });
}

// The layout's own text shows where the typed one goes.
void ScriptPlayer::buildWords() {
  auto* written = root()->find<Text>("Text_Script");
  TextStyle style = written->style();
  style.align = Align::Center;
  style.valign = VAlign::Center;
  words_ = make<Label>("", style);
  words_->setPosition(written->position());
  root()->add(words_, 1);
}

// begin is virtual, so it waits for this moment instead of running in the constructor, where the
// derived class does not exist yet. entered_ keeps a second entry from starting the script again.
void ScriptPlayer::onEnter() {
  Screen::onEnter();
  if (!std::exchange(entered_, true)) begin();
}

bool ScriptPlayer::read(std::string_view file, std::string_view name) {
  if (readScript(file, name, lines_)) return true;
  setVisible(false);
  // begin runs inside onEnter, so closing waits for the timer instead of happening while the
  // screen is still entering.
  once("close", 0, [this](float) { close(); });
  return false;
}

Bars ScriptPlayer::bars(const Bars& below) const {
  Bars bars = below;
  bars.bonuses = bars.chat = false;
  return bars;
}

void ScriptPlayer::showSkip() { root()->find("Button_Skip")->setVisible(true); }

void ScriptPlayer::close() {
  // Typing is stopped first, since its callback holds a bare this.
  UtilManager::resetTypeMessage(words_);
  Screen::close();
}

void ScriptPlayer::restoreMusic() {
  if (music_ != sounds()->CurrentBgmId) sounds()->playBGM(music_);
}

void ScriptPlayer::onBackKey() { touched(); }

void ScriptPlayer::touched() {
  // Where the hand is shown, only a touch there goes on. One that began before it came up ends here.
  if (held_ || finger_->visible()) return;
  // The first touch only ends the typing and brings up the mark; the next one goes on.
  if (typing_) {
    UtilManager::resetTypeMessage(words_);
    return typed();
  }
  clickSound();
  showLine();
}

// --- one line after the other

void ScriptPlayer::showLine() {
  if (next_ >= lines_.size()) return close();
  const ScriptLine line = lines_[next_++];
  if (line.T == "IN") {
    setBG(line.N);
    fade(true);
  } else if (line.T == "OUT") {
    fade(false);
  } else if (line.T == "0" || line.T == "1") {
    // Until an "IN" line has set a known place, a replay darkens what lies behind it even for "0".
    speak(line, line.T == "1" || (replay_ && !place_));
  } else {
    point(line);
  }
}

// Clears the former line first, so a line by "NONE" leaves both sides empty and showSpeaker only
// has to bring back who is seen.
void ScriptPlayer::speak(const ScriptLine& line, bool dark) {
  hideTalk();
  finger_->setVisible(false);
  root()->find("Panel_LayerBack")->setVisible(dark);
  root()->find("Ui_Story_Bg")->setVisible(!line.S.empty());
  if (const std::string name = speakerOf(line); name != "NONE") showSpeaker(name, line);
  typing_ = true;
  // Letters are tinted: white leaves the label's own colour.
  UtilManager::typeMessage(words_, line.S, kLetter, kWhite, [this] { typed(); });
}

// Keeps one figure a side and builds a new one only when the speaker changes. So a mood lasts over
// lines that name none, and a newcomer starts with "Basic".
Skeleton* ScriptPlayer::figure(Side& side, const std::string& speaker) {
  if (side.figure && side.speaker == speaker) return side.figure;
  if (side.figure) side.figure->removeFromParent();
  side.speaker = speaker;
  side.figure =
      Skeleton::create(artwork()->getPlayerSkeletonDataCache("Ani/" + figureFile(speaker) + ".json"));
  side.figure->setPosition(side.place);
  side.figure->setScaleX(&side == &left_ ? 1 : -1);  // they look at each other
  setMood(side.figure, "Basic");
  root()->add(side.figure, kFigureZ);
  return side.figure;
}

void ScriptPlayer::showSpeaker(const std::string& name, const ScriptLine& line) {
  const bool left = line.D == "L";
  if (!left && line.D != "R") return;
  Skeleton* speaker = figure(left ? left_ : right_, name);
  if (!line.A.empty()) setMood(speaker, line.A);
  speaker->setVisible(true);
  speaker->setColor(kWhite);

  Side& other = left ? right_ : left_;
  if (!other.figure) figure(other, speakerOf({.N = "My"}));  // until somebody speaks there
  other.figure->setVisible(line.U != "T");
  other.figure->setColor(kSilent);

  auto* plate = root()->find<Text>(left ? "Text_Name_Left" : "Text_Name_Right");
  plate->setText(isPlayer(name) ? player()->getNickName() : text(name));
  plate->setVisible(true);
}

void ScriptPlayer::typed() {
  typing_ = false;
  if (!root()->find("Ui_Story_Bg")->visible()) return;  // nothing was said
  // next_ already points past the line on show: with five lines it is 5 at the fifth, so the end
  // mark blinks instead of the next mark.
  Node* mark = root()->find(next_ >= lines_.size() ? "Btn_Story_End" : "Btn_Story_Next");
  mark->stopActions();
  mark->run(blinking());
}

void ScriptPlayer::hideTalk() {
  for (Side* side : {&left_, &right_})
    if (side->figure) side->figure->setVisible(false);
  for (const char* part :
       {"Text_Name_Left", "Text_Name_Right", "Btn_Story_Next", "Btn_Story_End", "Ui_Story_Bg"}) {
    // Blinking runs forever and would show the mark again by itself.
    root()->find(part)->stopActions();
    root()->find(part)->setVisible(false);
  }
  words_->setVisible(false);
}

// --- places, fades and pauses

void ScriptPlayer::setBG(const std::string& word) {
  if (Node* old = root()->child("BG1")) old->removeFromParent();
  hideTalk();
  // An unknown word leaves no picture and keeps this false.
  place_ = false;
  for (const Place& place : kPlaces) {
    if (word != place.word) continue;
    place_ = true;
    if (place.music != Music::None) hear(place.music);
    Ptr<Sprite> picture = Sprite::create(place.picture);
    picture->setName("BG1");
    picture->setPosition(kCentre);
    picture->setScale(1.12f);
    if (word == "BLACK") picture->setColor(kBlack);
    root()->add(picture, kBackZ);
  }
}

// A curtain over everything; the next line follows by itself.
void ScriptPlayer::fade(bool in) {
  Node* curtain = root()->child("curtain");
  if (!curtain) curtain = root()->add(make<ColorBox>(), kTouchZ - 1, -1, "curtain");
  curtain->stopActions();
  // "IN" starts opaque and clears; "OUT" starts clear and stays opaque afterwards, so the next
  // "IN" can change the picture unseen.
  curtain->setOpacity(in ? 255 : 0);
  curtain->run(in ? fadeOut(kFade) : fadeIn(kFade));
  hold(kFade);
}

void ScriptPlayer::hold(double seconds, bool hidden) {
  // Makes touched ignore touches until goOn runs, by the timer or by an earlier call.
  held_ = true;
  if (hidden) {
    hideTalk();
    root()->find("Panel_LayerBack")->setVisible(false);
    setVisible(host_.hub);  // a stage is played meanwhile, the hub only looked at
  }
  once("hold", seconds, [this](float) { goOn(); });
}

void ScriptPlayer::goOn() {
  // When this is called before the time is up, the timer must go, or it would move the script on
  // once more.
  unschedule("hold");
  held_ = false;
  setVisible(true);
  showLine();
}

// --- where the player shows the way

void ScriptPlayer::point(const ScriptLine& line) {
  // "3:480:200" means action 3 with the hand at 480, 200; anything without exactly three parts
  // ends the script.
  const std::vector<std::string> parts = UtilManager::tokenize(line.T, ":");
  if (parts.size() != 3) return close();
  const bool byItself = line.N == "AUTO" || (replay_ && !replaysFingers_);
  ScriptLine spoken = line;
  // "AUTO" is no person; with a side given it would bring up the player's figure.
  if (line.N == "AUTO") spoken.N = "NONE";
  speak(spoken, false);

  action_ = UtilManager::StringToInt(parts[0]);
  if (byItself) return act();
  target_ = {static_cast<float>(UtilManager::StringToInt(parts[1])),
             static_cast<float>(UtilManager::StringToInt(parts[2]))};
  finger_->setVisible(true);
  finger_->find("ArmatureNode_Finger")->setPosition(target_);
  Node* light = finger_->find("Finger_BG");
  // A target at 0 or below on either axis shows the hand without the dark around it.
  light->setVisible(target_.x > 0 && target_.y > 0);
  light->setPosition(target_);
}

void ScriptPlayer::act() {
  // What perform does may close this screen; the reference keeps it alive for the lines after it.
  Ptr<ScriptPlayer> held(this);
  finger_->setVisible(false);
  UtilManager::resetTypeMessage(words_);
  typing_ = false;
  perform(action_);
  // If perform called hold, goOn shows the next line; showing it here as well would run ahead of
  // the pause.
  if (!held_) showLine();
}

}  // namespace game
