#include "game/story/StoryLayer.h"

#include <cmath>

#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Json.h"
#include "game/castle/TileMapLayer.h"
#include "game/core/Buttons.h"
#include "game/core/SoundManager.h"
#include "game/core/UtilManager.h"
#include "game/hub/MainScene.h"
#include "game/hub/MapScene.h"
#include "game/hub/MasterScene.h"
#include "game/player/UserData.h"
#include "game/shop/AchManager.h"
#include "game/stage/PlayScene.h"
#include "game/sync/DataManager.h"

namespace game {

namespace {

constexpr float kLetter = 0.03f;
constexpr double kFade = 1;
constexpr Vec2 kFigureOffset{0, 120};
constexpr Color kSilent{77, 77, 77};
constexpr float kReach = 100;
enum { kBackZ = -3, kDarkZ = -2, kFigureZ = -1, kTouchZ = 100, kSkipZ = 101 };

// Where a story happens, and what is heard there.
struct Place {
  const char* word;
  const char* picture;
  int music;  // -1: as before
};
constexpr Place kPlaces[] = {{"BED", "UI/BG/BG_Bedroom.png", 6},
                             {"CASTLE", "UI/BG/BG_Castle.png", 7},
                             {"HALL", "UI/BG/Bg_Hall.png", 7},
                             {"DUNGEON", "UI/BG/BG_Dungeon.png", 8},
                             {"BLACK", "UI/BG/BG_Bedroom.png", -1}};

bool isPlayer(const std::string& name) {
  return name == "DogPrince" || name == "CatPrincess" || name == "My";
}

std::string figureFile(const std::string& name) {
  if (name == "Ruza") return "Live2d_Beta";
  if (name == "Rado" || name == "Revu" || name == "Vovi") return "Live2d_" + name;
  if (name == "DogPrince") return "Prince_main";
  if (name == "CatPrincess") return "Princess_main";
  return data()->isDog() ? "Prince_main" : "Princess_main";
}

void setMood(Skeleton* figure, const std::string& mood) {
  std::string word =
      mood == "Smile" || mood == "Angry" || mood == "Serious" ? UtilManager::ToLower(mood) : "basic";
  figure->setSkin(word);
  figure->setAnimation("ani_" + word, true);
}

Ptr<Action> blinking() { return forever(sequence({show(), delay(1), hide(), delay(0.2)})); }

}  // namespace

bool readScript(std::string_view file, std::string_view name, std::vector<StoryLine>& lines) {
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

StoryLayer::StoryLayer(MasterScene* hub, std::string name, bool replay)
    : StoryLayer(hub, nullptr, std::move(name), replay) {}

StoryLayer::StoryLayer(PlayScene* stage, std::string name)
    : StoryLayer(nullptr, stage, std::move(name), false) {}

StoryLayer::StoryLayer(MasterScene* hub, PlayScene* stage, std::string name, bool replay)
    : Screen("Csb/StoryLayer.csb"), hub_(hub), stage_(stage), name_(std::move(name)), replay_(replay) {
  music_ = sounds()->CurrentBgmId;
  build();
}

void StoryLayer::build() {
  auto* dark = root()->find<Panel>("Panel_LayerBack");
  dark->setScale(1.5f);
  dark->setZ(kDarkZ);
  left_.place = root()->find("ArmatureNode_Left")->position() + kFigureOffset;
  right_.place = root()->find("ArmatureNode_Right")->position() + kFigureOffset;

  finger_ = centredLayout("Csb/TutorialLayer.csb");
  finger_->setVisible(false);
  finger_->find("Panel_LayerBack")->setVisible(false);
  add(finger_, 2);
  Ptr<Sprite> light = Sprite::create("Effect/tutorial.png");  // dark, with a hole to look through
  light->setName("Finger_BG");
  light->setScale(6);
  finger_->add(light, -1);
  finger_->find<Widget>("Button_Touch")->onTouch([this](Widget* area, TouchPhase phase) {
    Vec2 away = area->touch().position - target_;
    if (phase == TouchPhase::Ended && std::abs(away.x) <= kReach && std::abs(away.y) <= kReach) act();
  });

  // The layout's own text shows where the typed one goes.
  auto* written = root()->find<Text>("Text_Script");
  TextStyle style = written->style();
  style.align = Align::Center;
  style.valign = VAlign::Center;
  words_ = make<Label>("", style);
  words_->setPosition(written->position());
  root()->add(words_, 1);
  written->setVisible(false);

  auto* touch = root()->find<Widget>("Button_Touch");
  touch->setZ(kTouchZ);
  touch->onTouch([this](Widget*, TouchPhase phase) {
    if (phase == TouchPhase::Ended) touched();
  });
  auto* skip = root()->find<Widget>("Button_Skip");
  skip->setZ(kSkipZ);
  skip->setVisible(replay_);
  onPress(skip, [this](Widget*) { close(); });
  hideTalk();
}

void StoryLayer::onEnter() {
  Screen::onEnter();
  if (!std::exchange(entered_, true)) showStory();
}

// To start a story is to have seen it, however it is left.
void StoryLayer::showStory() {
  if (!readScript("story.json", name_, lines_)) {
    setVisible(false);
    once("close", 0, [this](float) { close(); });
    return;
  }
  AchManager* achievements = AchManager::getInstance();
  ObjAchieve* record =
      replay_ || !achievements->dataAchieve ? nullptr : achievements->dataAchieve->getStoryPage(name_);
  if (record) {
    record->setCount(record->getCount() + 1);
    record->setWatching();
    achievements->requestSaveAchieveData(record);
  }
  showLine();
}

void StoryLayer::close() {
  UtilManager::resetTypeMessage(words_);
  if (music_ != sounds()->CurrentBgmId) sounds()->playBGM(music_);
  Screen::close();
}

void StoryLayer::onBackKey() {
  if (!finger_->visible()) touched();
}

void StoryLayer::touched() {
  if (waiting_) return;
  if (typing_) {
    UtilManager::resetTypeMessage(words_);
    return typed();
  }
  clickSound();
  showLine();
}

// --- one line after the other

void StoryLayer::showLine() {
  if (next_ >= lines_.size()) return close();
  const StoryLine line = lines_[next_++];
  if (line.T == "IN") {
    setBG(line.N);
    fade(true);
  } else if (line.T == "OUT") {
    fade(false);
  } else if (line.T == "0" || line.T == "1") {
    speak(line, line.T == "1" || (replay_ && !place_));
  } else {
    if (UtilManager::tokenize(line.T, ":").size() != 3) return close();
    StoryLine spoken = line;
    bool byItself = line.N == "AUTO";
    if (byItself) spoken.N = "NONE";
    speak(spoken, false);
    if (line.S.empty()) root()->find("Ui_Story_Bg")->setVisible(false);
    point(line.T, byItself);
  }
}

void StoryLayer::speak(const StoryLine& line, bool dark) {
  finger_->setVisible(false);
  root()->find("Panel_LayerBack")->setVisible(dark);
  root()->find("Ui_Story_Bg")->setVisible(true);
  words_->setVisible(true);
  std::string name = line.N == "My" ? (data()->isDog() ? "DogPrince" : "CatPrincess") : line.N;
  if (name == "NONE") {
    for (Side* side : {&left_, &right_})
      if (side->figure) side->figure->setVisible(false);
    for (const char* plate : {"Text_Name_Left", "Text_Name_Right"}) root()->find(plate)->setVisible(false);
  } else {
    showSpeaker(name, line);
  }
  for (const char* mark : {"Btn_Story_Next", "Btn_Story_End"}) {
    root()->find(mark)->stopActions();
    root()->find(mark)->setVisible(false);
  }
  typing_ = true;
  // Letters are tinted: white leaves the label's own colour.
  UtilManager::typeMessage(words_, line.S, kLetter, kWhite, [this] { typed(); });
}

Skeleton* StoryLayer::figure(bool left, const std::string& speaker) {
  Side& side = left ? left_ : right_;
  if (side.figure && side.speaker == speaker) return side.figure;
  if (side.figure) side.figure->removeFromParent();
  side.speaker = speaker;
  BoneDataPtr bones = data()->getPlayerSkeletonDataCache("Ani/" + figureFile(speaker) + ".json");
  side.figure = Skeleton::create(bones);
  side.figure->setPosition(side.place);
  side.figure->setScaleX(left ? 1 : -1);  // they look at each other
  setMood(side.figure, "Basic");
  root()->add(side.figure, kFigureZ);
  return side.figure;
}

void StoryLayer::showSpeaker(const std::string& name, const StoryLine& line) {
  bool left = line.D == "L";
  if (!left && line.D != "R") return;
  Skeleton* speaker = figure(left, name);
  if (!line.A.empty()) setMood(speaker, line.A);
  speaker->setVisible(true);
  speaker->setColor(kWhite);
  if (const Ptr<Skeleton>& other = (left ? right_ : left_).figure) {
    other->setVisible(line.U != "T");
    other->setColor(kSilent);
  }
  auto* plate = root()->find<Text>(left ? "Text_Name_Left" : "Text_Name_Right");
  plate->setText(isPlayer(name) ? player()->getNickName() : text(name));
  plate->setVisible(true);
  root()->find(left ? "Text_Name_Right" : "Text_Name_Left")->setVisible(false);
}

void StoryLayer::typed() {
  typing_ = false;
  Node* mark = root()->find(next_ >= lines_.size() ? "Btn_Story_End" : "Btn_Story_Next");
  mark->stopActions();
  mark->run(blinking());
}

void StoryLayer::hideTalk() {
  for (Side* side : {&left_, &right_})
    if (side->figure) side->figure->setVisible(false);
  for (const char* part :
       {"Text_Name_Left", "Text_Name_Right", "Btn_Story_Next", "Btn_Story_End", "Ui_Story_Bg"}) {
    root()->find(part)->stopActions();
    root()->find(part)->setVisible(false);
  }
  words_->setVisible(false);
}

// --- places and fades

void StoryLayer::setBG(const std::string& word) {
  if (Node* old = root()->child("BG1")) old->removeFromParent();
  hideTalk();
  place_ = false;
  for (const Place& place : kPlaces) {
    if (word != place.word) continue;
    place_ = true;
    if (place.music >= 0) {
      sounds()->stopAllEffects();
      sounds()->playBGM(place.music);
    }
    Ptr<Sprite> picture = Sprite::create(place.picture);
    picture->setName("BG1");
    picture->setPosition(kCentre);
    picture->setScale(1.12f);
    if (word == "BLACK") picture->setColor(kBlack);
    root()->add(picture, kBackZ);
  }
}

// A curtain over everything; the next line follows by itself.
void StoryLayer::fade(bool in) {
  Node* curtain = root()->child("curtain");
  if (!curtain) {
    Ptr<ColorBox> made = make<ColorBox>();
    curtain = made;
    made->setName("curtain");
    made->setPosition(kCentre);
    made->setScale(1.5f);
    root()->add(made, kTouchZ - 1);
  }
  curtain->stopActions();
  curtain->setOpacity(in ? 255 : 0);
  curtain->run(in ? fadeOut(kFade) : fadeIn(kFade));
  wait(kFade, false);
}

void StoryLayer::wait(float seconds, bool hidden) {
  waiting_ = true;
  if (hidden) setVisible(false);
  once("wait", seconds, [this](float) {
    waiting_ = false;
    setVisible(true);
    showLine();
  });
}

// --- where the player shows the way

void StoryLayer::point(const std::string& target, bool byItself) {
  std::vector<std::string> parts = UtilManager::tokenize(target, ":");
  action_ = UtilManager::StringToInt(parts[0]);
  target_ = {static_cast<float>(UtilManager::StringToInt(parts[1])),
             static_cast<float>(UtilManager::StringToInt(parts[2]))};
  if (byItself) return act();
  finger_->setVisible(true);
  finger_->find("ArmatureNode_Finger")->setPosition(target_);
  Node* light = finger_->find("Finger_BG");
  light->setPosition(target_);
  light->setVisible(target_.x > 0 && target_.y > 0);
}

void StoryLayer::act() {
  Ptr<StoryLayer> held(this);
  finger_->setVisible(false);
  UtilManager::resetTypeMessage(words_);
  typing_ = false;
  if (!replay_) perform(action_);
  if (!waiting_) showLine();
}

// What the game does at this point of the story.
void StoryLayer::perform(int id) {
  if (name_.find("Medal_") != std::string::npos) {
    if (id == 2) giveMedal();
    return;
  }
  if (id != 1) return;
  MapScene* map = hub_ ? hub_->mapScene<MapScene>() : nullptr;
  if (name_ == "Tovel_Start" && stage_) stage_->gameStart();
  if (name_ == "WB_Enter" && hub_) hub_->GoToWorldBoss(false);
  if (name_ == "Map3_Clear" && hub_) hub_->checkRating();
  if (name_ == "S_Box" && map) map->openBox();
  if (name_ == "Map3_Warp" && map) {
    map->seaMap()->movePortal();
    wait(1, true);
  }
}

void StoryLayer::giveMedal() {
  std::string name = UtilManager::replaceAll(name_, "Medal_", "");
  ObjTrePet* medal = player()->dataTrePet.getMedalPage(name);
  if (!medal || medal->getLevel() != 0) return;
  medal->getFirstMedal();
  data()->requestSavePetTreasureAllData(kSaveMedals);
  if (MainScene* lobby = hub_ ? hub_->mainScene() : nullptr) lobby->GoToMedalLayer(true);
}

}  // namespace game
