// Plants and ores that one gathers.
#pragma once

#include "actor/Entity.h"

namespace QEND {

enum class CollectionType : int32_t { NONE = 0, ME = 1, FRIEND = 2, ENEMY = 3, NEUTRAL = 4 };

class CollectionObj : public Entity {
public:
    static void Describe(engine::Type<CollectionObj>& type) { type.Base<Entity>(); }

    CollectionType Type() const { return m_Type; }  // whose it is
    // Puts the mark under it.
    void SelectTarget() {}

protected:
    CollectionType m_Type = CollectionType::NONE;
};

}  // namespace QEND
