// pack FROM TO: packs the readable content in one folder into bundles in another.
#include <cstdio>
#include <string_view>

#include "packer/ServerBundles.h"
#include "types.h"

int main(int count, char** arguments) {
    const bool isHelp = count == 2 && std::string_view(arguments[1]) == "--help";
    const bool forServer = count == 4 && std::string_view(arguments[1]) == "--server";
    // The count includes the program's name: 3 for FROM TO, 4 with --server. --help comes here,
    // too, with a count of 2, but prints to stdout and returns 0; wrong arguments return 2.
    if (count != 3 && !forServer) {
        std::fprintf(isHelp ? stdout : stderr,
                     "usage: pack FROM TO           packs the content folder FROM for the game into TO\n"
                     "       pack --server FROM TO  single bundles that it fetches from the web\n");
        return isHelp ? 0 : 2;
    }
    // Counted from the end, the folders stand at the same places with and without --server.
    const char *from = arguments[count - 2], *to = arguments[count - 1];
    auto result = forServer ? packer::PackForWebServer(from, to, &QEND::AddGameTypes)
                            : packer::Pack(from, to, &QEND::AddGameTypes);
    packer::PrintProblems(result);
    if (!result.errors.empty()) return 1;
    std::printf("%zu files, %zu of them read, %zu bundles written\n", result.fileCount, result.readCount,
                result.writtenCount);
    return 0;
}
