// The soft shadow under a body. The player's picture setting decides: none at all, one under himself only, or a better
// one under himself and simple ones under everybody else.
#pragma once

#include <optional>

#include "engine/object/SceneObject.h"

namespace QEND {

class Entity;

class BlobShadow : public engine::Component {
public:
    static void Describe(engine::Type<BlobShadow>& type);

    float scaleX = 1, scaleY = 1;  // how much ground the body takes up; the shadow has one size for all

    // `type` is ignored here and in ChangeShow.
    void Init(Entity* entity, int32_t type);
    void ShowShadow();
    void HideShadow();
    // Has to be called after a change of the picture setting.
    void ChangeShow(int32_t type);
    void ShadowProCreateOrDestroy(bool create);
    // Sets how far the better shadow reaches, in units.
    void SetShadowProSize(float size);
    // Puts the shadow on the ground below the body. From there on it moves with the body.
    void UpdatePostion();
    // Has to be called before the body goes back to its pool.
    void DestroyShadow();

    void OnDestroyed() override { DestroyShadow(); }

private:
    bool IsLocalPlayer() const;
    void ReadShadowType();

    engine::Ref<Entity> m_entity;
    int32_t shadowType = 1;  // 0 to 2, one less than the picture setting
    bool m_isBodyShown = true;
    engine::Ref<engine::SceneObject> blob, shadowPro;
    std::optional<float> m_shadowProSize;  // the size of the better shadow; none until SetShadowProSize
    engine::Vec3 m_cachePos;               // where the body was when the shadow was last put on the ground
};

}  // namespace QEND
