#include "app/context/recorders/app_ctx.h"

#include "app/context/recorders/media_line.h"
#include "client/media/processes/playback_process.h"
#include "client/media/processes/query_process.h"
#include "client/media/processes/watch_process.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

using Camera = PKB_SVR_INFO_RSP::Camera;
using Alarm = PKB_SVR_INFO_RSP::Alarm;

template <class List>
auto* at(List& list, int index) {
    return index >= 0 && index < std::ssize(list) ? &list[index] : nullptr;
}

template <class Item>
uint32_t number_of(const std::vector<Item>& list, int index, uint32_t Item::* field) {
    const Item* const item = at(list, index);
    return item ? item->*field : 0;
}

template <class Item>
void set_number(std::vector<Item>& list, int index, uint32_t Item::* field, uint32_t value) {
    if (Item* const item = at(list, index)) item->*field = value;
}

template <class Item>
const char16_t* name_of(const std::vector<Item>& list, int index) {
    const Item* const item = at(list, index);
    return item ? item->name.c_str() : nullptr;
}

template <class Item>
void set_name(std::vector<Item>& list, int index, const char16_t* name) {
    if (Item* const item = at(list, index); item && name) item->name = name;
}

template <class Item>
void cut(std::vector<Item>& list) {
    if (list.size() > AppCtx::kMostChannels) list.resize(AppCtx::kMostChannels);
}

void set_state_bit(Camera* camera, uint32_t bit, int on) {
    if (camera) camera->state = on ? camera->state | bit : camera->state & ~bit;
}

void set_states(std::vector<Alarm>& list, const std::vector<uint32_t>& states) {
    for (size_t i = 0; i < std::min(list.size(), states.size()); ++i) list[i].state = states[i];
}

bool sees_covert_cameras(const AppCtx& context) {
    switch (GetZnApp()) {
        case kAppWatch:
        case kAppSetup:
        case kAppEmap:
        case kAppWebWatch:
            return context.IsUserPms(PMS_WATCH_COVERT);
        case kAppPlayback:
        case kAppQuery:
            return context.IsUserPms(PMS_PLB_COVERT);
        default:
            return false;
    }
}

bool is_hidden(const AppCtx& context, int camera, bool covert) {
    if (IsZnApp(kAppEmergency)) return false;
    return !context.IsUserPms(PMS_CAM1 + camera) || (covert && !sees_covert_cameras(context));
}

}  // namespace

AppCtx::AppCtx(const ipkey& key, SvrData recorder)
    : key_(key),
      media_port_(key.port()),
      recorder_(std::move(recorder)),
      session_(std::make_unique<ZnSession>()) {
    recorder_.port = key.port();
    for (auto& line : lines_) line = std::make_unique<MediaLine>();
}

// Keeps the session from announcing its end: by the time the message arrives, a new session may
// have the same key, and would be removed.
AppCtx::~AppCtx() { session_->SetCbFunc(kSessionEnded, nullptr); }

void AppCtx::SetPort(uint32_t port) {
    if (media_port_ == 0 || media_port_ == key_.port()) media_port_ = port;
    key_.Set(key_.address(), port);
    recorder_.port = port;
}

int AppCtx::IsLocalSvr() const { return GetIpv4() == kLocalAddress; }

// ---- Who is logged in

void AppCtx::SetId(const char16_t* id) { recorder_.id = id ? id : u""; }
void AppCtx::SetPwd(const char16_t* password) { recorder_.password = password ? password : u""; }

int AppCtx::GetUserPms(Bitmask256& rights) const { return session_->GetPms(rights); }
void AppCtx::SetUserPms(const Bitmask256& rights) { session_->SetPms(rights); }

int AppCtx::IsUserPms(int right) const {
    Bitmask256 rights;
    return GetUserPms(rights) && rights.GetBit(right);
}

// ---- What it is

void AppCtx::SetSvrInfoRsp(const PKB_SVR_INFO_RSP& info) {
    info_ = info;
    info_known_ = true;
    cut(info_.cameras);
    cut(info_.alarm_inputs);
    cut(info_.alarm_outputs);
    cut(info_.audio);
}

const char16_t* AppCtx::GetSvrName() const {
    return recorder_.name.empty() ? GetSysName() : recorder_.name.c_str();
}

