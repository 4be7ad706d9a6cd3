// The official ranks.
#pragma once

#include "config/RawLuaConfig.h"
#include "data/DataMgr.h"
#include "engine/text/Format.h"
#include "ui/UiUtil.h"

namespace QEND {

class TitleMgr : public DataMgr<TitleMgr> {
public:
    static void Describe(engine::Type<TitleMgr>& type) {
        type.StaticProperty("Instance", &TitleMgr::Instance).Method("GetCurLordText", &TitleMgr::GetCurLordText);
    }

    // The name of a rank, with `bColor` in the colour of its quality; empty when there is none.
    std::string GetCurLordText(int32_t lordId, bool bColor) const {
        const ConfigRow& row = RawLuaConfig::Instance().GetRowData("t_guanzhi", lordId);
        const auto name = Column<std::string>(row, "title_name");
        if (name.empty() || !bColor) return name;
        return engine::Format("<color=#{0}>[{1}]</color>", UiUtil::GetQualitycolor(row->Get<int32_t>("quality")), name);
    }
};

}  // namespace QEND
