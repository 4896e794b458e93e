#include "server/engine/devices/tills/pos_front.h"

#include <algorithm>
#include <map>
#include <utility>

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "config/records/system.h"
#include "platform/disks/drives.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/devices/lines/line_reader.h"
#include "server/engine/devices/tills/printer_commands.h"
#include "server/engine/devices/tills/till.h"
#include "server/engine/devices/tills/transaction_store.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/recording/upkeep.h"
#include "server/engine/scheduling/scheduler.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

struct TillSetup {
    cfgSET_POS_SETTING till;
    cfgSET_POS_FORMAT_ITEM format;
    bool operator==(const TillSetup&) const = default;
};

// The tills by their ids. Of two with the same id, the later counts.
std::map<int, TillSetup> tills_of(const cfgSET_POS_SETTING_LIST& tills,
                                  const cfgSET_POS_FORMAT_LIST& formats) {
    std::map<int, TillSetup> found;
    for (const cfgSET_POS_SETTING& till : tills.items) {
        if (till.uPosId >= kScheduledCameras) continue;
        const auto* const format = std::ranges::find_if(formats.items, [&](const auto& each) {
            return ZnStringW(each.szPosFormatModel.c_str())
                       .compare_nocase(till.szPosFormat.c_str()) == 0;
        });
        found[till.uPosId] = {till,
                              format == formats.items.end() ? cfgSET_POS_FORMAT_ITEM{} : *format};
    }
    return found;
}

std::u16string folder_of(const cfgSET_POS_SETTING_LIST& tills) {
    const bool is_letter = tills.uDBAlloc < 0x80 && std::isalpha(tills.uDBAlloc);
    return platform::format(u"%c:\\POSDB",
                            is_letter ? static_cast<char16_t>(tills.uDBAlloc) : u'C');
}

void SetPosOccurs(DvrSvrCtx& context, int till, const PKB_POS_OCCUR_ASK& line) {
    context.clients().SendPosOccurs(line);
    context.scheduler()->SetPosStatus(till, line.kind);
}

}  // namespace

// A till on its port.
class PosImpl::Terminal {
 public:
    Terminal(DvrSvrCtx& context, const TillSetup& given, std::shared_ptr<TransactionStore> store)
        : setup(given),
          till_(setup.till, setup.format,
                {[&](const auto& line) { SetPosOccurs(context, setup.till.uPosId, line); },
                 [&] { return context.scheduler()->AllowsPosRecording(setup.till.uLinkCam); },
                 [store](const auto& transaction, const auto& line) {
                     store->Add(transaction, line);
                 }}),
          port_(context.log(), u"till",
                serial_line(setup.till.uPort, setup.till.uInterfaceMode, setup.till.uBaudRate,
                            setup.till.uDatabit, setup.till.uParity, setup.till.uStopbit),
                {[this](std::string_view bytes) { return Hear(bytes); },
                 [this](char byte) { return commands_.Take(byte); },
                 [this](bool) { commands_.Forget(); }, [this] { return Pass(); }}) {}

    ~Terminal() {
        port_.Stop();
        till_.End();
    }

    const TillSetup setup;

 private:
    std::string Hear(std::string_view bytes) {
        // The line gets its time from the clock that also dates the pictures.
        if (till_.Hear(bytes, trusted_now())) heard_at_ = hqtime_now_ms();
        return {};
    }

    int Pass() {
        const int64_t left = heard_at_ + till_.patience() - hqtime_now_ms();
        if (left > 0) return left;
        till_.End();
        return platform::SerialPort::kNoLimit;
    }

    PrinterCommands commands_;
    Till till_;
    int64_t heard_at_ = 0;
    LineReader port_;
};

PosImpl::PosImpl(DvrSvrCtx& context) : context_(context) {
    deleter_.Every(kMinute, [this] { DeleteTooOld(); });
}

PosImpl::~PosImpl() = default;

void PosImpl::UpdateSetup() {
    std::lock_guard setting_up(setup_lock_);
    if (deleter_.stopping()) return;
    const auto record = context_.settings().Get<cfgSET_POS_SETTING_LIST>();
    auto wanted = tills_of(*record, *context_.settings().Get<cfgSET_POS_FORMAT_LIST>());
    const std::u16string folder = folder_of(*record);
    if (folder != folder_ || !receipts()) {
        terminals_.clear();
        auto store = std::make_shared<TransactionStore>(context_.log(), folder);
        std::lock_guard guard(lock_);
        store_.swap(store);
        left_behind_.insert(std::exchange(folder_, folder));
        left_behind_.erase(folder);
    }
    has_tills_ = !wanted.empty();
    std::erase_if(terminals_, [&](const auto& terminal) {
        const auto same = wanted.find(terminal->setup.till.uPosId);
        if (same == wanted.end() || same->second != terminal->setup) return true;
        wanted.erase(same);
        return false;
    });
    for (const auto& [id, setup] : wanted) {
        terminals_.push_back(std::make_unique<Terminal>(context_, setup, store()));
    }
    deleter_.Post([this] { DeleteTooOld(); });
}

void PosImpl::Stop() {
    deleter_.Stop();
    std::lock_guard setting_up(setup_lock_);
    terminals_.clear();
}

std::shared_ptr<TransactionStore> PosImpl::store() const {
    return has_tills_ ? receipts() : nullptr;
}

std::shared_ptr<TransactionStore> PosImpl::receipts() const {
    std::lock_guard guard(lock_);
    return store_;
}

// Moves the receipts of earlier folders to the present one. Called again and again until that
// succeeds: the old drive may be away, and the new one full.
void PosImpl::TakeAlong() {
    std::unique_lock guard(lock_);
    const auto store = store_;
    const std::set<std::u16string> folders = left_behind_;
    guard.unlock();
    for (const std::u16string& folder : folders) {
        if (!platform::drive_answers(folder[0], false) || !store->TakeFrom(folder)) continue;
        guard.lock();
        left_behind_.erase(folder);
        guard.unlock();
    }
}

// With a keep period, recordings may be deleted before any is overwritten. So the transactions are
// deleted by their age, too.
void PosImpl::DeleteTooOld() {
    TakeAlong();
    const auto receipts = this->receipts();
    const utime now = trusted_clock().SureTime();
    if (!receipts) return;
    const int64_t period = retention_period(*context_.settings().Get<cfgSET_SYSTEM>(), now);
    for (int camera = 1; period > 0 && camera <= kMostCameras; camera++) {
        receipts->POSTrsTblDelete(camera, 0, now - period);
    }
}

void PosImpl::POSTblDelete() {
    const auto take_overwritten = [this] {
        ZNBEngine* const recordings = context_.store().engine();
        return recordings ? recordings->TakeOverwrittenEvents() : std::vector<OverwrittenRange>();
    };
    deleter_.Post([=, this] {
        const auto receipts = this->receipts();
        for (const auto& [camera, from, to] : take_overwritten()) {
            // A transaction begins before the first picture that is recorded for it.
            if (receipts) receipts->POSTrsTblDelete(camera + 1, from - 2 * kSecond, to);
        }
    });
}

}  // namespace zn
