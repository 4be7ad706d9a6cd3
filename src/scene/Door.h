// What a maker of maps places to lead players: a door that bars the way until it is opened, a lift, and a door of fog
// behind which the air is another one.
#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Vector.h"
#include "engine/navigation/NavigationObstacle.h"
#include "engine/object/Component.h"
#include "engine/scene/Template.h"

namespace engine {
class AudioSource;
}

namespace QEND {

class RenderManager;

// While it is closed nobody walks where it stands: it cuts the navigation mesh, and the walk grid as far as the
// colliders below its object reach.
class Door : public engine::Component {
public:
    using Effect = engine::Ptr<engine::Template>;

    static void Describe(engine::Type<Door>& type);

    int32_t m_InDoor = 0, m_id = 0;  // for scripts
    bool isUsed = true;              // no: it is open whenever it would close
    // Of closing, of standing closed, and of opening. Only with all three are there any.
    Effect m_beginEfxPrefab, m_holdEfxPrefab, m_overEfxPrefab;

    void Open();
    void Close();
    void PlayHoldEfxObj();
    bool IsOpen() const;

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;

private:
    void BarTheWay();
    void Show(const engine::SceneObject* effect);

    engine::Ref<engine::SceneObject> m_beginEfxObj, m_holdEfxObj, m_overEfxObj;
    engine::Ref<engine::NavigationObstacle> m_navObs;
};

// Whoever stands on its child "floor" for a moment rides along the curves. Its children "wall" and "edoor1" to "edoor3"
// are there during the ride.
class Elevator : public engine::Component {
public:
    static void Describe(engine::Type<Elevator>& type);

    float m_fTime = 5;
    float m_fRadius = 3;  // who stands farther from the middle is pulled in
    float m_fStartDelayTime = 1;
    bool m_bLoop = false;
    float m_fLoopStopTime = 2;  // at each end; 0: after one ride it waits for the next player
    int32_t m_iUp = 1;          // -1: back along the curves
    engine::Ptr<engine::Curve> m_ElevatorXCurve, m_ElevatorYCurve, m_ElevatorZCurve;  // over 0 to 1
    engine::Ptr<engine::Template> m_efxPrefab;
    std::string m_SoundPath;

    void Open();
    void Close();

    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    engine::Transform* Child(const char* name) const { return GetTransform().FindChild(name); }
    void Show(const char* child, bool shown);
    // Whether the main player stands on the floor; none when he stands on nothing.
    std::optional<bool> IsOnFloor() const;
    void Wait();
    void Ride();
    void MoveTo(float part);
    void TellArrival();

    engine::Ref<engine::SceneObject> m_efxObj;
    engine::Ref<engine::AudioSource> m_AudioSource;
    engine::Ref<engine::Transform> m_floor;
    float m_fCurrentTime = 0, m_fCurrentDelayTime = 0;
    bool m_bReset = true;    // he has come anew
    bool m_bActive = false;  // it rides, or rests at an end
    engine::Vec3 m_LastPos;
};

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
