/*
 * Packs a folder into a ZIP archive that exists only in memory, using libzip, and returns its
 * bytes. The archive is opened on a growing memory buffer, filled and closed, and only then is the
 * buffer read back into a string. Failures to open, add or write end in a std::runtime_error.
 */
#include "web/ZipFile.h"

#include <zip.h>

#include <filesystem>
#include <stdexcept>

namespace sample {

std::string ZipFolder(const std::string& folder) {
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* memory = zip_source_buffer_create(nullptr, 0, 0, &error);
    if (!memory) throw std::runtime_error("no memory for an archive");
    zip_source_keep(memory);  // the archive takes one reference when it closes
    zip_t* archive = zip_open_from_source(memory, ZIP_TRUNCATE, &error);
    if (!archive) throw std::runtime_error(zip_error_strerror(&error));
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) continue;
        // Names are relative to the folder and use forward slashes: "folder/a/b.txt" becomes
        // "a/b.txt".
        std::string name = entry.path().lexically_relative(folder).generic_string();
        zip_source_t* file = zip_source_file(archive, entry.path().c_str(), 0, -1);
        if (!file || zip_file_add(archive, name.c_str(), file, ZIP_FL_ENC_UTF_8) < 0)
            throw std::runtime_error("cannot pack " + entry.path().string());
    }
    // libzip reads the files and writes the archive only here, so the buffer must not be read
    // earlier.
    if (zip_close(archive) != 0) throw std::runtime_error("cannot pack " + folder);

    std::string bytes;
    zip_source_open(memory);
    zip_source_seek(memory, 0, SEEK_END);
    bytes.resize(static_cast<size_t>(zip_source_tell(memory)));
    zip_source_seek(memory, 0, SEEK_SET);
    zip_source_read(memory, bytes.data(), bytes.size());
    zip_source_close(memory);
    zip_source_free(memory);
    return bytes;
}

}  // namespace sample
