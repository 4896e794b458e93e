#include "services/storage/backup_outcomes.h"

#include "common/files/fs.h"
#include "platform/files/root.h"
#include "platform/text/format.h"
#include "services/storage/backup_list_lock.h"
#include "services/storage/xml_values.h"

namespace zn {
namespace {

constexpr char16_t kOutcomes[] = u"proj\\znbak\\outcomes", kOutcome[] = u"outcome";
// The file keeps failures until they are logged. On a PC without a recorder nobody logs them, so
// kMost limits the file.
constexpr size_t kMost = 250, kMostOfEntry = 10;

std::u16string path() { return platform::kProgramFolder + std::u16string(u"\\bakdone.xml"); }

template <class Outcome, class Visit>
void visit_values(Outcome& outcome, const Visit& visit) {
    visit(u"entry", outcome.entry);
    visit(u"orderer", outcome.orderer);
    visit(u"due", outcome.due);
    visit(u"time", outcome.time);
    visit(u"noted", outcome.noted);
    visit(u"copied", outcome.copied);
    visit(u"folder", outcome.folder);
    visit(u"size", outcome.size);
    visit(u"failure", outcome.failure);
    visit(u"remark", outcome.remark);
    visit(u"is_logged", outcome.is_logged);
}

std::u16string path_of(size_t index) {
    return platform::format(u"%s\\%s#%d", kOutcomes, kOutcome, static_cast<int>(index));
}

bool write(const std::vector<BackupOutcome>& outcomes) {
    const XmlHandle file = xml_open(path().c_str(), 1);
    if (!file) return false;
    xml_remove_child(file, kOutcomes, -1);
    for (size_t i = 0; i < outcomes.size(); ++i) {
        visit_values(outcomes[i],
                     [&, outcome = path_of(i)](const char16_t* name, const auto& value) {
                         set_value(file, outcome.c_str(), name, value);
                     });
    }
    const bool saved = xml_save(file) == kXmlDone;
    xml_close(file);
    return saved;
}

bool awaits_log(const BackupOutcome& outcome) {
    return !outcome.is_logged && (outcome.has_failed() || !outcome.remark.empty());
}

// Whether the console's list still shows this failure. A backup of the same entry that ends later
// hides it, unless that is the success of an earlier night. For example, the missed backups of
// Monday and Tuesday are made up for, the latest first. Tuesday's fails, then Monday's succeeds:
// the list still shows Tuesday's failure.
bool is_shown_failure(const BackupOutcome& outcome, const std::vector<BackupOutcome>& outcomes) {
    const auto hides_it = [&](const BackupOutcome& other) {
        return other.entry == outcome.entry && other.time > outcome.time &&
               (other.has_failed() || other.due >= outcome.due);
    };
    return outcome.has_failed() && std::ranges::none_of(outcomes, hides_it);
}

// Keeps the last kMostOfEntry outcomes of each entry and that of the last export. Drops older ones
// unless the log or the list still needs them. Of more than kMost outcomes, the first are dropped
// in any case.
void drop_old(std::vector<BackupOutcome>& outcomes) {
    for (size_t i = outcomes.size(); i-- > 0;) {
        const std::u16string& entry = outcomes[i].entry;
        const size_t later = std::ranges::count(outcomes.begin() + i + 1, outcomes.end(), entry,
                                                &BackupOutcome::entry);
        const bool is_replaced = later >= (entry.empty() ? 1 : kMostOfEntry);
        const bool is_needed = awaits_log(outcomes[i]) || is_shown_failure(outcomes[i], outcomes);
        if ((is_replaced && !is_needed) || outcomes.size() - i > kMost)
            outcomes.erase(outcomes.begin() + i);
    }
}

}  // namespace

std::vector<BackupOutcome> read_backup_outcomes() {
    std::vector<BackupOutcome> outcomes;
    if (!fs_is_exist(path().c_str())) return outcomes;
    const XmlHandle file = xml_open(path().c_str(), 0);
    if (!file) return outcomes;
    outcomes.resize(std::max(xml_get_child_cnt(file, kOutcomes, kOutcome), 0));
    for (size_t i = 0; i < outcomes.size(); ++i) {
        visit_values(outcomes[i], [&, outcome = path_of(i)](const char16_t* name, auto& value) {
            get_value(file, outcome.c_str(), name, value);
        });
    }
    xml_close(file);
    return outcomes;
}

bool add_backup_outcomes(const std::vector<BackupOutcome>& added) {
    const BackupListLock lock;
    if (!lock) return false;
    std::vector<BackupOutcome> outcomes = read_backup_outcomes();
    const utime now = getcurutime();
    for (const BackupOutcome& outcome : added) {
        const auto is_later = [&](const BackupOutcome& other) {
            return other.is_of_later_run(outcome, now);
        };
        outcomes.insert(std::ranges::find_if(outcomes, is_later), outcome);
    }
    drop_old(outcomes);
    return write(outcomes);
}

bool keep_backup_outcomes_of(const std::vector<std::u16string>& entries) {
    const BackupListLock lock;
    if (!lock) return false;
    std::vector<BackupOutcome> outcomes = read_backup_outcomes();
    bool changed = false;
    for (BackupOutcome& outcome : outcomes) {
        const std::u16string& entry = outcome.entry;
        if (entry.empty() || entry == kNoEntry || std::ranges::count(entries, entry)) continue;
        outcome.entry = kNoEntry;
        changed = true;
    }
    const auto erased = std::erase_if(outcomes, [](const BackupOutcome& outcome) {
        return outcome.entry == kNoEntry && !awaits_log(outcome);
    });
    return (!changed && !erased) || write(outcomes);
}

bool log_backup_outcomes(const std::function<void(const BackupOutcome& outcome)>& log) {
    // Looks without the lock first: mostly there is nothing to log, and a console may want the
    // list.
    if (std::ranges::none_of(read_backup_outcomes(), awaits_log)) return true;
    const BackupListLock lock;
    if (!lock) return false;
    std::vector<BackupOutcome> outcomes = read_backup_outcomes();
    std::vector<BackupOutcome> unlogged;
    for (BackupOutcome& outcome : outcomes) {
        if (!awaits_log(outcome)) continue;
        unlogged.push_back(outcome);
        outcome.is_logged = 1;
    }
    // Saves first that these outcomes are logged. On a full drive saving fails: if it came last,
    // each call would log them again.
    if (!write(outcomes)) return false;
    std::ranges::for_each(unlogged, log);
    return true;
}

}  // namespace zn
