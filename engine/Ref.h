#pragma once

#include <functional>
#include <type_traits>
#include <utility>

namespace engine {

// Base of everything that is shared: nodes, actions, textures, services. Counted in the object itself, so
// that `this` can be handed out at any time, also by its constructor: an object counts one from birth, which
// make() hands on. Used on the main thread only.
class Ref {
 public:
  Ref() = default;
  Ref(const Ref&) = delete;
  Ref& operator=(const Ref&) = delete;
  virtual ~Ref();

  void retain() const { ++count_; }
  void release() const;
  int references() const { return count_; }

  // Outlives the object and tells whether it still does.
  struct Life {
    int holders = 1;  // the object itself is one
    bool alive = true;
    void drop();
  };
  Life* life() const;

 private:
  mutable int count_ = 1;
  mutable Life* life_ = nullptr;
};

// A strong pointer: whoever holds one keeps the object.
template <class T>
class Ptr {
 public:
  // Takes over the one that a new object counts.
  static Ptr adopt(T* born) {
    Ptr result;
    result.object_ = born;
    return result;
  }
  Ptr() = default;
  Ptr(std::nullptr_t) {}
  Ptr(T* object) : object_(object) { hold(); }
  Ptr(const Ptr& other) : object_(other.object_) { hold(); }
  Ptr(Ptr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
  Ptr(const Ptr<U>& other) : object_(other.get()) {
    hold();
  }
  ~Ptr() { drop(); }
  Ptr& operator=(Ptr other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  T* get() const { return object_; }
  T* operator->() const { return object_; }
  T& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }
  operator T*() const& { return object_; }
  operator T*() && = delete;  // the object may die with its only holder

 private:
  void hold() {
    if (object_) object_->retain();
  }
  void drop() {
    if (object_) object_->release();
  }
  T* object_ = nullptr;
};

// A pointer that becomes null when its object dies.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(T* object) : object_(object), life_(object ? object->life() : nullptr) { hold(); }
  Weak(const Ptr<T>& object) : Weak(object.get()) {}
  Weak(const Weak& other) : object_(other.object_), life_(other.life_) { hold(); }
  ~Weak() { drop(); }
  Weak& operator=(Weak other) noexcept {
    std::swap(object_, other.object_);
    std::swap(life_, other.life_);
    return *this;
  }

  T* get() const { return life_ && life_->alive ? object_ : nullptr; }
  T* operator->() const { return get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  void hold() {
    if (life_) ++life_->holders;
  }
  void drop() {
    if (life_) life_->drop();
  }
  T* object_ = nullptr;
  Ref::Life* life_ = nullptr;
};

template <class T, class... Args>
Ptr<T> make(Args&&... args) {
  return Ptr<T>::adopt(new T(std::forward<Args>(args)...));
}

// A callable that holds its target weakly: once the target is gone, calling it does nothing. While it runs,
// the target is kept. Use it for everything that is called later: weakly(this, [this](int x) { ... }).
template <class T, class F>
auto weakly(T* target, F function) {
  return [weak = Weak<T>(target), function = std::move(function)](auto&&... args) mutable {
    Ptr<T> held(weak.get());
    if (held) function(std::forward<decltype(args)>(args)...);
  };
}

// The same for a member function: bind(this, &OptionLayer::signedIn).
template <class T, class R, class C, class... Args>
std::function<void(Args...)> bind(T* target, R (C::*member)(Args...)) {
  return [weak = Weak<T>(target), member](Args... args) {
    Ptr<T> held(weak.get());
    if (held) (held.get()->*member)(std::forward<Args>(args)...);
  };
}

// With arguments of its own, which come first: bind(this, &PetLayer::raise, number).
template <class T, class Member, class First, class... More>
auto bind(T* target, Member member, First first, More... more) {
  return weakly(target,
                [target, member, first = std::move(first), ... more = std::move(more)](auto&&... rest) {
                  std::invoke(member, target, first, more..., std::forward<decltype(rest)>(rest)...);
                });
}

}  // namespace engine
