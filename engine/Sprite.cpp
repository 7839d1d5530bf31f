/*
 * Draws a picture's frame or a plain rectangle at the node's size, each multiplied by the tint
 * that is handed down.
 */
#include "engine/Sprite.h"

namespace engine {

Ptr<Sprite> Sprite::create(std::string_view picture) { return make<Sprite>(Sheets::find(picture)); }

Ptr<Sprite> Sprite::create(Ptr<Texture> texture, Rect pixels) {
  return make<Sprite>(Sheets::part(std::move(texture), pixels));
}

void Sprite::setFrame(FramePtr frame) {
  // A picture that wasn't found leaves the old frame and size as they are.
  if (!frame) return;
  frame_ = std::move(frame);
  setSize(frame_->size);
}

void Sprite::draw(Renderer& renderer, const Affine& transform, Color tint) {
  // There is no frame if the picture wasn't found at creation.
  if (frame_) renderer.frame(*frame_, transform, tint, blend_, flipX_);
}

ColorBox::ColorBox(Color color, Size size) : fill_(color) {
  setAnchor({0, 0});
  setSize(size);
}

void ColorBox::draw(Renderer& renderer, const Affine& transform, Color tint) {
  renderer.rectangle(transform, {0, 0, size().width, size().height}, fill_ * tint);
}

}  // namespace engine
