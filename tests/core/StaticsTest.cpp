// Static members of classes: scripts read and write them by the class, and by any of its objects.
#include <gmock/gmock.h>

#include "../sample/SampleGame.h"
#include "core/LuaMgr.h"

namespace QEND {
namespace {

using engine::Member;

TEST(StaticMembers, AreAccessibleFromScripts) {
    SampleGame game;
    game.Enter("Anna", 1);
    // Some steps of play come first, so that the members are read in a running game.
    for (int i = 0; i < 60; ++i) game.Step();
    engine::Runtime::Scope scope(game.runtime);
    // Every static property can be read, and a writable one accepts its own value.
    auto use = LuaMgr::Instance()->DoString(
        "return function(class, name, writable) local value = class[name]"
        " if writable then class[name] = value end return value ~= nil end")[0];
    auto function = engine::FromValue<engine::Ptr<engine::ScriptFunction>>(use);
    int readableCount = 0;
    for (const engine::TypeInfo* type : game.runtime.Types().All()) {
        for (const auto& member : type->Members()) {
            // Other kinds of members are skipped, since reading them by the class as class[name]
            // is what this loop is about.
            if (member->kind != Member::Kind::StaticProperty) continue;
            engine::Value arguments[] = {type, std::string(member->name), member->IsWritable()};
            // A nil value is fine and just isn't counted; only an error fails the test.
            EXPECT_NO_THROW(readableCount += function->Call(arguments, 3).Bool())
                << type->Name() << "." << member->name;
        }
    }
    // Keeps the loop from passing when hardly any types are registered or most values are nil.
    EXPECT_GT(readableCount, 1000);

    // The order matters: the asserts read through an object what earlier lines wrote through the
    // class. Each line is a chunk of its own, so the local Q is put before every one.
    for (const char* line :
         {"Q.MoveDispatcher.bFly = false", "Q.GameLogicMgr.bShowMesh = true", "Q.SceneObjMgr.CreateMaxPlayer = 6",
          "Q.PlayerObj.EqupChangeEffect = 'Effect/other'", "Q.PlayerData.LastNoteSwitchPKTime = 5",
          "Q.FollowPlayer.ActionSwitchTime = 7", "assert(Q.CoreEntry.gSceneObjMgr.CreateMaxPlayer == 6)",
          "assert(Q.PlayerData.Instance.LastNoteSwitchPKTime == 5)",
          "assert(Q.ThirdPartyEntry.Instance and Q.ThirdPartyEntry.IsInit)",
          "assert(Q.SGMath.SinTableElement(1, 17).iValueD4 == 17)"})
        EXPECT_NO_THROW(LuaMgr::Instance()->DoString("local Q = Native.QEND " + std::string(line))) << line;
}

}  // namespace
}  // namespace QEND
