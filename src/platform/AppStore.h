// For scripts: what the player sees after a purchase in a store. GoOn() removes the mask that covered the screen
// meanwhile; the functions for an outcome do so, too, and show its template.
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
    void GoOnSuccess() const { ReplaceMaskWithResult(buysuccess); }
    void GoOnFail() const { ReplaceMaskWithResult(buyfail); }
    void GoOnRestore() const { ReplaceMaskWithResult(ReOver); }
    void CheckNet() const { ReplaceMaskWithResult(NetFail); }

    // Returns the answer of a website. Waits for it, but no longer than a second. Fails with HttpError.
    static std::string HttpGet(const std::string& address, const std::string& query);

private:
    void ReplaceMaskWithResult(const engine::Ref<engine::SceneObject>& resultTemplate) const;
};

}  // namespace QEND
