// The marks above the heads of those who have something to do for the main player.
#pragma once

namespace QEND {

class ActorObj;

class HeadTypeLogo {
public:
    // None while there is no such layer.
    static HeadTypeLogo* Instance() { return nullptr; }

    void OnModelEventUpdate(ActorObj* actor) { (void)actor; }
    void OnModelRemoveUpdate(ActorObj* actor) { (void)actor; }
};

}  // namespace QEND
