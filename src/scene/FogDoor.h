// A door of fog that a maker of maps places: behind it the scene has another fog.
#pragma once

#include <optional>

#include "engine/math/Footprint.h"
#include "engine/object/Component.h"

namespace QEND {

class RenderManager;

// Changes the fog of the scene while the main player goes through the door, and back when he returns.
class FogDoor : public engine::Component {
public:
    static void Describe(engine::Type<FogDoor>& type);

    // The fog behind the door.
    engine::Color heightFogColor{1, 1, 1, 1}, distanceFogColor{1, 1, 1, 1};
    float top = 10, bottom = 0, near = 10, far = 100;
    float m_needTime = 2;

    void StartChange(bool entering);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    struct FogState {
        bool isEnabled = true;
        engine::Color height{1, 1, 1, 1}, distance{1, 1, 1, 1};
        float top = 10, bottom = 0, near = 10, far = 100;
    };
    // Returns the fog to which this door's change leads.
    FogState TargetFog() const;

    // Notes on which side of the door the player is, also when he has got another body, and starts the change when he
    // has walked through. `localPlace` is seen from the door, like the places below.
    void StartChangeOnCrossing(const engine::Vec3& localPlace);

    FogState m_frontFog;         // the fog in front of the door, as it was when the player went in
    FogState m_startFog;         // the fog at the beginning of the change
    bool m_isEnter = false;      // the player is behind the door
    bool m_startChange = false;  // the fog changes now
    bool m_curEnter = false;     // the change leads to the fog behind the door
    double m_startTime = 0;
    engine::Ref<RenderManager> m_renderManager;
    engine::Footprint m_volume{engine::Bounds()};
    engine::Vec3 m_throughDirection;                   // the direction that leads through the door
    std::optional<engine::Vec3> m_lastPlayerPosition;  // where the player was in the last frame
    // Whether the front of the door is the side towards m_throughDirection; unknown before the player first goes in.
    std::optional<bool> m_isFrontAhead;
};

}  // namespace QEND
