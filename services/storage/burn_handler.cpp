#include "services/storage/burn_handler.h"

#include <algorithm>

#include "common/files/fs.h"
#include "common/sync/threads.h"
#include "platform/files/paths.h"
#include "platform/kernel/make_thread.h"
#include "platform/programs/device_library.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr char kVolumeLabel[] = "Volume N1";

bool is_disc_drive(const platform::Drive& drive) {
    return drive.kind == platform::DriveKind::kDisc;
}

// The library that talks to disc recorders. Never null once a recorder was found.
platform::DiscRecorders* library() {
    static platform::DiscRecorders* const recorders = [] {
        const auto start = reinterpret_cast<decltype(&platform::zn_disc_recorders)>(
            platform::device_function("zndiscs", "zn_disc_recorders"));
        return start ? start() : nullptr;
    }();
    return recorders;
}

// The full path; "" for a drive's root and for a path without a drive. Otherwise an unset path
// could mean the program's folder, or all of a drive.
std::u16string folder_below_root(std::string_view path) {
    constexpr size_t kRootLength = 3;
    if (path.size() < kRootLength || path[1] != ':' || (path[2] != '\\' && path[2] != '/'))
        return u"";
    const std::u16string full = platform::full_path(platform::to_utf16(path));
    return full.size() > kRootLength ? full : u"";
}

}  // namespace

StarBurnHandler::~StarBurnHandler() {
    cancelled_ = true;
    if (thread_.joinable()) thread_.join();
}

// ---- Recorders and discs

void StarBurnHandler::StartStarBurn() {
    if (std::ranges::any_of(*platform::drives(), is_disc_drive)) library();
}

void StarBurnHandler::FindDevices() {
    std::vector<Recorder> found;
    const auto drives = platform::drives();
    for (const platform::Drive& drive : *drives) {
        if (!is_disc_drive(drive) || !library()) continue;
        found.push_back({drive, library()->recorder(drive).value_or(platform::RecorderFacts())});
    }
    std::lock_guard lock(mutex_);
    recorders_ = std::move(found);
}

std::optional<StarBurnHandler::Recorder> StarBurnHandler::find(int recorder) const {
    std::lock_guard lock(mutex_);
    const size_t index = recorder < 0 ? current_.load() : recorder;
    return index < recorders_.size() ? std::optional(recorders_[index]) : std::nullopt;
}

int StarBurnHandler::GetDeviceNum() const {
    std::lock_guard lock(mutex_);
    return recorders_.size();
}

int StarBurnHandler::GetDeviceName(int recorder, char (&name)[kNameSize]) const {
    const std::optional<Recorder> found = find(recorder);
    const std::string text =
        found && found->writes() ? found->facts.product + ' ' + found->facts.vendor : "";
    name[platform::cut_utf8(text, kNameSize - 1).copy(name, kNameSize)] = 0;
    return 0;
}

bool StarBurnHandler::IsCDRWDevice(int recorder) const {
    const std::optional<Recorder> found = find(recorder);
    return found && found->facts.writes_cd && !found->facts.writes_dvd;
}

bool StarBurnHandler::IsDVDRWDevice(int recorder) const {
    const std::optional<Recorder> found = find(recorder);
    return found && found->facts.writes_dvd;
}

std::optional<platform::DiscFacts> StarBurnHandler::disc_in(int recorder) const {
    const std::optional<Recorder> found = find(recorder);
    return found ? library()->disc(found->drive) : std::nullopt;
}

bool StarBurnHandler::GetTrackInformation(int recorder, MediaTrackInfo* info) const {
    const auto disc = info ? disc_in(recorder) : std::nullopt;
    if (disc) *info = {disc->present, disc->present && !disc->writable, disc->free_bytes};
    return disc.has_value();
}

bool StarBurnHandler::GetDiscInformation(int recorder, MediaDiscInfo* info) const {
    const auto disc = info ? disc_in(recorder) : std::nullopt;
    if (disc) *info = {disc->present, disc->blank, disc->erasable};
    return disc.has_value();
}

