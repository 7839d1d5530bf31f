/*
 * Centres a logo on a layer, waits, then replaces the running scene with the one `next` makes.
 * That scene is built after the delay, not before, and an empty `next` leaves the logo standing.
 */
#include "game/hub/QuorvelScene.h"

#include "engine/Director.h"
#include "engine/Sprite.h"

namespace game {

namespace {

constexpr double kLogoSeconds = 2;

}  // namespace

Ptr<Scene> QuorvelScene::createScene(Next next) { return make<Scene>(make<QuorvelScene>(std::move(next))); }

QuorvelScene::QuorvelScene(Next next) {
  Ptr<Sprite> logo = Sprite::create("Common/CI.png");
  logo->setPosition(kCentre);
  add(logo, 0, -1, "sprLogo");
  logo->run(sequence({delay(kLogoSeconds), call([next = std::move(next)] {
                        if (next) Director::get().replace(next());
                      })}));
}

}  // namespace game
