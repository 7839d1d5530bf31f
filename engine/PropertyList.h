/*
 * Wraps an XML node as a property-list value, where a dictionary is a flat run of key elements,
 * each followed by its value.
 */
#pragma once

#include <cstring>
#include <pugixml.hpp>
#include <string>
#include <string_view>

namespace engine {

// Reads the property lists of sheets and particles. For .cpp files only.
class PropertyList {
 public:
  explicit PropertyList(pugi::xml_node node = {}) : node_(node) {}

  // The list only points into the document, which must outlive it.
  static PropertyList parse(pugi::xml_document& document, std::string_view text) {
    document.load_buffer(text.data(), text.size());
    return PropertyList(document.child("plist").child("dict"));
  }

  // The first of several equal keys wins. A missing key gives an empty node, so chained lookups go
  // on and end in the defaults.
  PropertyList operator[](const char* key) const {
    for (pugi::xml_node at = node_.child("key"); at; at = at.next_sibling("key"))
      if (std::strcmp(at.child_value(), key) == 0) return PropertyList(at.next_sibling());
    return PropertyList();
  }

  template <class F>
  void each(F function) const {
    for (pugi::xml_node at = node_.child("key"); at; at = at.next_sibling("key"))
      function(std::string_view(at.child_value()), PropertyList(at.next_sibling()));
  }

  std::string text() const { return node_.child_value(); }
  double number(double otherwise = 0) const { return node_ ? node_.text().as_double(otherwise) : otherwise; }
  // A boolean is told by its element's name, not by its text.
  bool flag() const { return std::strcmp(node_.name(), "true") == 0; }

 private:
  pugi::xml_node node_;
};

}  // namespace engine