bool StarBurnHandler::GetDeviceInformation(int recorder, MediaDeviceInfo* info) const {
    const auto found = info ? find(recorder) : std::nullopt;
    if (found)
        *info = {found->writes(), found->facts.product, found->facts.vendor, found->drive.letter};
    return found.has_value();
}

bool StarBurnHandler::IsErasableMedia(int recorder) const {
    return disc_in(recorder).value_or(platform::DiscFacts()).erasable;
}

bool StarBurnHandler::IsInsertedWritableMedia(int recorder) const {
    return disc_in(recorder).value_or(platform::DiscFacts()).writable;
}

int64_t StarBurnHandler::GetFreeLBs(int recorder) const {
    return disc_in(recorder).value_or(platform::DiscFacts()).free_bytes;
}

bool StarBurnHandler::OnErase(int recorder, int) {
    const std::optional<Recorder> found = find(recorder);
    if (running_) return false;
    status_ = kBurnErasing;
    const bool done = found && library()->erase(found->drive);
    status_ = kBurnIdle;
    return done;
}

bool StarBurnHandler::OnCDVDBurnEject(int recorder) {
    const std::optional<Recorder> found = find(recorder);
    if (running_) return false;
    status_ = kBurnEjecting;
    const bool done = found && library()->eject(found->drive);
    status_ = kBurnIdle;
    return done;
}

// ---- Burning

void StarBurnHandler::SetRootPath(const char* path) {
    std::lock_guard lock(mutex_);
    root_path_ = path ? path : "";
}

void StarBurnHandler::SetBurningDirectory(const char* path) {
    std::lock_guard lock(mutex_);
    burning_folder_ = path ? path : "";
}

int StarBurnHandler::OnStart(Over over) {
    const std::optional<Recorder> found = find(-1);
    std::lock_guard lock(mutex_);
    if (!found || !found->writes() || running_) return -1;
    if (thread_.joinable()) thread_.join();  // the last burn is over, and its thread about to end
    running_ = true;
    cancelled_ = false;
    percent_ = 0;
    status_ = kBurnStarted;
    if (platform::make_thread(
            thread_, [this, drive = found->drive, root = root_path_, staging = burning_folder_,
                      over = std::move(over)] { Burn(drive, root, staging, over); })) {
        return 0;
    }
    running_ = false;
    status_ = kBurnIdle;
    return -1;
}

void StarBurnHandler::OnCancelBurn() {
    std::lock_guard lock(mutex_);
    cancelled_ = true;
    status_ = kBurnIdle;
}

void StarBurnHandler::report(BurnStatus status) {
    std::lock_guard lock(mutex_);
    if (!cancelled_) status_ = status;
}

void StarBurnHandler::Burn(const platform::Drive& drive, const std::string& root,
                           const std::string& staging, const Over& over) {
    using platform::BurnJob;
    report(kBurnPreparing);
    const auto progress = [this](BurnJob::Stage stage, int percent) {
        percent_ = percent;
        report(stage == BurnJob::kWriting ? kBurnWriting : kBurnClosing);
    };
    const std::u16string folder = folder_below_root(root);
    const bool burnt =
        !folder.empty() &&
        library()->burn(drive, {platform::find_path(folder), kVolumeLabel, progress, &cancelled_});
    if (burnt) {
        report(kBurnEjecting);
        library()->eject(drive);  // a tray that sticks does not spoil the disc
    }
    RemoveDir(staging.c_str());
    if (over) over(burnt);
    std::lock_guard lock(mutex_);
    running_ = false;
    status_ = burnt ? kBurnFinished : kBurnFailed;
}

void StarBurnHandler::RemoveDir(const char* path) {
    constexpr int kTries = 5, kPauseMs = 200;  // for a program that still has a file open
    const std::u16string folder = folder_below_root(path ? path : "");
    if (folder.empty()) return;
    for (int i = 0; i < kTries && fs_is_dir(folder.c_str()) && !fs_del_dir(folder.c_str()); ++i) {
        thr_sleep_ms(kPauseMs);
    }
}

}  // namespace zn
