#pragma once

#include <string>

namespace phone {

// A picture of one asset by its name below assets/: a layout, each animation of a figure as a row of
// pictures, or the frames of a sheet.
bool showAsset(const std::string& asset, const std::string& picture, const std::string& language);

}  // namespace phone
