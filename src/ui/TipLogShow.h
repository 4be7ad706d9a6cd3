// The log viewer: the last errors of the running game, for people who test it.
#pragma once

#include "core/EventMgr.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "ui/PanelBase.h"

namespace QEND {

class TipLogShow : public PanelBase {
public:
    static void Describe(engine::Type<TipLogShow>& type);

    engine::Ref<engine::Text> LogContent;
    engine::Ref<engine::Toggle> AutoRefresh;

    void Show() override;
    void Hide() override;
    void Refresh();
    void OnRefreshClick() { Refresh(); }
    void OnAutoRefreshClick(bool isOn);
    void OnRecordLog(GameEvent ge, EventParameter* parameter);
    void OnCloseClick() { Close(); }
};

}  // namespace QEND
