/*
 * Offers scripts small static helpers that keep no state of their own. The ones for templates get
 * them from CoreEntry::gResLoader, and so from its pool, then copy them into the running scene.
 * StringToVector3 cleans its input with BytesToString before it splits it.
 */
#include "res/sgUtils.h"

#include "core/ByteToString.h"
#include "core/CommonTools.h"
#include "core/CoreEntry.h"
#include "engine/math/Random.h"
#include "engine/object/Runtime.h"
#include "engine/text/Numbers.h"
#include "engine/text/Text.h"
#include "res/ResourceLoader.h"

namespace QEND {
namespace {

engine::SceneObject* Copy(const engine::Ptr<engine::Template>& prefab) {
    return engine::Runtime::Current().Copy(prefab ? prefab->Root() : nullptr);
}

}  // namespace

void sgUtils::Describe(engine::Type<sgUtils>& type) {
    type.Statics<&sgUtils::LoadPrefab, &sgUtils::GetInstance, &sgUtils::CreatePrefabAndAttachParent>()
        .Statics<&sgUtils::GetOrCreate>()
        .Defaults(engine::Value())
        .Static(
            "BytesToString",
            +[](const ByteToString::Bytes& bytes) { return BytesToString(ByteToString::ViewOf(bytes)); })
        .Statics<&sgUtils::StringToVector3, &sgUtils::RandomMatch>();
}

engine::Ptr<engine::Template> sgUtils::LoadPrefab(const std::string& prefabName) {
    return CoreEntry::gResLoader()->Load("Prefabs/" + prefabName);
}

engine::SceneObject* sgUtils::GetInstance(const std::string& prefabName) {
    // Takes the full path, whereas LoadPrefab adds "Prefabs/" in front.
    return Copy(CoreEntry::gResLoader()->Load(prefabName));
}

void sgUtils::CreatePrefabAndAttachParent(engine::SceneObject* parent, const std::string& prefabPath) {
    if (!parent) return;
    engine::SceneObject* child = Copy(LoadPrefab(prefabPath));
    CommonTools::AttachAtOrigin(*child, parent);
    CommonTools::ResetTransform(child->GetTransform());
}

engine::SceneObject* sgUtils::GetOrCreate(const std::string& goName,
                                          const engine::Callback<void(engine::SceneObject*)>& callback) {
    auto& game = engine::Runtime::Current();
    // An object that is found is returned as it is, without the callback, so set-up work in the
    // callback is done for new objects only.
    if (engine::SceneObject* found = game.Find(goName)) return found;
    engine::SceneObject* created = game.Create(goName);
    if (callback) callback(created);
    return created;
}

std::string sgUtils::BytesToString(std::string_view bytes) {
    return ByteToString::TextOf(bytes, ByteToString::ZeroByteRule::TrimEnds);
}

engine::Vec3 sgUtils::StringToVector3(std::string_view coordinate) {
    std::vector<std::string> parts = engine::SplitAny(BytesToString(coordinate), ",()");
    // The brackets leave empty parts at the ends: "(1.5, 2, -3)" has three parts once these are
    // gone. Doubled commas vanish in the same way.
    std::erase(parts, "");
    if (parts.size() != 3) return {};
    return {engine::Parse<float>(parts[0]), engine::Parse<float>(parts[1]), engine::Parse<float>(parts[2])};
}

bool sgUtils::RandomMatch(int32_t oneIn) {
    int32_t drawn = engine::Random::OfThread().Range(0, 100000);
    // The draw is from 0 to 99999. For 4, the 25000 multiples of 4 match, a quarter. Zero is
    // handled apart, as a remainder by 0 is undefined, and matches once in 100000; so does a value
    // above 99999.
    return oneIn == 0 ? drawn == 0 : drawn % oneIn == 0;
}

}  // namespace QEND
