/*
 * Swaps the materials of a renderer between its own and the cheap ones in `mats`. Enabled
 * components stand in a shared list, and OnChange goes through it when GameGraphicSetting changes.
 */
#include "fx/MaterialSetting.h"

#include "engine/object/ComponentList.h"
#include "fx/GameGraphicSetting.h"

namespace QEND {

void MaterialSetting::Describe(engine::Type<MaterialSetting>& type) {
    type.Base<engine::Component>()
        .Fields<&MaterialSetting::mats>()
        .ScriptOnlyFields<&MaterialSetting::theRnd, &MaterialSetting::originList>()
        .Methods<&MaterialSetting::Set>()
        .Statics<&MaterialSetting::OnChange>();
}

void MaterialSetting::OnChange() {
    engine::Shared<engine::ComponentList<MaterialSetting>>().ForEach([](MaterialSetting& setting) { setting.Set(); });
}

void MaterialSetting::OnCreated() {
    theRnd = GetComponent<engine::Renderer>();
    // This must be noted before Set runs for the first time, or the cheap materials could be taken
    // for the part's own.
    if (theRnd) originList = theRnd->SharedMaterials();
}

void MaterialSetting::OnEnabled() {
    engine::Shared<engine::ComponentList<MaterialSetting>>().Add(*this);
    // A disabled component isn't in the list and misses changes, so it catches up here.
    Set();
}

void MaterialSetting::OnDisabled() { engine::Shared<engine::ComponentList<MaterialSetting>>().Remove(*this); }

void MaterialSetting::Set() {
    if (theRnd && !mats.empty()) theRnd->SetSharedMaterials(GameGraphicSetting::IsLowQuality() ? mats : originList);
}

}  // namespace QEND
