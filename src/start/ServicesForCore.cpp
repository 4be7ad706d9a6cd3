// Functions of classes in core/ that need the folders above: content, settings, tables, panels. Their headers are in
// core/, which includes none of these folders.
#include "config/ClientSetting.h"
#include "config/CommonConfig.h"
#include "config/ConfigManager.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "core/IsOnStick.h"
#include "core/LoadScript.h"
#include "core/LogMgr.h"
#include "core/LogSwitches.h"
#include "engine/object/Runtime.h"
#include "engine/physics/Layers.h"
#include "engine/text/Text.h"
#include "engine/ui/RawImage.h"
#include "hud/JoyStickMgr.h"
#include "res/ResourceLoader.h"
#include "ui/MainPanelMgr.h"

namespace QEND {

engine::Ptr<engine::TextAsset> LoadScript(const std::string& path, bool quietly) {
    return CoreEntry::gResLoader()->LoadTextAsset(path, quietly);
}

bool IsOnStick(int32_t finger) { return CoreEntry::gJoystickMgr()->IsDrivenBy(finger); }

void LogMgr::LoginInit() {
    ClientSetting& settings = ClientSetting::Instance();
    SetGMSwitch(settings.GetBoolValue("GMSwitch"));
    SetDebugInfo(settings.GetBoolValue("DebugInfo"));
    init();
    if (settings.GetBoolValue("IS_PT_ERROR")) engine::Shared<LogSwitches>().error = true;
}

void CommonTools::SetMainLayer(SceneObject* object, int32_t modelID) {
    auto model = ConfigManager::Instance().Common().GetModelConfig(modelID);
    if (!model) return;
    SetLayer(object, engine::LayerNumber("mainplayer"), engine::Split(model->Get<std::string>("castShadow"), '#'));
}

engine::SceneObject* CommonTools::AddSubChild(SceneObject* parent, const std::string& path) {
    SceneObject* child = CoreEntry::gResLoader()->ClonePre(path, parent ? &parent->GetTransform() : nullptr);
    if (!child) return nullptr;
    child->SetName(engine::ReplaceAll(child->Name(), "(Clone)", ""));
    // ClonePre has kept the template's rotation as that in the world; it is meant relative to the parent.
    child->GetTransform().SetLocalRotation(child->GetTransform().Rotation());
    AttachAtOrigin(*child, parent);
    // A part of a panel gets the panel's layer, so that it is shown and hidden with it.
    if (parent && dynamic_cast<engine::RectTransform*>(&parent->GetTransform())) SetLayer(child, parent->Layer());
    return child;
}

engine::Ptr<engine::Material> CommonTools::LoadMaterial(const std::string& path) {
    return CoreEntry::gResLoader()->LoadMaterial(path);
}

engine::Ptr<engine::Asset> CommonTools::LoadResouce(const std::string& path, const engine::TypeInfo& type) {
    return CoreEntry::gResLoader()->Load(path, type);
}

void CommonTools::SetLoadImage(engine::Component& component, const std::string& name, int32_t) {
    if (!ClientSetting::Instance().GetBoolValue("IS_USERBGCONFIG")) return;
    auto texture = CoreEntry::gMainPanelMgr()->GetTexture2D(name);
    auto* image = dynamic_cast<engine::RawImage*>(&component);
    if (texture && image) image->SetTexture(texture);
}

}  // namespace QEND
