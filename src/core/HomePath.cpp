/*
 * Keeps one home folder in a shared record and resolves the paths of scripts against it.
 * InitHomePath or SetCurHomePath must come first: while the folder is empty, relative paths stay
 * relative.
 */
#include "core/HomePath.h"

#include <filesystem>

#include "engine/object/Runtime.h"

namespace QEND {
namespace {

struct Home {
    std::string m_HomePath;
};

}  // namespace

void HomePath::Describe(engine::Type<HomePath>& type) {
    type.Statics<&HomePath::InitHomePath>()
        .StaticProperty<&HomePath::CurHomePath, &HomePath::SetCurHomePath>()
        .Statics<&HomePath::GetAbsolutePath>();
}

void HomePath::InitHomePath() { SetCurHomePath(std::filesystem::read_symlink("/proc/self/exe").parent_path()); }

const std::string& HomePath::CurHomePath() { return engine::Shared<Home>().m_HomePath; }

void HomePath::SetCurHomePath(const std::string& path) { engine::Shared<Home>().m_HomePath = path; }

// With the folder "/opt/game", "lua/a.lua" becomes "/opt/game/lua/a.lua".
std::string HomePath::GetAbsolutePath(const std::string& path) { return std::filesystem::path(CurHomePath()) / path; }

}  // namespace QEND
