#include "app/crash/crash.h"

#include <sys/socket.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <thread>
#include <vector>

#include "app/crash/handler.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/kernel/make_thread.h"
#include "platform/machine/folders.h"
#include "platform/machine/host_lookup.h"
#include "platform/machine/options.h"

namespace zn::crash {
namespace {

using Path = std::filesystem::path;

constexpr char kPort[] = "10666";
constexpr size_t kKeptReports = 20;
// How long a connect or a send may take. It is short, because a program that ends waits for the
// thread that sends.
constexpr timeval kPatience{3, 0};

bool show_dialog = true;
std::jthread sender;

std::string program_folder() { return platform::native_path(platform::kProgramFolder); }

// A list in a file: the names of the reports that were sent, or of those that were shown.
class Ledger {
 public:
    explicit Ledger(const char* name)
        : path_(Path(platform::native_path(platform::app_data_folder())) / name) {}

    bool has(const Path& report) const {
        std::ifstream lines(path_);
        for (std::string line; std::getline(lines, line);) {
            if (line == report.filename()) return true;
        }
        return false;
    }
    void add(const Path& report) const {
        std::ofstream(path_, std::ios::app) << report.filename().string() + '\n';
    }

 private:
    const Path path_;
};

// The oldest first.
std::vector<Path> own_reports() {
    std::multimap<std::filesystem::file_time_type, Path> by_age;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(program_folder(), error), end; entry != end;
         entry.increment(error)) {
        const std::string name = entry->path().filename();
        if (!name.starts_with(kNameStart) || !name.ends_with(kNameEnd)) continue;
        std::string line;
        std::getline(std::ifstream(entry->path()), line);
        if (line == program_line()) by_age.emplace(entry->last_write_time(error), entry->path());
    }
    std::vector<Path> reports;
    for (const auto& [time, report] : by_age) reports.push_back(report);
    return reports;
}

// Keeps only the newest reports, because a program that crashes at its start may be started again
// every few seconds, for days.
void delete_old_reports() {
    const std::vector<Path> reports = own_reports();
    std::error_code error;
    for (size_t i = 0; i + kKeptReports < reports.size(); ++i) remove(reports[i], error);
}

bool send_text(const addrinfo& host, std::string_view text) {
    const int line = socket(host.ai_family, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (line < 0) return false;
    setsockopt(line, SOL_SOCKET, SO_SNDTIMEO, &kPatience, sizeof kPatience);
    const bool sent = connect(line, host.ai_addr, host.ai_addrlen) == 0 &&
                      send(line, text.data(), text.size(), MSG_NOSIGNAL) == std::ssize(text);
    close(line);
    return sent;
}

// A report that does not get through is sent at the next start.
void send_reports(std::stop_token stop, std::string host, std::vector<Path> reports) {
    const Ledger sent("crashes-sent.txt");
    std::erase_if(reports, [&](const Path& report) { return sent.has(report); });
    if (reports.empty()) return;
    const auto is_left = [&] { return stop.stop_requested(); };
    const auto found = platform::look_up_host(host, is_left, AF_UNSPEC, kPort).addresses;
    if (!found) return;
    for (const Path& report : reports) {
        std::ifstream file(report);
        const std::string text(std::istreambuf_iterator<char>(file), {});
        if (stop.stop_requested() || !send_text(*found, text)) break;
        sent.add(report);
    }
}

}  // namespace
}  // namespace zn::crash

using namespace zn::crash;

void StartCrashReports() {
    install_handler(program_folder());
    delete_old_reports();
}

void StopCrashReports() {
    sender = {};
    remove_handler();
}

void SetShowDlg(int show) { show_dialog = show; }

void TellOfCrashReports(void (*show)(const char* name)) {
    const std::vector<Path> reports = own_reports();
    if (reports.empty()) return;
    const std::string host = platform::options().crash_report_host;
    // If there is no thread for it now, the reports are sent at the next start.
    if (!host.empty())
        static_cast<void>(platform::make_thread(
            sender, [=](const std::stop_token& stop) { send_reports(stop, host, reports); }));

    const Ledger told("crashes-told.txt");
    if (!show_dialog || told.has(reports.back())) return;
    told.add(reports.back());
    show(reports.back().filename().c_str());
}
