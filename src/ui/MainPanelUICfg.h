// A panel as the scripts' table `t_MainPanelUI` describes it; the fields are the table's columns.
#pragma once

#include <string>

#include "engine/type/Type.h"

namespace QEND {

struct MainPanelUICfg : engine::Record {
    enum PanelType : int32_t { FullScreen = 1, Dialog = 2 };
    enum Animation : int32_t { PopIn = 1, SlideGroupIn = 2 };

    static void Describe(engine::Type<MainPanelUICfg>& type);

    int32_t id = 0;
    std::string panelName;
    int32_t type = 0;          // a PanelType
    bool fullview = false;     // covers the world, which is not drawn behind it
    bool ignoreguide = false;  // no event is raised when it opens or closes
    bool cache = false;        // stays loaded even if many panels are, and when the scene changes
    bool preload = false;      // loaded ahead once a role plays, and kept from scene to scene
    std::string prefabPath;
    int32_t subTypeLayer = 0;   // the panel's place within its layer
    int32_t enumLayerType = 0;  // 0 is the front-most layer
    int32_t AnimationType = 0;  // an Animation
};

}  // namespace QEND
