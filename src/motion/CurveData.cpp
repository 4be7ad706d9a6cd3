#include "motion/CurveData.h"

#include "engine/base/Find.h"

namespace QEND {

void OneCurveData::Describe(engine::Type<OneCurveData>& type) {
    type.Constructor<>().Field("propertyName", &OneCurveData::propertyName).Field("curve", &OneCurveData::curve);
}

void CurveData::Describe(engine::Type<CurveData>& type) {
    type.Constructor<>()
        .Field("strAnimationName", &CurveData::strAnimationName)
        .Field("curve", &CurveData::curve)
        .Field("keyIndex", &CurveData::keyIndex);
}

void AnimationCurveData::Describe(engine::Type<AnimationCurveData>& type) {
    type.Base<engine::Component>()
        .Field("m_listCurveData", &AnimationCurveData::m_listCurveData)
        .Method("GetCurveData", &AnimationCurveData::GetCurveData)
        .Method("AddCurveData", &AnimationCurveData::AddCurveData)
        .Method("Clear", &AnimationCurveData::Clear);
}

engine::Ptr<CurveData> AnimationCurveData::GetCurveData(const std::string& strAnimationName) const {
    return engine::Find(m_listCurveData, strAnimationName, &CurveData::strAnimationName);
}

void AnimationCurveData::AddCurveData(const engine::Ptr<CurveData>& data) {
    if (data && !GetCurveData(data->strAnimationName)) m_listCurveData.push_back(data);
}

}  // namespace QEND
