// Keeps a part of an effect at a point of the body on which the effect is shown, such as a glow in the hand.
#pragma once

#include <optional>

#include "engine/object/SceneObject.h"

namespace QEND {

// Points of bodies. The models have parts with these names.
enum AttachPoint : int32_t {
    E_None = 0,
    E_Foot_L = 1,
    E_Foot_R = 2,
    E_Hand_L = 3,
    E_Hand_R = 4,
    E_Hand_R01 = 5,
    E_Hand_R02 = 6,
    E_head = 7,
    E_Shoulder_L = 8,
    E_Shoulder_R = 9,
    E_back = 10,
    E_Spine = 11,
    E_top = 12,
    E_Hand_L01 = 13,
    E_Hand_L02 = 14,
    E_head01 = 15
};

class EfxSetAttachPoint : public engine::Component {
public:
    static void Describe(engine::Type<EfxSetAttachPoint>& type);

    AttachPoint m_attachPointEnum = E_None;
    bool m_isSelfAttach = true;  // it goes to the point by itself
    // The point that it follows; if nobody has set one, it is looked for on the body.
    engine::Ref<engine::Transform> m_aimPoint;

    // Sets whether it goes to the point by itself; false if other code places it.
    void Init(bool isSelfAttach);
    // Called when the effect goes back to its pool: the next user gets it as the template says.
    void OnReturned();

    void OnEnabled() override { m_hasSearched = false; }
    void OnLateFrame() override;

private:
    void FindPointOnBody();

    std::optional<bool> m_templateSelfAttach;  // the template's m_isSelfAttach; empty until `Init` has changed it
    engine::Ref<engine::SceneObject> m_rootObj;
    bool m_hasSearched = false;  // whether it has looked for the point since it was enabled
};

}  // namespace QEND
