/*
 * Shows one reusable dialog and keeps what "OK" is to do in m_onConfirm. InitUITip() stores the
 * action and connects the buttons; either button closes the dialog, and only "OK" runs the action.
 */
#include "ui/UISwitchScene.h"

#include <utility>

#include "core/CoreEntry.h"
#include "engine/ui/Button.h"
#include "res/ResourceLoader.h"

namespace QEND {

UISwitchScene& UISwitchScene::Instance() { return engine::Shared<UISwitchScene>(); }

void UISwitchScene::InitUITip(int32_t questionType, int64_t serverID, int32_t teleportType, int32_t map, int32_t x,
                              int32_t y) {
    auto callAll = [](const auto& event, auto... arguments) {
        // Goes through a copy, since a receiver may change the list. The list is read when the
        // player answers, so receivers added meanwhile are called too.
        for (const auto& receiver : std::vector(event)) receiver(arguments...);
    };
    if (questionType == 1)
        m_onConfirm = [=, this] { callAll(Alarm, serverID); };
    else
        m_onConfirm = [=, this] { callAll(TeleportRequest, teleportType, map, x, y); };

    if (!_tip) _tip = CoreEntry::gResLoader()->ClonePre("UI/Prefabs/Common/UISwitchScene");
    if (!_tip) return;
    _tip->SetActive(true);
    auto connectButton = [this](const char* path, void (UISwitchScene::*method)()) {
        engine::Transform* child = _tip->GetTransform().FindChild(path);
        auto* button = child ? child->GetComponent<engine::Button>() : nullptr;
        if (!button) return;
        // The dialog is reused; without this, each further question would add another call per
        // click.
        button->onClick->RemoveAll();
        button->onClick->Add({this, method});
    };
    connectButton("Frame/Ok", &UISwitchScene::OnClickOK);
    connectButton("Frame/Cancel", &UISwitchScene::OnClickCancel);
}

void UISwitchScene::OnClickOK() {
    // Taken out first, because OnClickCancel() clears it. It runs last, so that a receiver can
    // open a new question without having it closed here.
    auto answer = std::exchange(m_onConfirm, nullptr);
    OnClickCancel();
    if (answer) answer();
}

void UISwitchScene::OnClickCancel() {
    m_onConfirm = nullptr;
    if (_tip) _tip->SetActive(false);
}

}  // namespace QEND
