#include "gui/engine/helpers/utilities.h"

#include <tuple>
#include <utility>

namespace zn {
namespace {

int sign_of(std::strong_ordering order) { return (order > 0) - (order < 0); }

}  // namespace

int SysTime::CompareDate(const SYSTEMTIME& other) const {
    return sign_of(std::tie(wYear, wMonth, wDay) <=>
                   std::tie(other.wYear, other.wMonth, other.wDay));
}

int SysTime::CompareTime(const SYSTEMTIME& other) const {
    return sign_of(std::tie(wHour, wMinute, wSecond, wMilliseconds) <=>
                   std::tie(other.wHour, other.wMinute, other.wSecond, other.wMilliseconds));
}

int SysTime::Compare(const SYSTEMTIME& other) const {
    const int by_date = CompareDate(other);
    return by_date ? by_date : CompareTime(other);
}

WaitCursor::WaitCursor(int start) {
    if (start) Start();
}

WaitCursor::~WaitCursor() {
    if (started_) CCmdTarget::EndWaitCursor();
}

void WaitCursor::Start() {
    if (!std::exchange(started_, true)) CCmdTarget::BeginWaitCursor();
}

LockWnd::LockWnd(const CWnd* window, int lock) : window_(CWnd::handle_of(window)) {
    if (lock) Lock();
}

void LockWnd::Lock() {
    locked_ = is_window(window_);
    if (locked_) send_message(window_, WM_SETREDRAW, false, 0);
}

void LockWnd::Unlock() {
    if (std::exchange(locked_, false)) send_message(window_, WM_SETREDRAW, true, 0);
}

}  // namespace zn
