// An area that belongs to somebody. Its mark is green if that is the player or a friend, and red for an enemy.
#pragma once

#include "actor/Entity.h"

namespace QEND {

enum class CampType : int32_t { NONE = 0, ME = 1, FRIEND = 2, ENEMY = 3, NEUTRAL = 4 };

class CampObj : public Entity {
public:
    static constexpr const char* effect_mine = "Effect/scence/sf_effect/xianzhi_lv";
    static constexpr const char* effect_enmy = "Effect/scence/sf_effect/xianzhi_hong";

    static void Describe(engine::Type<CampObj>& type);

    engine::Vec3 EffectSize{1, 1, 1};  // the scale of the mark; z is ignored

    CampType CampObjType() const { return m_CampType; }
    engine::Ref<engine::SceneObject> CampEffect() const { return m_CampEffect; }
    void ChangeType(CampType type);

    void Init(int32_t resID, int32_t configID, int64_t serverID, const std::string& strEnterAction,
              bool isNpc) override;
    void RecycleObj() override;

private:
    void ReturnEffectToPool();

    CampType m_CampType = CampType::NONE;
    engine::Ref<engine::SceneObject> m_CampEffect;
};

}  // namespace QEND
