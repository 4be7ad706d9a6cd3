/*
 * Shows the saved log in a panel. Show starts the saving and listens for new records, and Hide
 * ends both, so the two must be called in pairs.
 */
#include "ui/TipLogShow.h"

#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/LogMgr.h"

namespace QEND {

void TipLogShow::Describe(engine::Type<TipLogShow>& type) {
    type.Base<PanelBase>()
        .Fields<&TipLogShow::LogContent, &TipLogShow::AutoRefresh>()
        .Methods<&TipLogShow::Refresh, &TipLogShow::OnRefreshClick, &TipLogShow::OnAutoRefreshClick,
                 &TipLogShow::OnCloseClick>();
}

void TipLogShow::Show() {
    PanelBase::Show();
    LogMgr::StartSaveLog();
    Refresh();
    CoreEntry::gEventMgr()->AddListener(GE_RECORD_LOG, {this, &TipLogShow::OnRecordLog}, true);
}

void TipLogShow::Hide() {
    PanelBase::Hide();
    LogMgr::StopSaveLog();
    // Names the same object and method as in Show, since these tell which listener to remove.
    CoreEntry::gEventMgr()->RemoveListener(GE_RECORD_LOG, {this, &TipLogShow::OnRecordLog});
}

void TipLogShow::Refresh() {
    if (LogContent) LogContent->SetText(LogMgr::GetLosShow());
}

void TipLogShow::OnAutoRefreshClick(bool isOn) {
    // Catches up with what was recorded while the toggle was off.
    if (isOn) Refresh();
}

void TipLogShow::OnRecordLog(GameEvent, EventParameter*) {
    if (AutoRefresh && AutoRefresh->IsOn()) Refresh();
}

}  // namespace QEND
