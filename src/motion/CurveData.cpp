/*
 * Keeps the recorded curves of a model's clips and finds them by the name of the clip.
 */
#include "motion/CurveData.h"

#include "engine/base/Find.h"

namespace QEND {

void OneCurveData::Describe(engine::Type<OneCurveData>& type) {
    type.Constructor<>().Fields<&OneCurveData::propertyName, &OneCurveData::curve>();
}

void CurveData::Describe(engine::Type<CurveData>& type) {
    type.Constructor<>().Fields<&CurveData::strAnimationName, &CurveData::curve, &CurveData::keyIndex>();
}

void AnimationCurveData::Describe(engine::Type<AnimationCurveData>& type) {
    type.Base<engine::Component>()
        .Fields<&AnimationCurveData::m_listCurveData>()
        .Methods<&AnimationCurveData::GetCurveData, &AnimationCurveData::AddCurveData, &AnimationCurveData::Clear>();
}

// The name has to match exactly; null is a normal answer that callers must expect.
engine::Ptr<CurveData> AnimationCurveData::GetCurveData(const std::string& strAnimationName) const {
    return engine::Find(m_listCurveData, strAnimationName, &CurveData::strAnimationName);
}

void AnimationCurveData::AddCurveData(const engine::Ptr<CurveData>& data) {
    // The first record of a clip wins: a later one of the same name is dropped silently, and so is
    // null. To replace a record, the list has to be cleared first.
    if (data && !GetCurveData(data->strAnimationName)) m_listCurveData.push_back(data);
}

}  // namespace QEND
