/*
 * Runs a panel for game master commands, with a button that opens it, switches on hotkeys, a time
 * scale and a log. Typed lines go to the command manager one by one, while a hotkey calls its
 * function from a table. OnCommon serves most switches and relies on the key that HotKeyBtnClick
 * has remembered. Log lines are kept in three bounded lists, and those to be shown are also added
 * to one output text. The parts of the panel are looked up once in the first frame, and code that
 * uses them copes with absent ones.
 */
#include "session/UIGM.h"

#include "core/CoreEntry.h"
#include "core/EventNames.h"
#include "core/EventToUI.h"
#include "core/Log.h"
#include "core/TimeScaleCore.h"
#include "data/BagData.h"
#include "data/RaiseEvent.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "engine/time/DateTime.h"
#include "engine/ui/Image.h"
#include "fx/GameGraphicSetting.h"
#include "net/msg/Item.h"
#include "scene/GameLogicMgr.h"
#include "session/GmMgr.h"
#include "ui/MainPanelMgr.h"
#include "ui/MyLoc.h"
#include "ui/ProfilerGUI.h"
#include "ui/UIEventListener.h"

namespace QEND {
namespace {

constexpr engine::Color white{1, 1, 1, 1}, gray{0.5f, 0.5f, 0.5f, 1};
constexpr const char* events[] = {"EU_GMOP_OK", "EU_DEBUGLOGOUT"};

void AddLogLine(std::deque<std::string>& lines, const std::string& line) {
    // Each call adds one line, so dropping the oldest at the limit keeps the list at MAX_LOG_SIZE.
    if (lines.size() == UIGM::MAX_LOG_SIZE) lines.pop_front();
    lines.push_back(line);
}

std::string FormatLogLine(const char* kind, const std::string& text) {
    const auto now = engine::DateTime::LocalNow();
    // D2 pads to two digits: the text "x" of kind GM at 9:05:07 gives "[09:05:07][GM]:[x]".
    return engine::Format("[{0:D2}:{1:D2}:{2:D2}][{3}]:[{4}]", now.Hour(), now.Minute(), now.Second(), kind, text);
}

}  // namespace

void HotKeyDesc::Describe(engine::Type<HotKeyDesc>& type) { type.Fields<&HotKeyDesc::strName, &HotKeyDesc::strDesc>(); }

// --- The button

void GMButtom::Describe(engine::Type<GMButtom>& type) {
    type.Base<engine::Component>().Methods<&GMButtom::GmBtnClick>();
}

void GMButtom::OnFirstFrame() {
    UIEventListener::Get(&Owner())->onPointerClick = {this, &GMButtom::GmBtnClick};
    // The button removes itself from view when the GM switch is off, so the panel can't be opened
    // with it.
    if (!LogMgr::GMSwitch()) Owner().SetActive(false);
}

void GMButtom::GmBtnClick(engine::SceneObject*) { MainPanelMgr::Instance()->ShowDialog("UIGM", true, 0); }

// --- The panel

void UIGM::Describe(engine::Type<UIGM>& type) {
    type.Base<PanelBase>()
        .Constant("MAX_LOG_SIZE", static_cast<int32_t>(MAX_LOG_SIZE))
        .ScriptOnlyFields<&UIGM::mHotKeyMap, &UIGM::mHotKeyIndex, &UIGM::mLogType>()
        .Property<&UIGM::mOutput, &UIGM::AppendOrClearOutput>()
        .Methods<&UIGM::RegisterHotKey, &UIGM::OnEvent, &UIGM::LogToBuff, &UIGM::outPutAppend, &UIGM::Log,
                 &UIGM::LevelPopupChange, &UIGM::SendBtnClick, &UIGM::CloseBtnClick, &UIGM::LogClearBtnClick,
                 &UIGM::OnBtnSetScaleTime, &UIGM::OnMemInfoBtnClick, &UIGM::OnSwitchQualityBtnClick,
                 &UIGM::HotKeyBtnClick, &UIGM::OnWudi, &UIGM::OnMiaoGuai, &UIGM::OnTimeScale, &UIGM::OnCancelAtuoFight,
                 &UIGM::OnShowSkillScope, &UIGM::OnWuShang, &UIGM::OnRecordNet, &UIGM::LoopSetTimeScale>();
}

template <class T>
T* UIGM::FindPart(const char* pathInPanel) const {
    // Paths are relative to GMPanel: "SendBtn" is looked up as "GMPanel/SendBtn". The result is
    // null when either the child or its component is absent, so callers have to check it.
    const engine::Transform* part = GetTransform().FindChild(std::string("GMPanel/") + pathInPanel);
    return part ? part->Owner().GetComponent<T>() : nullptr;
}

void UIGM::OnFirstFrame() {
    PanelBase::OnFirstFrame();
    constexpr std::pair<const char*, void (UIGM::*)()> buttons[] = {
        {"SendBtn", &UIGM::SendBtnClick},          {"CloseBtn", &UIGM::CloseBtnClick},
        {"LogClearBtn", &UIGM::LogClearBtnClick},  {"TimeSet/btnSetTime", &UIGM::OnBtnSetScaleTime},
        {"ProfilerBtn", &UIGM::OnMemInfoBtnClick}, {"SwitchQualityBtn", &UIGM::OnSwitchQualityBtnClick},
    };
    for (auto [path, click] : buttons) {
        if (auto* button = FindPart<engine::Button>(path)) button->onClick->Add({this, click});
    }
    mInput = FindPart<engine::InputField>("InputField");
    m_TimeScaleInput = FindPart<engine::InputField>("TimeSet/InputFieldTimeScale");
    mTextOutPut = FindPart<engine::Text>("OutPut");
    switchBtnText = FindPart<engine::Text>("SwitchQualityBtn/Text");
    // Both events share one handler, which tells them apart by name. OnDestroyed has to unregister
    // the same pairs, which is why both loops use the same array.
    for (const char* event : events) EventToUI::RegisterEvent(event, {this, &UIGM::OnEvent});
    // Needs switchBtnText, so it comes after the lookups.
    UpdateQualityLabel();
    InitHotKey();
}

void UIGM::OnDestroyed() {
    for (const char* event : events) EventToUI::UnRegisterEvent(event, {this, &UIGM::OnEvent});
    PanelBase::OnDestroyed();
}

// --- Commands

void UIGM::SendBtnClick() {
    if (!mInput) return;
    const std::string text = engine::StripBracketMarkup(mInput->GetText());
    if (text.empty()) return;
    log::Info("input: {0}", text);
    LogToBuff(DEBUG_GM, LOG_NULL, text);
    auto commands = ModuleServer::MS().GGmMgr;
    // Splitting at both line ends copes with any mix of them: "a\r\n b " gives "a", an empty piece
    // and "b" after trimming, and the empty piece is skipped. The views point into `text`, which
    // has to outlive the loops.
    for (std::string_view lines : engine::Split(std::string_view(text), '\n')) {
        for (std::string_view line : engine::Split(lines, '\r')) {
            line = engine::Trim(line);
            if (line.empty() || !commands) continue;
            // The command may be too long for a message.
            engine::RunAndLogFailure("a command", [&] { commands->GmReq(std::string(line)); });
        }
    }
    // The field is emptied even when a command failed, since each failure is caught for its own
    // line.
    mInput->SetText("");
}

void UIGM::CloseBtnClick() { MainPanelMgr::Instance()->HideDialog("UIGM", true); }

// --- Switches

void UIGM::RegisterHotKey(const std::string& name, const std::string& desc) {
    // The current size serves as the next key, so keys run 0, 1, 2 in order of registration as
    // long as none is removed.
    mHotKeyMap.emplace(static_cast<int32_t>(mHotKeyMap.size()), HotKeyDesc{name, desc});
}

// One row of the hotkey table. `desc` is only logged when the key is pressed and isn't sent as a
// command; the work is done by `press`.
struct UIGM::HotKey {
    const char* name;
    const char* desc;
    void (*press)(UIGM& panel);
};
// The position of a row is its index and also the name of its button under GMPanel/HotKey: row 0
// belongs to the button "0". Moving a row therefore changes which button triggers it, so new rows
// belong at the end. Rows that don't go through OnCommon leave the colour and label of their key
// as they are.
const UIGM::HotKey UIGM::hotKeys[] = {
    {"无敌", "#gm wudi", [](UIGM& panel) { panel.OnWudi(); }},
    {"秒怪", "#gm miaoguai", [](UIGM& panel) { panel.OnMiaoGuai(); }},
    {"1/4", "#gm shijian", [](UIGM& panel) { panel.OnTimeScale(); }},
    {"取消自动", "#gm qixiao auto", [](UIGM& panel) { panel.OnCancelAtuoFight(); }},
    {"技能范围", "#gm show skillscope", [](UIGM& panel) { panel.OnShowSkillScope(); }},
    {"不绘制", "#gm norender", [](UIGM&) { CoreEntry::gGameMgr()->RenderMeshSwith(); }},
    {"无攻击", "#gm wushang", [](UIGM& panel) { panel.OnWuShang(); }},
    {"网络", "#gm recordnet", [](UIGM& panel) { panel.OnRecordNet(); }},
    {"音效", "#gm soundEffect", [](UIGM& panel) { panel.OnCommon(&GmMgr::SwitchSoundEffect); }},
    {"AI", "#gm ai", [](UIGM& panel) { panel.OnCommon(&GmMgr::SwitchAI); }},
};

void UIGM::InitHotKey() {
    for (const HotKey& key : hotKeys) RegisterHotKey(key.name, key.desc);
    for (const auto& [index, key] : mHotKeyMap) {
        engine::Transform* buttonTransform = GetTransform().FindChild("GMPanel/HotKey/" + std::to_string(index));
        // A hotkey without a button in the panel stays registered but can't be clicked.
        if (!buttonTransform) continue;
        engine::SceneObject& button = buttonTransform->Owner();
        if (auto* label = button.FindBelow<engine::Text>()) label->SetText(MyLoc::Get(key.strName));
        // White stands for off, so OnCommon takes the first successful press as switching on.
        if (auto* image = button.GetComponent<engine::Image>()) image->SetColor(white);
        UIEventListener::Get(&button)->onPointerClick = {this, &UIGM::HotKeyBtnClick};
    }
}

void UIGM::HotKeyBtnClick(engine::SceneObject* button) {
    const auto index = button ? engine::TryParse<int32_t>(button->Name()) : std::nullopt;
    // Keys count from 0, so -1 is never found. A button whose name isn't a number thus ends here,
    // and `*index` is valid below.
    const auto key = mHotKeyMap.find(index.value_or(-1));
    if (key == mHotKeyMap.end()) return;
    mHotKeyIndex = *index;
    const HotKeyDesc& pressed = key->second;
    // Index, button and label are stored before `press` is called, because OnCommon reads them to
    // know which key to update.
    mHotKeyBtn = button;
    mHotKeyLabel = button->FindBelow<engine::Text>();
    if (mHotKeyLabel) log::Info("hotkey: index[{0}],name[{1}],desc[{2}]", *index, pressed.strName, pressed.strDesc);
    LogToBuff(DEBUG_GM, LOG_NULL, pressed.strDesc);
    // Hotkeys registered beyond the table are logged but have no function to call.
    if (*index >= 0 && *index < std::ssize(hotKeys)) hotKeys[*index].press(*this);
}

// Carries out a switch of GmMgr and updates the pressed key to match. Scripts can reach the
// callers without a click; as no key is remembered then, nothing happens.
void UIGM::OnCommon(bool (GmMgr::*operation)()) {
    auto manager = ModuleServer::MS().GGmMgr;
    if (!manager || !mHotKeyBtn || !CoreEntry::gSkillMgr()) return;
    const std::string& name = mHotKeyMap[mHotKeyIndex].strName;
    // On failure the key keeps its colour and label, so it still shows the state before the press.
    if (!(*manager.*operation)()) return LogToBuff(DEBUG_GM, LOG_NULL, name + "失败");
    // Only the key's colour says whether the switch is on: grey means on.
    auto* image = mHotKeyBtn->GetComponent<engine::Image>();
    // `on` is the state after this press. A white key turns grey, its label "无敌" becomes "取消无敌"
    // and the log says "设置无敌成功"; the next press reverses this. The exact comparison works because
    // the colour is set from the same constants. Without an image each press counts as switching
    // on.
    const bool on = !image || image->GetColor() != gray;
    if (image) image->SetColor(on ? gray : white);
    if (mHotKeyLabel) mHotKeyLabel->SetText(MyLoc::Get((on ? "取消" : "") + name));
    LogToBuff(DEBUG_GM, LOG_NULL, (on ? "设置" : "取消") + name + "成功");
}

void UIGM::OnWudi() {
    auto tips = engine::New<MsgData_sItemTips>();
    if (auto bag = BagData::Instance().GetBagInfo(ITEM_BAG_TYPE_COMMON)) {
        for (const auto& [pos, item] : bag->ItemInfos()) {
            auto tip = engine::New<MsgData_sItemTipsVO>();
            tip->type = 1;
            tip->id = item->ID;
            tip->count = item->Count;
            tips->items.push_back(tip);
        }
    }
    // The event is raised even without a bag, then with an empty list.
    QEND::RaiseEvent(GE_ITEMTIPS, *tips);
    OnCommon(&GmMgr::WuDi);
}

void UIGM::OnMiaoGuai() { OnCommon(&GmMgr::MiaoGuai); }
void UIGM::OnShowSkillScope() { OnCommon(&GmMgr::ShowSkillScope); }
void UIGM::OnWuShang() { OnCommon(&GmMgr::WuShang); }
void UIGM::OnRecordNet() { engine::log::Warning("已废弃"); }

void UIGM::OnTimeScale() {
    // A reference to the game manager's own flag, so the state doesn't depend on this panel. The
    // first press from normal speed sets 0.05, the next one resets it.
    bool& isSlow = CoreEntry::gGameMgr()->m_bScaleTime;
    if (isSlow)
        TimeScaleCore::ResetValue();
    else
        engine::Runtime::Current().SetTimeScale(0.05f);
    isSlow = !isSlow;
}

void UIGM::OnBtnSetScaleTime() {
    const auto scale = m_TimeScaleInput ? engine::TryParse<float>(m_TimeScaleInput->GetText()) : std::nullopt;
    // Text that isn't a number is ignored, as are infinity and NaN; the former scale stays in
    // force.
    if (!scale || !std::isfinite(*scale)) return;
    engine::log::Info(engine::Format("Time Scale: {0}", *scale));
    engine::Runtime::Current().SetTimeScale(m_timeScale = *scale);
    CancelAllScheduled();
    // Ends the loop of an earlier press, so that just one runs. It also stops any other task of
    // this panel.
    StopAllTasks();
    StartTask<&UIGM::LoopSetTimeScale>();
}

// Sets the scale in each frame, since other parts of the game change it, too.
engine::Task UIGM::LoopSetTimeScale() {
    // The loop has no end of its own and runs until the panel's tasks are stopped. It reads the
    // field anew in each round.
    while (true) {
        engine::Runtime::Current().SetTimeScale(m_timeScale);
        co_await engine::EndOfFrame();
    }
}

// The wanted state is the opposite of what the profiler reports, so no flag is needed here.
void UIGM::OnMemInfoBtnClick() { ProfilerGUI::ShowMemo(!ProfilerData::IsProfiling()); }

void UIGM::OnSwitchQualityBtnClick() {
    GameGraphicSetting::SetIsLowQuality(!GameGraphicSetting::IsLowQuality());
    UpdateQualityLabel();
}

void UIGM::UpdateQualityLabel() {
    if (switchBtnText)
        switchBtnText->SetText(MyLoc::Get(GameGraphicSetting::IsLowQuality() ? "当前低画质" : "当前高画质"));
}

// --- The log

void UIGM::OnEvent() {
    if (EventToUI::sEvent() == "EU_GMOP_OK") return outPutAppend("gm操作成功!");
    if (EventToUI::sEvent() != "EU_DEBUGLOGOUT") return;
    const engine::Value kind = EventToUI::GetArg(Arg1), text = EventToUI::GetArg(Arg2);
    // An event whose first argument isn't a number is dropped, since it can't be turned into a
    // LOG_TYPE.
    if (kind.IsNumber()) LogToBuff(DEBUG_LOG, engine::FromValue<LOG_TYPE>(kind), engine::FromValue<std::string>(text));
}

// Stores a line in the list for its kind and shows it if the selected log type allows.
// Combinations without a branch are ignored.
void UIGM::LogToBuff(DEBUG_TYPE debugType, LOG_TYPE logType, const std::string& text) {
    const auto isShown = [this](const char* kind) { return mLogType == kind || mLogType == "all"; };
    if (debugType == DEBUG_GM) {
        // A GM line is shown in any case and selects "GM". Errors and traces that follow are still
        // stored, but not shown until the type is "all" or their own.
        mLogType = "GM";
        AddLogLine(mLogGm, FormatLogLine("GM", text));
        outPutAppend(mLogGm.back());
    } else if (debugType == DEBUG_LOG && logType == LOG_ERROR) {
        AddLogLine(mLogError, FormatLogLine("ERROR", text));
        if (isShown("error")) outPutAppend(mLogError.back());
    } else if (debugType == DEBUG_LOG && logType == LOG_TRACE) {
        AddLogLine(mLogTrace, FormatLogLine("TRACE", text));
        if (isShown("trace")) outPutAppend(mLogTrace.back());
    }
}

// The whole text is kept in mStrOutPut, so it builds up even when there is no text component to
// show it.
void UIGM::outPutAppend(const std::string& text) {
    mStrOutPut += text + "\n";
    if (mTextOutPut) mTextOutPut->SetText(mStrOutPut);
}

void UIGM::Log(const std::string& text) {
    // Stored as a trace but without time or kind, and shown whatever log type is selected.
    AddLogLine(mLogTrace, text);
    outPutAppend(text);
}

// The setter of mOutput for scripts: assigning text appends it, without the line break that
// outPutAppend adds, and assigning an empty text clears the output.
void UIGM::AppendOrClearOutput(const std::string& text) {
    mStrOutPut = text.empty() ? "" : mStrOutPut + text;
    if (mTextOutPut) mTextOutPut->SetText(mStrOutPut);
}

void UIGM::LogClearBtnClick() {
    // Empties the shown text; the stored lists are separate and have to be cleared as well. The
    // selected log type stays.
    AppendOrClearOutput("");
    mLogGm.clear();
    mLogTrace.clear();
    mLogError.clear();
}

}  // namespace QEND
