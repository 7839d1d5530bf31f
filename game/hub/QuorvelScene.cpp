#include "game/hub/QuorvelScene.h"

#include "engine/Director.h"
#include "engine/Sprite.h"

namespace game {

namespace {

constexpr double kLogoSeconds = 2, kFade = 0.4;
constexpr int kOverAll = 1000;

Ptr<Sprite> drawLogo() {
  Ptr<Sprite> logo = Sprite::create("Common/CI.png");
  logo->setPosition(kCentre);
  return logo;
}

void fadeInto(const Ptr<Scene>& scene) {
  Ptr<Sprite> logo = drawLogo();
  logo->run(sequence({fadeOut(kFade), removeSelf()}));
  scene->add(logo, kOverAll);
  scene->ignoreTouches(kFade);  // nobody sees what lies there yet
  Director::get().replace(scene);
}

}  // namespace

Ptr<Scene> QuorvelScene::createScene(Next next) {
  Ptr<Scene> scene = make<Scene>();
  scene->add(make<QuorvelScene>(std::move(next)));
  return scene;
}

QuorvelScene::QuorvelScene(Next next) {
  Ptr<Sprite> logo = drawLogo();
  add(logo, 0, -1, "sprLogo");
  logo->run(sequence({delay(kLogoSeconds), call([next = std::move(next)] {
                        if (next) fadeInto(next());
                      })}));
}

}  // namespace game
