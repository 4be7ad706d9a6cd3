/*
 * Runs the start-up steps in a fixed order, so that the first scene is entered only after loading,
 * settings and localisation were initialised.
 */
#include "core/ContentStart.h"

#include "config/ClientSetting.h"
#include "core/CoreEntry.h"
#include "res/LoadModule.h"
#include "scene/MapMgr.h"
#include "ui/MyLocalizeMgr.h"

namespace QEND {

void ContentStart::OnFirstFrame() {
    CoreEntry::CoreRootObj()->GetOrAddComponent<LoadModule>()->Init(nullptr);
    ClientSetting::Instance().ReLoadClientSettingData();
    MyLocalizeMgr::InitLocalize();
    MapMgr::Instance().EnterInitScene();
}

}  // namespace QEND
