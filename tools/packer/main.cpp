// pack FROM TO: packs the readable content in one folder into bundles in another.
#include <cstdio>
#include <string_view>

#include "packer/ServerBundles.h"
#include "types.h"

int main(int count, char** arguments) {
    const bool forServer = count == 4 && std::string_view(arguments[1]) == "--server";
    if (count != 3 && !forServer) {
        std::fprintf(stderr,
                     "usage: pack FROM TO           what the game comes with\n"
                     "       pack --server FROM TO  single bundles that it fetches from the web\n");
        return 2;
    }
    const char *from = arguments[count - 2], *to = arguments[count - 1];
    auto result =
        forServer ? packer::PackForServer(from, to, &QEND::AddGameTypes) : packer::Pack(from, to, &QEND::AddGameTypes);
    packer::Show(result);
    if (!result.errors.empty()) return 1;
    std::printf("%zu files, %zu of them read, %zu bundles written\n", result.files, result.checked, result.written);
    return 0;
}
