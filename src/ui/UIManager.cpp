/*
 * Makes sure an object named "GameUI" exists before CoreEntry::InitUI() runs.
 */
#include "ui/UIManager.h"

#include "core/CoreEntry.h"

namespace QEND {

void UIManager::Init() {
    auto& runtime = engine::Runtime::Current();
    if (!runtime.Find("GameUI")) runtime.Create("GameUI");
    CoreEntry::InitUI();
}

}  // namespace QEND
