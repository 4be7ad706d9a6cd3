// script_reference: writes the page on what scripts can use anew. Run it in the repository.
#include <cstdio>
#include <exception>
#include <filesystem>

#include "engine/io/Files.h"
#include "engine/object/Runtime.h"
#include "reference/ScriptReference.h"
#include "types.h"

int main() {
    // The paths of the sources and of the page are relative, so the working directory decides what
    // is read and written.
    if (!std::filesystem::is_directory("src")) {
        std::fprintf(stderr, "there is no folder src here: start this program in the project's folder\n");
        return 1;
    }
    try {
        engine::Runtime runtime;
        engine::Runtime::Scope scope(runtime);
        QEND::AddGameTypes(runtime.Types());
        // The types must be added before this. The page is complete before Write begins, so a
        // failure while building it leaves the old page as it was.
        engine::files::Write(reference::scriptReferenceFile, reference::ScriptReference(runtime.Types(), "src"));
    } catch (const std::exception& failure) {
        std::fprintf(stderr, "%s\n", failure.what());
        return 1;
    }
    return 0;
}
