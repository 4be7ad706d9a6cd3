/*
 * Registers the columns of the panel table by name, so that MainPanelMgr::ReadPanelTable can fill
 * a row field by field.
 */
#include "ui/MainPanelUICfg.h"

namespace QEND {

void MainPanelUICfg::Describe(engine::Type<MainPanelUICfg>& type) {
    using Self = MainPanelUICfg;
    type.Constructor<>()
        .Fields<&Self::id, &Self::panelName, &Self::type, &Self::fullview, &Self::ignoreguide, &Self::cache,
                &Self::preload, &Self::prefabPath, &Self::subTypeLayer, &Self::enumLayerType, &Self::AnimationType>();
}

}  // namespace QEND
