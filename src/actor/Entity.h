// The base of everything that the client places in the world for the server: its ids, its place, whether it is seen,
// and the functions that every kind has. It sits on the object's topmost part, a body from the pools. `Init` begins
// each stay in the world, `RecycleObj` ends it.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "actor/ActorType.h"
#include "engine/object/SceneObject.h"

namespace engine {
class Collider;
class Material;
class MeshRenderer;
class Renderer;
class SkinnedMeshRenderer;
}  // namespace engine

namespace QEND {

class ActorObj;
struct BehitParam;
class BlobShadow;

class Entity : public engine::Component {
public:
    static void Describe(engine::Type<Entity>& type);

    int64_t ServerID = 0;
    int32_t EntityID = 0;  // the client's own running number, another one for each stay; 0 in the pool
    int32_t resid = 0;     // the model, whose pool the body goes back to
    int32_t ConfigID = 0;  // the row in the table of its kind
    ActorType mActorType = AT_NONE;
    std::string enterAction = "default";            // the clip with which it comes into view
    std::map<int32_t, std::string> dicEnterAction;  // for scripts, without effect
    engine::Ref<engine::SceneObject> PointLight;    // for scripts, without effect
    float mSpeedScale = 1;                          // for scripts, without effect
    float m_Speed = 1;                              // for scripts, without effect
    engine::Vec3 m_CurveMovePos;                    // where the present skill carries it
    int32_t m_shadowType = 1;                       // set to 0 before Init: no shadow
    engine::Ref<BlobShadow> m_blodShadow;

    // Puts the entity to this place. Without a height, it stands on the ground there.
    void SetPosition(const engine::Vec3& position) { GetTransform().SetPosition(position); }
    void SetPosition(float x, float z);
    engine::Vec3 GetPosition() const { return GetTransform().Position(); }

    // Makes the body half transparent, or opaque again.
    void StealthSelf(bool bStealth);
    // Sets the shader of the body, unless `shaderName` is empty, and one of its properties, unless `property` is. A
    // property with "Color" in its name takes the number as 0xRRGGBBAA.
    void SetMaterialShader(const std::string& shaderName, const std::string& property, float value);
    // Does what SetMaterialShader does for a colour, on each part's second material, or its only one.
    void SetMaterialColor(const std::string& shaderName, const std::string& property, const engine::Color& color);
    void setLightActive(bool) {}                                     // for scripts, without effect
    void DoDamage(int32_t, bool, const engine::Ptr<BehitParam>&) {}  // for scripts, without effect
    void HideBlobShadow();
    void ShowBlobShadow();

    // --- Functions that the kinds override

    virtual void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction, bool isNpc);
    virtual void UnInit() {}
    virtual void Recover() {}
    virtual void NavigateTo(const engine::Vec3&) {}
    virtual ActorObj* GetSelTarget() { return nullptr; }
    virtual engine::Vec3 GetBoxColliderSize() const { return {}; }
    virtual engine::Collider* GetCollider() const { return nullptr; }
    virtual float GetColliderRadius() const { return 0; }
    virtual void SetSpeed(float) {}
    virtual void HideSelf() { SetBodyShown(false); }
    virtual void ShowSelf() { SetBodyShown(true); }
    virtual void ForceToRevive() {}
    virtual void ForceToRebirth() {}
    // Gives the body back to its pool.
    virtual void RecycleObj();

private:
    // Reads an id, for scripts. SetId changes it, also in ActorMgr's lists.
    template <auto id>
    auto Id() const {
        return this->*id;
    }
    template <auto id, class T>
    void SetId(T value);

    void SetBodyShown(bool shown);
    // Calls `change` with the own materials of each part of the body whose materials may be changed.
    template <class F>
    void ForEachMaterialList(F&& change);

    std::vector<engine::Ref<engine::SkinnedMeshRenderer>> m_allSkinnedMesh;
    std::vector<engine::Ref<engine::MeshRenderer>> m_allMeshRender;
    // Parts that carry effects, shown and hidden with the body.
    std::vector<engine::Ref<engine::Transform>> m_effectParts;
};

}  // namespace QEND