void AppCtx::SetSysName(const char16_t* name) {
    if (name) info_.name = name;
}

int AppCtx::GetPkVer(tagZNPKVER& version) const {
    version = info_.protocol;
    return info_known_;
}

// ---- Cameras

const char16_t* AppCtx::GetCamName(int camera) const { return name_of(info_.cameras, camera); }
void AppCtx::SetCamName(int camera, const char16_t* name) { set_name(info_.cameras, camera, name); }

uint32_t AppCtx::GetCamType(int camera) const {
    return number_of(info_.cameras, camera, &Camera::type);
}

void AppCtx::SetCamType(int camera, uint32_t type) {
    set_number(info_.cameras, camera, &Camera::type, type);
}

uint32_t AppCtx::GetRecType(int camera) const {
    return number_of(info_.cameras, camera, &Camera::record_type);
}

void AppCtx::SetRecType(int camera, uint32_t type) {
    set_number(info_.cameras, camera, &Camera::record_type, type);
}

// The covert bit is worked out each time, so it can never lag behind the session's rights.
uint32_t AppCtx::GetCamState(int camera, int live) const {
    const Camera* const told = at(info_.cameras, camera);
    if (!told) return 0;
    const uint32_t others = live ? told->state & ~kCameraCovert : 0;
    return is_hidden(*this, camera, told->state & kCameraCovert) ? others | kCameraCovert : others;
}

void AppCtx::SetCamState(int camera, uint32_t state) {
    set_number(info_.cameras, camera, &Camera::state, state);
}

void AppCtx::SetCovertCam(int camera, int covert) {
    set_state_bit(at(info_.cameras, camera), kCameraCovert, covert);
}

void AppCtx::SetInstRecCam(int camera, int on) {
    set_state_bit(at(info_.cameras, camera), kCameraInstantRecording, on);
}

// ---- Alarm contacts

const char16_t* AppCtx::GetArmInName(int input) const { return name_of(info_.alarm_inputs, input); }

void AppCtx::SetArmInName(int input, const char16_t* name) {
    set_name(info_.alarm_inputs, input, name);
}

uint32_t AppCtx::GetArmInState(int input) const {
    return number_of(info_.alarm_inputs, input, &Alarm::state);
}

void AppCtx::SetArmInState(int input, uint32_t state) {
    set_number(info_.alarm_inputs, input, &Alarm::state, state);
}

void AppCtx::SetArmInSts(const PKB_ARMIN_STS_RSP& all) {
    set_states(info_.alarm_inputs, all.states);
}

const char16_t* AppCtx::GetArmOutName(int output) const {
    return name_of(info_.alarm_outputs, output);
}

void AppCtx::SetArmOutName(int output, const char16_t* name) {
    set_name(info_.alarm_outputs, output, name);
}

void AppCtx::SetArmOutState(int output, uint32_t state) {
    set_number(info_.alarm_outputs, output, &Alarm::state, state);
}

void AppCtx::SetArmOutSts(const PKB_ARMOUT_STS_RSP& all) {
    set_states(info_.alarm_outputs, all.states);
}

// ---- The media processes

MediaLine* AppCtx::line(uint32_t kind) const {
    return kind >= kProcWatch && kind <= kProcBackup ? lines_[kind - kProcWatch].get() : nullptr;
}

MdProc* AppCtx::GetMdProc(uint32_t kind) const {
    return line(kind) ? line(kind)->process() : nullptr;
}
MdProcWch* AppCtx::GetWchMdProc() const { return static_cast<MdProcWch*>(GetMdProc(kProcWatch)); }
MdProcPlb* AppCtx::GetPlbMdProc() const {
    return static_cast<MdProcPlb*>(GetMdProc(kProcPlayback));
}
MdProcQry* AppCtx::GetQryMdProc() const { return static_cast<MdProcQry*>(GetMdProc(kProcQuery)); }

uint32_t AppCtx::GetProcId(uint32_t kind) const {
    const MdProc* const process = GetMdProc(kind);
    return process ? process->GetProcId() : 0;
}

uint32_t AppCtx::GetProcType(uint32_t process_id) const {
    for (uint32_t kind = kProcWatch; kind <= kProcBackup; ++kind) {
        if (process_id && GetProcId(kind) == process_id) return kind;
    }
    return 0;
}

}  // namespace zn
