#include "platform/AppStore.h"

#include "engine/network/HttpStream.h"
#include "engine/object/Runtime.h"
#include "engine/object/Transform.h"

namespace QEND {

void AppStore::Describe(engine::Type<AppStore>& type) {
    using Self = AppStore;
    type.Constructor<>()
        .ScriptOnlyFields<&Self::buyfail, &Self::buysuccess, &Self::NetFail, &Self::ReOver>()
        .Methods<&Self::GoOn, &Self::GoOnSuccess, &Self::GoOnFail, &Self::GoOnRestore, &Self::CheckNet>()
        .Statics<&Self::HttpGet>();
}

void AppStore::GoOn() const {
    auto& runtime = engine::Runtime::Current();
    if (auto* mask = runtime.Find("paymoneywaittingmask(Clone)")) runtime.Destroy(mask);
}

void AppStore::ReplaceMaskWithResult(const engine::Ref<engine::SceneObject>& resultTemplate) const {
    GoOn();
    if (!resultTemplate) return;
    const engine::Transform& transform = resultTemplate->GetTransform();
    engine::Runtime::Current().Copy(&*resultTemplate, transform.Position(), transform.Rotation());
}

std::string AppStore::HttpGet(const std::string& address, const std::string& query) {
    constexpr size_t maxLength = 1 << 20;
    engine::HttpConnections connections;
    engine::HttpStream answer(connections, query.empty() ? address : address + "?" + query,
                              {.contentType = "text/html;charset=UTF-8",
                               .responseTimeout = std::chrono::seconds(1),
                               .totalTimeout = std::chrono::seconds(1)});
    return answer.ReadAllText(maxLength);
}

}  // namespace QEND
