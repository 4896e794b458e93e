#include "config/panel_states/records.h"

#include <deque>
#include <vector>

#include "config/records/field_list.h"

namespace zn {
namespace {

// The fields of a panel: first one for each control in a list of names such as "bEnable, bModel",
// then the panel's numbers.
class PanelFields {
 public:
    PanelFields(std::u16string_view controls, std::initializer_list<SetupField> numbers,
                size_t size) {
        while (!controls.empty()) {
            names_.emplace_back(controls.substr(0, controls.find(',')));
            controls.remove_prefix(std::min(names_.back().size() + 2, controls.size()));
            fields_.push_back(setup_field<uint8_t>(names_.back().c_str(), fields_.size(), u"5"));
        }
        fields_.insert(fields_.end(), numbers);
        record_ = {size, fields_};
    }
    const SetupRecord& record() const { return record_; }

 private:
    std::deque<std::u16string> names_;
    std::vector<SetupField> fields_;
    SetupRecord record_;
};

}  // namespace

#define ZN_PANEL(Panel, ...)                                                     \
    const SetupRecord& Panel::record() {                                         \
        using Self = Panel;                                                      \
        static const PanelFields fields(kControls, {__VA_ARGS__}, sizeof(Self)); \
        return fields.record();                                                  \
    }

ZN_PANEL(cfgSET_ALL_PANEL)
ZN_PANEL(cfgSET_RES_CAM_PANEL, FIELD(uBaseValue, "127"))
ZN_PANEL(cfgSET_RES_PTZ_PANEL)
ZN_PANEL(cfgSET_RES_AUD_PANEL)
ZN_PANEL(cfgSET_RES_ARMIN_PANEL)
ZN_PANEL(cfgSET_RES_ARMOUT_PANEL)
ZN_PANEL(cfgSET_SCR_EXTOUT_PANEL)
ZN_PANEL(cfgSET_REC_CAMSCHD_PANEL, FIELD(bUseMaxFrame), FIELD(nMaxFrame), FIELD(nQualityStep, "5"),
         FIELD(nChipCnt, "1"))
ZN_PANEL(cfgSET_REC_RECSCHD_PANEL, FIELD(nExcType, "5"), FIELD(bMotSchd))
ZN_PANEL(cfgSET_REC_STG_PANEL)
ZN_PANEL(cfgSET_REC_EVTSTG_PANEL)
ZN_PANEL(cfgSET_EVT_MOTION_PANEL, FIELD(uBlockWidth, "5"), FIELD(uBlockHeight, "5"),
         FIELD(uLastXBlkSize), FIELD(uLastYBlkSize))
ZN_PANEL(cfgSET_EVT_OBJWCH_PANEL, FIELD(uBlockWidth, "5"), FIELD(uBlockHeight, "5"),
         FIELD(uLastXBlkSize), FIELD(uLasYBlkSize))
ZN_PANEL(cfgSET_EVT_ARMIN_PANEL, FIELD(bFullScreen))
ZN_PANEL(cfgSET_EVT_VLOSS_PANEL)
ZN_PANEL(cfgSET_EVT_EMGC_PANEL)
ZN_PANEL(cfgSET_EVT_MAIL_PANEL)
ZN_PANEL(cfgSET_BAK_BAKSCHD_PANEL)
ZN_PANEL(cfgSET_NET_INFO_PANEL, FIELD(uMaxAcceptClient, "5"))
ZN_PANEL(cfgSET_NET_DDNS_PANEL)
ZN_PANEL(cfgSET_NET_EMGMON_PANEL)
ZN_PANEL(cfgSET_NET_STREAM_PANEL, FIELD(bUseMaxFrame), FIELD(nMaxFrame), FIELD(nChipCnt, "1"))
ZN_PANEL(cfgSET_SYS_USER_PANEL)
ZN_PANEL(cfgSET_SYS_LOG_PANEL)
ZN_PANEL(cfgSET_SYS_DATETIME_PANEL)
ZN_PANEL(cfgSET_SYS_ETC_PANEL)

}  // namespace zn
