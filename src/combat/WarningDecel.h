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
    static WarningDecel* Create(const std::string& DecelPerferb, const engine::Vec3& wordPositon);
    static WarningDecel* CreateRectangleDecal(const std::string& DecelPerferb, const engine::Vec3& wordPositon,
                                              float xscale, float zscale);
    static WarningDecel* CreateSectorDecal(const std::string& DecelPerferb, const engine::Vec3& wordPositon,
                                           float dscale, float angle);
    static void CreateUnderPlayer();

    void Init(const engine::Vec3& wordPositon, engine::SceneObject* decal);
    // Puts the mark on the ground below the point, or at the point itself if nothing is below it.
    void SetPositionOnGround(const engine::Vec3& wordPositon);
    Decal* getDecal() const;
    void SetDecalType(CLIPSHAPE_TYPE type);
    void SetAngle(float angle);
    void ShowDecal() { Owner().SetActive(true); }
    void HideDecal();
    void Destory();
};

}  // namespace QEND
