#include "platform/discs/disc_recorders.h"

#include <fcntl.h>
#include <linux/cdrom.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>

#include "platform/discs/disc_image.h"
#include "platform/discs/held_recorder.h"

namespace platform {
namespace {

template <class T>
std::unique_ptr<T, void (*)(T*)> owned(T* object, void (*free)(T*)) {
    return {object, free};
}

void set_speed(const HeldRecorder& recorder) {
    constexpr int kFastest = 0, kEightTimesCd = 1400;  // kB/s: CDs burnt faster do not last
    burn_drive_set_speed(recorder.drive(), kFastest, recorder.is_cd() ? kEightTimesCd : kFastest);
}

void follow_writing(burn_drive* drive, int64_t blocks, const BurnJob& job) {
    constexpr int kLookEveryUs = 20'000;  // we must ask: the library doesn't report progress
    int percent = 0;
    burn_progress progress;
    for (burn_drive_status status;
         (status = burn_drive_get_status(drive, &progress)) != BURN_DRIVE_IDLE;) {
        if (*job.cancelled) burn_drive_cancel(drive);
        if (status == BURN_DRIVE_WRITING) {
            percent = std::clamp<int64_t>(progress.sector * int64_t{100} / blocks, percent, 100);
        }
        const bool closing =
            status == BURN_DRIVE_CLOSING_SESSION || status == BURN_DRIVE_WRITING_LEADOUT;
        job.progress(closing ? BurnJob::kClosing : BurnJob::kWriting, percent);
        usleep(kLookEveryUs);
    }
}

bool write_session(const HeldRecorder& recorder, burn_source* source, const BurnJob& job) {
    const int64_t size = source->get_size(source);
    if (size <= 0 || size > recorder.disc().free_bytes || *job.cancelled) return false;
    const auto track = owned(burn_track_create(), burn_track_free);
    const auto session = owned(burn_session_create(), burn_session_free);
    const auto disc = owned(burn_disc_create(), burn_disc_free);
    const auto how = owned(burn_write_opts_new(recorder.drive()), burn_write_opts_free);
    if (!track || !session || !disc || !how) return false;
    burn_track_define_data(track.get(), 0, 0, 1, BURN_MODE1);
    burn_track_set_source(track.get(), source);
    burn_session_add_track(session.get(), track.get(), BURN_POS_END);
    burn_disc_add_session(disc.get(), session.get(), BURN_POS_END);

    burn_write_opts_set_underrun_proof(how.get(), 1);
    burn_write_opts_set_multi(how.get(), !recorder.is_overwritable());
    if (recorder.is_overwritable()) {
        burn_write_opts_set_start_byte(how.get(), recorder.next_session() * kDiscBlock);
    }
    char reasons[BURN_REASONS_LEN];
    if (burn_write_opts_auto_write_type(how.get(), disc.get(), reasons, 0) == BURN_WRITE_NONE) {
        burn_write_opts_set_multi(how.get(), 0);  // some discs take one session only
        if (burn_write_opts_auto_write_type(how.get(), disc.get(), reasons, 0) == BURN_WRITE_NONE) {
            return false;
        }
    }
    set_speed(recorder);
    burn_disc_write(how.get(), disc.get());
    follow_writing(recorder.drive(), size / kDiscBlock, job);

    // When a file cannot be read to its end, the source stops and the recorder pads with zeros,
    // which the library takes for success.
    off_t read = 0, written = 0;
    burn_track_get_counters(track.get(), &read, &written);
    return burn_drive_wrote_well(recorder.drive()) && read >= size;
}

// Asks the system, which also answers for a recorder that is busy, or whose disc is mounted.
std::optional<RecorderFacts> facts_of(const std::string& device) {
    const int recorder = open(device.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    const int abilities = ioctl(recorder, CDROM_GET_CAPABILITY, 0);
    close(recorder);
    if (abilities < 0) return {};
    std::error_code error;
    const std::string name = std::filesystem::canonical(device, error).filename();
    const auto text = [&](const char* what) {
        std::string line;
        std::ifstream file("/sys/class/block/" + name + "/device/" + what);
        std::getline(file, line);
        return line.substr(0, line.find_last_not_of(' ') + 1);
    };
    return RecorderFacts{text("vendor"), text("model"), (abilities & (CDC_CD_R | CDC_CD_RW)) != 0,
                         (abilities & (CDC_DVD_R | CDC_DVD_RAM)) != 0};
}

class Recorders final : public DiscRecorders {
 public:
    std::optional<RecorderFacts> recorder(const Drive& drive) override {
        constexpr int64_t kLargestCd = 900 << 20;
        if (is_image_recorder(drive)) {
            return RecorderFacts{"file", "Disc image", true, image_capacity(drive) > kLargestCd};
        }
        return facts_of(drive.folder);
    }

    std::optional<DiscFacts> disc(const Drive& drive) override {
        const HeldRecorder held(drive);
        return held ? std::optional(held.disc()) : std::nullopt;
    }

    bool erase(const Drive& drive) override {
        HeldRecorder held(drive);
        return held && held.erase();
    }

    bool eject(const Drive& drive) override {
        HeldRecorder held(drive);
        held.eject_at_the_end();
        return static_cast<bool>(held);
    }

    bool burn(const Drive& drive, const BurnJob& job) override {
        HeldRecorder held(drive);
        if (!held || !held.disc().writable) return false;
        DiscImage image(held, job.label);
        if (!image.add(job.folder)) return false;
        job.progress(BurnJob::kWriting, 0);
        DiscHead head = {};
        const auto source = owned(image.open_source(head), burn_source_free);
        if (!source || !write_session(held, source.get(), job)) return false;
        job.progress(BurnJob::kClosing, 100);
        return !held.is_overwritable() || (!*job.cancelled && held.write_head(head));
    }
};

bool start_libraries() {
    constexpr int kKeepLocale = 1;
    if (!burn_initialize() || iso_init_with_flag(kKeepLocale) < 0) return false;
    char never[] = "NEVER", sorry[] = "SORRY", mishap[] = "MISHAP", utf8[] = "UTF-8";
    char prefix[] = "disc: ";
    burn_msgs_set_severities(never, sorry, prefix);
    iso_set_msgs_severities(never, sorry, prefix);
    iso_set_abort_severity(mishap);  // otherwise a file that cannot be read would be burnt as zeros
    iso_set_local_charset(utf8, 0);
    return true;
}

}  // namespace

DiscRecorders* zn_disc_recorders() {
    static const bool started = start_libraries();
    static Recorders recorders;
    return started ? &recorders : nullptr;
}

}  // namespace platform
