// The four folders of the running program, none with a slash at the end, and the addresses that lead into them.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace engine {

struct Folders {
    std::string applicationData;
    std::string packaged;    // read-only content that came with the program
    std::string persistent;  // what the player keeps: preferences, downloads, records
    std::string cache;       // what may be deleted at any time

    // The desktop's usual places for a program with this name. Creates `persistent` and `cache` if they are missing.
    static Folders CreateForUser(const std::string& installFolder, const std::string& programName);

    // Returns the local path behind "file://<path>", "<application data>!assets/<path>" or "jar:file://<application
    // data>!/assets/<path>"; none for any other address.
    std::optional<std::string> LocalPath(const std::string& address) const;
    // For paths that scripts name: gives the path back when it lies in `packaged`, `persistent` or `cache`. Throws
    // FileError for all others, also when only a link leads out.
    std::string RequirePathInGame(const std::string& absolutePath) const;
};

// Whether an address leads to the web, by http or https. Any other may name a file or a program of the player's.
inline bool IsWebAddress(std::string_view address) {
    return address.starts_with("http://") || address.starts_with("https://");
}

}  // namespace engine
