// A door of fog that a maker of maps places: behind it the air is another one.
#pragma once

#include <optional>

#include "engine/math/Footprint.h"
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

private:
    struct Air {
        bool fog = true;
        engine::Color height{1, 1, 1, 1}, distance{1, 1, 1, 1};
        float top = 10, bottom = 0, near = 10, far = 100;
    };
    // What the air becomes by this door alone, as the player stands now.
    Air Goal() const;

    // On which side of it the player is by now, whatever body he has. The place is seen from the door, as all below.
    void Watch(const engine::Vec3& place);

    Air m_old;                   // before it, as it was when he went in
    Air m_from;                  // as the change began
    bool m_isEnter = false;      // he is behind it
    bool m_startChange = false;  // the fog changes now,
    bool m_curEnter = false;     // to that behind the door
    double m_startTime = 0;
    engine::Ref<RenderManager> m_renderManager;
    engine::Footprint m_volume{engine::Bounds()};
    engine::Vec3 m_through;                   // the direction that leads through it
    std::optional<engine::Vec3> m_lastPlace;  // of the player
    std::optional<bool> m_outside;            // whether he was ahead in that direction before he first went in
};

}  // namespace QEND
