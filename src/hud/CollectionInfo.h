// The name over a plant to gather, or over a magic key that follows its master.
#pragma once

#include "engine/ui/Text.h"
#include "hud/WorldOverlay.h"

namespace QEND {

class CollectionInfo : public WorldOverlay {
public:
    static constexpr const char* BIND_NAME = "E_top";

    static void Describe(engine::Type<CollectionInfo>& type);

    engine::Ref<engine::Text> NameText;
    engine::Ref<engine::SceneObject> m_Owner;
    engine::Ref<engine::Transform> BindNode;
    engine::Ref<engine::RectTransform> SelfRT;

    // Hangs over `owner`, a plant, and shows its name.
    virtual void Init(engine::SceneObject* owner);
    virtual void Init(engine::SceneObject* owner, const std::string& name);
    // Puts the name over the first node with this name anywhere in `owner`, else over the owner itself.
    void SetBindNode(engine::SceneObject* owner, const std::string& nodeName);
    void UpdatePosition() override;

    void OnCreated() override;
};

}  // namespace QEND
