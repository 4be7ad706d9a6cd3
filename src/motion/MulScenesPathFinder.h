// Leads the main player to a place in another map: through the fewest portals, one walk in each map on the way.
#pragma once

#include <optional>
#include <vector>

#include "config/MapDescs.h"
#include "core/EventMgr.h"
#include "engine/object/Runtime.h"

namespace QEND {

class MulScenesPathFinder : public engine::Record {
public:
    static void Describe(engine::Type<MulScenesPathFinder>& type);
    static MulScenesPathFinder& Instance() { return engine::Shared<MulScenesPathFinder>(); }

    MulScenesPathFinder();

    bool IsUnderWay = false;  // a way through portals is being walked

    int32_t TargetMapID() const { return targetMapID_; }
    const engine::Vec3& TargetPosition() const { return targetPostion_; }
    // Returns whether a way that began in this map leads through this portal first.
    bool IsFirstPortal(int32_t portalID) const { return IsUnderWay && m_firstPortal == portalID; }

    // Sends the main player to a place. Does nothing if no portals lead there. While a map loads, he sets out once it
    // is there.
    void StartPathFinder(int32_t destMapID, const engine::Vec3& destPosition);
    // Sends another character to a place, but only within the map that is entered.
    void NpcStartPathFinder(int64_t serverId, int32_t destMapID, const engine::Vec3& destPosition);
    // Ends the way: the player still walks to the next portal, but no farther.
    void CancelMove() { IsUnderWay = false; }

    using Portals = std::vector<engine::Ptr<SceneEntityConfig>>;
    // Returns the portals from one map to another, in their order; none if no way leads there. Of several ways of the
    // same length, it is the one whose portals stand first in the data of the maps.
    static std::optional<Portals> AnalysePath(int32_t startMapID, int32_t destMapID);

private:
    // Called when the main player has entered a new map.
    void OnMapEntered(GameEvent ge, EventParameter* parameter);
    void OnCancel(GameEvent, EventParameter*) { CancelMove(); }

    int32_t m_firstPortal = 0;          // the first one, in the map where the way began
    bool m_startsAfterLoading = false;  // until the map is loaded in which it begins
    int32_t targetMapID_ = 0;
    engine::Vec3 targetPostion_;
};

}  // namespace QEND
