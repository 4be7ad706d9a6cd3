// A mark on the ground: where a boss will come down, or for testers the area of a hit.
#pragma once

#include "engine/object/SceneObject.h"
#include "fx/Decal.h"

namespace QEND {

class WarningDecel : public engine::Component {
public:
    static void Describe(engine::Type<WarningDecel>& type);

    engine::Ref<engine::SceneObject> decalPerfab;

    // Creates a mark on the ground below the point. Returns null if the template can't be loaded.
    static WarningDecel* Create(const std::string& templatePath, const engine::Vec3& worldPosition);
    static WarningDecel* CreateRectangleDecal(const std::string& templatePath, const engine::Vec3& worldPosition,
                                              float width, float length);
    static WarningDecel* CreateSectorDecal(const std::string& templatePath, const engine::Vec3& worldPosition,
                                           float diameter, float angle);
    static void CreateUnderPlayer();

    void Init(const engine::Vec3& worldPosition, engine::SceneObject* decal);
    // Puts the mark on the ground below the point, or at the point itself if nothing is below it.
    void SetPositionOnGround(const engine::Vec3& worldPosition);
    Decal* getDecal() const;
    void SetDecalType(CLIPSHAPE_TYPE type);
    void SetAngle(float angle);
    void ShowDecal() { Owner().SetActive(true); }
    void HideDecal();
    void Destory();
};

}  // namespace QEND
