// Asks the user about discs. If nobody can see the question, or nobody answers it while other jobs
// wait, the job fails, and the question is given as the reason.
#include <utility>

#include "gui/engine/dialogs/files/file_entries.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/desktop/host/host.h"
#include "programs/backup/running/runner.h"

namespace zn {

std::u16string BakRunner::room_text(const Preparation& outcome, const std::u16string& question) {
    const bool is_staging = outcome.result == Preparation::kNoStaging;
    std::u16string text =
        platform::format(u"%s\n%s[Backup:%s / Free:%s]",
                         LoadStringW(is_staging ? u"IDS_BAK_NO_STAGING" : u"IDS_BAK_LESS_CAPACITY"),
                         question, size_text(outcome.needed, 1), size_text(outcome.room, 1));
    if (outcome.kept) {
        text += u'\n';
        text += platform::format(LoadStringW(u"IDS_BAK_KEPT_FREE"), size_text(outcome.kept, 1));
    }
    return text;
}

// Also false when the job has ended meanwhile.
bool BakRunner::agrees(const std::u16string& question) {
    if (!platform::desktop::is_watched()) return fail(question), false;
    enter(kAsking, INT64_MAX);
    const auto alive = life();
    const uint32_t step = step_;
    Wndless owner;
    owner.Create();
    question_ = &owner;
    asked_ = question;
    const bool agreed = zn::MsgBox(owner.m_hWnd, question.c_str(), LoadStringW(u"IDS_WARNING"),
                                   MB_OKCANCEL | MB_ICONWARNING) == IDOK;
    if (!*alive || step != step_) return false;
    question_ = nullptr;
    if (!agreed) finish();
    return agreed;
}

void BakRunner::close_question() {
    if (Wndless* const owner = std::exchange(question_, nullptr)) owner->DestroyWindow();
}

void BakRunner::ask_for_disc() {
    if (agrees(LoadStringW(u"IDS_BAK_INSERT_MEDIA_MSG"))) prepare();
}

void BakRunner::ask_to_erase(const Preparation& outcome) {
    if (!agrees(room_text(outcome, LoadStringW(u"IDS_BAK_ERASE_DISC") + std::u16string(u"\n"))))
        return;
    aside([manager = outcome.manager] { return erase_disc(*manager); },
          [this](bool erased) {
              if (!erased) return fail(LoadStringW(u"IDS_BAK_ERASE_MEDIA_FAIL_MSG"));
              notices_.Tell(LoadStringW(u"IDS_BAK_ERASE_END"));
              prepare();
          });
}

}  // namespace zn
