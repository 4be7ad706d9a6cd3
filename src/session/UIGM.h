// The panel for testers: commands for the game server, switches of the running game, and its log. The button that opens
// it is hidden when the setting "GMSwitch" is off.
#pragma once

#include <array>
#include <deque>
#include <map>

#include "core/LogMgr.h"
#include "engine/task/Task.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "ui/PanelBase.h"

namespace QEND {

class GmMgr;

enum DEBUG_TYPE : int32_t { DEBUG_GM = 0, DEBUG_LOG = 1, DEBUG_ALL = 2 };

struct HotKeyDesc {
    static void Describe(engine::Type<HotKeyDesc>& type);
    std::string strName;
    std::string strDesc;  // the command that testers once typed for it; the panel's log shows it
};

class GMButtom : public engine::Component {
public:
    static void Describe(engine::Type<GMButtom>& type);

    void OnFirstFrame() override;
    void GmBtnClick(engine::SceneObject* object);
};

class UIGM : public PanelBase {
public:
    static constexpr size_t MAX_LOG_SIZE = 100;

    static void Describe(engine::Type<UIGM>& type);

    void OnFirstFrame() override;
    void OnDestroyed() override;

    // Adds a hot key, which only writes `desc` into the panel's log.
    void RegisterHotKey(const std::string& name, const std::string& desc);
    // Handles the UI events "EU_GMOP_OK" and "EU_DEBUGLOGOUT".
    void OnEvent();
    void LogToBuff(DEBUG_TYPE debugType, LOG_TYPE logType, const std::string& text);
    void outPutAppend(const std::string& text);
    void Log(const std::string& text);
    const std::string& mOutput() const { return mStrOutPut; }
    // Adds the text to the output. An empty text clears it.
    void AppendOrClearOutput(const std::string& text);
    void LevelPopupChange() {}  // does nothing; scripts may call it

    void SendBtnClick();
    void CloseBtnClick();
    void LogClearBtnClick();
    void OnBtnSetScaleTime();
    void OnMemInfoBtnClick();
    void OnSwitchQualityBtnClick();
    void HotKeyBtnClick(engine::SceneObject* button);
    // The functions of the hot keys.
    void OnWudi();
    void OnMiaoGuai();
    void OnTimeScale();
    void OnCancelAtuoFight() {}  // does nothing
    void OnShowSkillScope();
    void OnWuShang();
    void OnRecordNet();

    std::map<int32_t, HotKeyDesc> mHotKeyMap;
    int32_t mHotKeyIndex = -1;  // the one that was pressed last
    std::string mLogType;       // which lines the panel shows: "GM", "error", "trace" or "all"
    std::deque<std::string> mLogGm, mLogTrace, mLogError;

private:
    struct HotKey;
    static const HotKey hotKeys[];

    engine::Task LoopSetTimeScale();
    void InitHotKey();
    void UpdateQualityLabel();
    // Carries out the operation, and shows on the key whether its switch is on now.
    void OnCommon(bool (GmMgr::*operation)());
    template <class T>
    T* FindPart(const char* pathInPanel) const;

    engine::Ref<engine::Text> mTextOutPut, mHotKeyLabel, switchBtnText;
    engine::Ref<engine::InputField> mInput, m_TimeScaleInput;
    engine::Ref<engine::SceneObject> mHotKeyBtn;
    std::string mStrOutPut;
    float m_timeScale = 1;
};

}  // namespace QEND
