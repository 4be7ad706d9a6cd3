// A plant or an ore that players gather. A banner above it shows whether it belongs to the player's side or to enemies.
#pragma once

#include "actor/Entity.h"
#include "core/GameEvent.h"

namespace QEND {

enum class CollectionType : int32_t { NONE = 0, ME = 1, FRIEND = 2, ENEMY = 3, NEUTRAL = 4 };

class CollectionObj : public Entity {
public:
    static constexpr const char* effect_mine = "Effect/scence/Banner_vfx_G";
    static constexpr const char* effect_enmy = "Effect/scence/Banner_vfx_B";

    static void Describe(engine::Type<CollectionObj>& type);

    std::string Name() const;                       // in the player's language; empty while the object is in its pool
    CollectionType Type() const { return m_Type; }  // to whom it belongs
    uint8_t Flag = 0;                               // for scripts
    void Change(CollectionType type);
    // Puts the mark of the player's target under this object.
    void SelectTarget();

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    void RaiseCollectionEvent(GameEvent event);

    CollectionType m_Type = CollectionType::NONE;
    std::vector<engine::Ref<engine::Transform>> m_Childs;
    engine::Ref<engine::SceneObject> effectObj;
};

// Marks an object, and does nothing.
class PowerObject : public engine::Component {
public:
    static void Describe(engine::Type<PowerObject>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
