// A door of fog that a maker of maps places: behind it the air is another one.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace QEND {

class RenderManager;

// The main player's way through changes the fog of the scene, and back.
class FogDoor : public engine::Component {
public:
    static void Describe(engine::Type<FogDoor>& type);

    // Behind it.
    engine::Color heightFogColor{1, 1, 1, 1}, distanceFogColor{1, 1, 1, 1};
    float top = 10, bottom = 0, near = 10, far = 100;
    float m_needTime = 2;

    void StartChange(bool entering);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnTriggerEnter(engine::Collider& other) override;

private:
    // Before it, as it was when he went in.
    struct Air {
        bool fog = true;
        engine::Color height{1, 1, 1, 1}, distance{1, 1, 1, 1};
        float top = 10, bottom = 0, near = 10, far = 100;
    };

    // Who is set elsewhere, as after a fall, has not walked back through it.
    void NoticeLeap();
    // How far the visitor is on the side from which he came.
    float OutsideBy(const engine::Vec3& place) const;

    Air m_old;
    bool m_isEnter = false;      // he is behind it
    bool m_startChange = false;  // the fog changes now,
    bool m_curEnter = false;     // to that behind the door
    double m_startTime = 0;
    engine::Ref<RenderManager> m_renderManager;
    engine::Ref<engine::Transform> m_visitor;
    engine::Vec3 m_lastPlace, m_outwards;
};

}  // namespace QEND
