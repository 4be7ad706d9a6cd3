// The layers of scene objects, and masks over several of them: bit n of a mask stands for layer n.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace engine {

// The index is the number of the layer. Models use the layers 22 and 23, which have no name, for their own ends.
inline constexpr std::array<std::string_view, 14> LayerNames{"Default", "ground",  "wall",    "tree",   "ignore",
                                                             "UI",      "monster", "boss",    "player", "mainplayer",
                                                             "effect",  "outui",   "Distort", "broked"};

// Returns -1 if no layer has this name.
constexpr int32_t LayerNumber(std::string_view name) {
    auto found = std::find(LayerNames.begin(), LayerNames.end(), name);
    return found == LayerNames.end() ? -1 : static_cast<int32_t>(found - LayerNames.begin());
}

// Numbers count modulo 32, so -1 for an unknown layer gives the last one.
constexpr int32_t LayerMask(int32_t layer) { return static_cast<int32_t>(1u << (layer & 31)); }
constexpr int32_t LayerMask(std::initializer_list<std::string_view> names) {
    int32_t mask = 0;
    for (std::string_view name : names) mask |= LayerMask(LayerNumber(name));
    return mask;
}

inline constexpr int32_t AllLayers = -1;
// The layers that rays hit, unless others are given.
inline constexpr int32_t RaycastLayers = ~LayerMask({"ignore"});

}  // namespace engine
