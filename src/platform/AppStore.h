// What the player sees at the end of a purchase in a store, for scripts: each end takes the mask away that covers the
// screen meanwhile, and shows its template.
#pragma once

#include <string>

#include "engine/object/Ref.h"
#include "engine/object/SceneObject.h"
#include "engine/type/Type.h"

namespace QEND {

class AppStore : public engine::Record {
public:
    static void Describe(engine::Type<AppStore>& type);

    engine::Ref<engine::SceneObject> buyfail, buysuccess, NetFail, ReOver;

    void GoOn() const;
    void GoOnSuccess() const { Show(buysuccess); }
    void GoOnFail() const { Show(buyfail); }
    void GoOnRestore() const { Show(ReOver); }
    void CheckNet() const { Show(NetFail); }

    // Waits for the answer, a second at most; fails with HttpError.
    static std::string HttpGet(const std::string& address, const std::string& query);

private:
    void Show(const engine::Ref<engine::SceneObject>& end) const;
};

}  // namespace QEND
