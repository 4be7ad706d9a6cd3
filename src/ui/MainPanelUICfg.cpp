#include "ui/MainPanelUICfg.h"

namespace QEND {

void MainPanelUICfg::Describe(engine::Type<MainPanelUICfg>& type) {
    type.Constructor<>()
        .Field("id", &MainPanelUICfg::id)
        .Field("panelName", &MainPanelUICfg::panelName)
        .Field("type", &MainPanelUICfg::type)
        .Field("fullview", &MainPanelUICfg::fullview)
        .Field("ignoreguide", &MainPanelUICfg::ignoreguide)
        .Field("cache", &MainPanelUICfg::cache)
        .Field("preload", &MainPanelUICfg::preload)
        .Field("prefabPath", &MainPanelUICfg::prefabPath)
        .Field("subTypeLayer", &MainPanelUICfg::subTypeLayer)
        .Field("enumLayerType", &MainPanelUICfg::enumLayerType)
        .Field("AnimationType", &MainPanelUICfg::AnimationType);
}

}  // namespace QEND
