#include "engine/codec/ZipArchive.h"

#include <zip.h>

#include <algorithm>
#include <array>

#include "engine/codec/CodecError.h"
#include "engine/io/File.h"
#include "engine/io/Files.h"

namespace engine {
namespace {

std::string Message(int code) {
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    std::string text = zip_error_strerror(&error);
    zip_error_fini(&error);
    return text;
}

}  // namespace

struct ZipArchive::Handle {
    zip_t* archive;
    explicit Handle(zip_t* opened) : archive(opened) {}
    Handle(const Handle&) = delete;
    Handle& operator=(const Handle&) = delete;
    ~Handle() { zip_discard(archive); }
};

ZipArchive::ZipArchive(const std::string& path) {
    int error = 0;
    zip_t* archive = zip_open(path.c_str(), ZIP_RDONLY, &error);
    if (!archive) throw CodecError("cannot open the archive " + path + ": " + Message(error));
    handle_ = std::make_shared<Handle>(archive);
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); ++i) {
        zip_stat_t status;
        if (zip_stat_index(archive, i, 0, &status) != 0) throw CodecError("damaged archive " + path);
        Entry entry{status.name, status.size};
        std::ranges::replace(entry.name, '\\', '/');
        entry.isFolder = entry.name.ends_with('/');
        entries_.push_back(std::move(entry));
    }
}

void ZipArchive::Read(size_t index, const ByteTarget& to) const {
    std::unique_ptr<zip_file_t, decltype([](zip_file_t* file) { zip_fclose(file); })> file(
        zip_fopen_index(handle_->archive, index, 0));
    if (!file) throw CodecError("cannot open an archive entry: " + std::string(zip_strerror(handle_->archive)));
    std::vector<uint8_t> buffer(64 * 1024);
    while (zip_int64_t count = zip_fread(file.get(), buffer.data(), buffer.size())) {
        // The checksum is compared at the end of the entry, so damage shows here too.
        if (count < 0) throw CodecError("damaged archive entry " + entries_[index].name);
        to({buffer.data(), static_cast<size_t>(count)});
    }
}

void ZipArchive::ExtractTo(const std::string& folder, const ByteTarget& beforeWrite) const {
    files::CreateFolder(folder);
    for (size_t i = 0; i < entries_.size(); ++i) {
        if (beforeWrite) beforeWrite({});
        std::string target = files::SafeJoin(folder, entries_[i].name);
        if (entries_[i].isFolder) {
            files::CreateFolder(target);
            continue;
        }
        files::CreateFolder(files::FolderOf(target));
        files::Delete(target);
        File file(target, File::Mode::Write);
        Read(i, [&](std::span<const uint8_t> bytes) {
            if (beforeWrite) beforeWrite(bytes);
            file.Write(bytes);
        });
        file.Close();
    }
}

}  // namespace engine
