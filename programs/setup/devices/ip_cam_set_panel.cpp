#include "programs/setup/devices/ip_cam_set_panel.h"

#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/combo_box.h"
#include "platform/programs/starting/start.h"
#include "programs/setup/page/fields.h"

namespace zn {
namespace {

constexpr int kLongestText = 259, kUsualPort = 554;
constexpr int64_t kHighestPort = 65535;
constexpr char16_t kModel[] = u"IDC_IPCAM_MODEL", kAddress[] = u"IDC_IPCAM_ADDR",
                   kPort[] = u"IDC_IPCAM_PORT", kBrowse[] = u"IDC_BROWSE";

constexpr Field<cfgSET_IPCAM_INFO> kFields[] = {
    {kAddress, &cfgSET_IPCAM_INFO::szIpCamAddr, kLongestText},
    {kPort, &cfgSET_IPCAM_INFO::uIpCamPort, 5},
    {u"IDC_IPCAM_ID", &cfgSET_IPCAM_INFO::szIpCamId, kLongestText},
    {u"IDC_IPCAM_PW", &cfgSET_IPCAM_INFO::szIpCamPw, kLongestText},
};

// Whether the address is a whole URL. Then the fields for the port and the login may stay empty,
// because a URL can contain both.
bool is_whole(const cfgSET_IPCAM_INFO& info) {
    return std::u16string_view(info.szIpCamAddr.c_str()).find(u"://") != std::u16string_view::npos;
}

const char16_t* refusal(const cfgSET_IPCAM_INFO& info) {
    if (!*info.szIpCamModel) return u"IDS_INVALID_IPCAM_MODEL";
    if (!*info.szIpCamAddr) return u"IDS_INVALID_IPCAM_ADDR";
    if (is_whole(info)) return nullptr;
    if (info.uIpCamPort < 1 || info.uIpCamPort > kHighestPort) return u"IDS_INVALID_IPCAM_PORT";
    if (!*info.szIpCamId) return u"IDS_INVALID_IPCAM_ID";
    if (!*info.szIpCamPw) return u"IDS_INVALID_IPCAM_PW";
    return nullptr;
}

bool is_host_character(char16_t c) {
    return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z') || (c >= u'0' && c <= u'9') ||
           std::u16string_view(u".-_[]:").find(c) != std::u16string_view::npos;
}

}  // namespace

// Leaves out the stream's port, because the web page has another one. An address with http:// or
// https:// keeps its port: there the camera's web server itself sends the stream.
std::u16string camera_web_page(std::u16string_view address) {
    std::u16string_view scheme = u"http";
    bool is_web = false;
    if (const size_t mark = address.find(u"://"); mark != address.npos) {
        is_web = address.starts_with(u"http://") || address.starts_with(u"https://");
        if (is_web) scheme = address.substr(0, mark);
        address.remove_prefix(mark + 3);
    }
    std::u16string_view host = address.substr(0, address.find_first_of(u"/?#"));
    host.remove_prefix(host.rfind(u'@') + 1);  // a login
    if (!is_web) {
        const size_t port = host.rfind(u':');
        if (port != host.npos && host.find(u']', port) == host.npos) host = host.substr(0, port);
    }
    if (host.empty() || !std::ranges::all_of(host, is_host_character)) return u"";
    return std::u16string(scheme) + u"://" + std::u16string(host);
}

IpCamSetPanel::IpCamSetPanel(const std::u16string& camera, const cfgSET_IPCAM_INFO& info)
    : OkCancelPanel(u"IDP_IPCAM_SET"), camera_(camera), info_(info) {}

void IpCamSetPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    SetWndText(format(LoadStringW(u"IDS_IPCAM_OF"), camera_));
    if (auto* const models = GetCtrl<ComboBox>(kModel)) {
        for (const char16_t* const model : kOfferedIpCamModels) models->AddItem(model);
        show_text(*this, kModel, info_.szIpCamModel);
        if (models->GetCurSel() < 0) show_text(*this, kModel, kUsualIpCamModel);
    }
    if (!info_.uIpCamPort) info_.uIpCamPort = kUsualPort;
    show_fields(*this, kFields, info_);
    follow_address();
}

cfgSET_IPCAM_INFO IpCamSetPanel::read() const {
    cfgSET_IPCAM_INFO info = info_;
    read_text(*this, kModel, info.szIpCamModel);
    read_fields(*this, kFields, info);
    return info;
}

void IpCamSetPanel::OnOK() {
    const cfgSET_IPCAM_INFO info = read();
    if (const char16_t* const why = refusal(info)) return tell(why);
    info_ = info;
    EndDialog(IDOK);
}

void IpCamSetPanel::follow_address() {
    const cfgSET_IPCAM_INFO typed = read();
    enable_ctrl(*this, kPort, !is_whole(typed));
    enable_ctrl(*this, kBrowse, !camera_web_page(typed.szIpCamAddr.c_str()).empty());
}

int IpCamSetPanel::OnCommand(CmdEvent* event) {
    if (event->code == EN_CHANGE && event->id == Id(kAddress)) follow_address();
    if (event->code == BN_CLICKED && event->id == Id(kBrowse)) {
        const std::u16string browser = platform::system_program("xdg-open");
        if (browser.empty() ||
            !platform::start_program(browser, {camera_web_page(read().szIpCamAddr.c_str())})) {
            warn(u"IDS_NO_BROWSER");
        }
        return 1;
    }
    return OkCancelPanel::OnCommand(event);
}

}  // namespace zn
