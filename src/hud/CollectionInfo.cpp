/*
 * Keeps a name on the screen over a node of a world object. Init sets the text and lets
 * SetBindNode choose the node; UpdatePosition then puts the label where this node is, and does
 * nothing while there is none. OnCreated has to run before, since it fills SelfRT, which is the
 * thing that gets moved.
 */
#include "hud/CollectionInfo.h"

#include "actor/ActorObj.h"
#include "core/CommonTools.h"
#include "core/Log.h"
#include "scene/CollectionObj.h"

namespace QEND {

void CollectionInfo::Describe(engine::Type<CollectionInfo>& type) {
    using Self = CollectionInfo;
    type.Base<WorldOverlay>()
        .Constant("BIND_NAME", BIND_NAME)
        .Fields<&Self::NameText>()
        .ScriptOnlyField("Owner", &Self::m_Owner)
        .ScriptOnlyFields<&Self::BindNode, &Self::SelfRT>()
        .Method<Self, void, engine::SceneObject*>("Init", &Self::Init)
        .Method<Self, void, engine::SceneObject*, const std::string&>("Init", &Self::Init)
        .Methods<&Self::SetBindNode>();
}

void CollectionInfo::OnCreated() { SelfRT = &engine::RectTransform::GetOrConvert(Owner()); }

void CollectionInfo::Init(engine::SceneObject* owner) {
    if (!owner) return;
    auto* plant = owner->GetComponent<CollectionObj>();
    // Only a CollectionObj brings its own name. For other owners, use the overload that takes one.
    Init(owner, plant ? plant->Name() : "test");
}

void CollectionInfo::Init(engine::SceneObject* owner, const std::string& name) {
    if (!owner) return;
    SetBindNode(owner, BIND_NAME);
    if (NameText) NameText->SetText(name);
}

void CollectionInfo::SetBindNode(engine::SceneObject* owner, const std::string& nodeName) {
    if (!owner) return;
    m_Owner = owner;
    engine::Transform& top = owner->GetTransform();
    // The owner itself may be the node, so its name is compared first.
    BindNode = owner->Name() == nodeName ? &top : CommonTools::DeepFindChild(top, nodeName);
    if (!BindNode) {
        log::Warning("{0} has no child {1}. Use self instead.", owner->Name(), nodeName);
        BindNode = &top;
    }
    UpdatePosition();
}

void CollectionInfo::UpdatePosition() {
    if (BindNode) PlaceOnScreen(*SelfRT, BindNode->Position());
}

}  // namespace QEND
