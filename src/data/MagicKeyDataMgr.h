// The magic keys that follow their masters.
#pragma once

#include "config/RawLuaConfig.h"
#include "core/CoreEntry.h"
#include "core/LuaMgr.h"

namespace QEND {

class MagicKeyDataMgr {
public:
    // The model grows with every ten stars; 0 when there is none.
    static int32_t GetMagickeyModelByStar(int32_t magickeyid, int32_t star) {
        return Column<int32_t>(Row(magickeyid), "model" + std::to_string((star - 1) / 10 + 1));
    }
    // The main player's.
    static int32_t GetMasterMagicKey() { return 0; }
    static int32_t GetMasterMagicKeyStar() { return 0; }
    static float GetMagickeyModelScale(int32_t magickeyid) {
        return Row(magickeyid) ? Row(magickeyid)->Get<float>("scale") : 1;
    }
    // As the scripts describe it; empty without their function.
    static std::string GetMagickeyName(int32_t magickeyid, int32_t star) {
        auto describe = CoreEntry::gLuaMgr()->Globals()->GetPath<engine::Callback<std::string(int32_t, int32_t)>>(
            "ConfigData.MagicKeyConfig.GetMagicKeyDesc");
        return describe ? describe(magickeyid, star) : "";
    }

private:
    static const ConfigRow& Row(int32_t id) { return RawLuaConfig::Instance().GetRowData("t_magicKeyDataNew", id); }
};

}  // namespace QEND
