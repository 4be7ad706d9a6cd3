// A new, empty folder, which the destructor deletes with all that is in it.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

namespace engine {

class TempFolder {
public:
    TempFolder() : path_((std::filesystem::temp_directory_path() / "client-XXXXXX").string()) {
        if (!mkdtemp(path_.data())) throw std::runtime_error("no folder can be made as " + path_);
    }
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;
    ~TempFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(path_, ignored);
    }

    const std::string& Path() const { return path_; }
    std::string operator/(const std::string& name) const { return path_ + "/" + name; }

private:
    std::string path_;
};

}  // namespace engine
