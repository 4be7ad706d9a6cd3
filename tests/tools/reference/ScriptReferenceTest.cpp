/*
 * Checks that the stored script reference equals the text generated anew from the game's types and
 * "src".
 */
#include "reference/ScriptReference.h"

#include <gtest/gtest.h>

#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "types.h"

namespace reference {
namespace {

TEST(ScriptReferencePage, MatchesSourceCode) {
    engine::Runtime runtime;
    engine::Runtime::Scope scope(runtime);
    // The reference is generated from this runtime's types, so the game's types have to be added
    // first.
    QEND::AddGameTypes(runtime.Types());
    // Not compared by EXPECT_EQ, which would print it all.
    const bool same = engine::files::ReadText(scriptReferenceFile) == ScriptReference(runtime.Types(), "src");
    EXPECT_TRUE(same) << scriptReferenceFile << " is stale: scripts/build.sh release script_reference && "
                      << "build/release/bin/script_reference";
}

}  // namespace
}  // namespace reference
