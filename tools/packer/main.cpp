// pack FROM TO: packs the readable content in one folder into bundles in another.
#include <cstdio>

#include "packer/Packer.h"
#include "types.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: pack FROM TO\n");
        return 2;
    }
    auto result = packer::Pack(arguments[1], arguments[2], &QEND::AddGameTypes);
    for (const std::string& error : result.errors) std::fprintf(stderr, "%s\n", error.c_str());
    if (!result.errors.empty()) return 1;
    std::printf("%zu files, %zu of them read, %zu bundles written\n", result.files, result.checked, result.written);
    return 0;
}
