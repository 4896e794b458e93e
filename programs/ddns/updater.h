// Tells the dynamic-DNS service that is named in the settings (cfgSET_DDNS) where this PC is: at
// the start, at intervals, after a change of the settings, and when the PC gets another address.
#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <thread>

#include "common/log/event_log.h"
#include "config/records/network.h"

namespace zn {

class Updater {
 public:
    // `settings` is called on the updater's thread before each update. What services answer is
    // printed and logged when it changes; names and passwords never are.
    explicit Updater(std::function<cfgSET_DDNS()> settings);
    ~Updater();

    void Refresh();  // updates at once, after a change of the settings

 private:
    void Run();
    // These three return false when another try may soon succeed: nobody was reached, or a web
    // service has failed by its own fault.
    bool Update(const cfgSET_DDNS& settings);
    bool AskWebService(const cfgSET_DDNS& settings, const std::string& address);
    bool AskServer(const cfgSET_DDNS& settings, const std::string& host);
    void Tell(LogLevel level, const std::string& news);

    const std::function<cfgSET_DDNS()> settings_;
    // asked_ is an eventfd, which Refresh() sets. addresses_ is a socket on which the system tells
    // when the PC's addresses change.
    const int asked_, addresses_;
    std::atomic<bool> ending_ = false;
    const std::function<bool()> is_ending_ = [this] { return ending_.load(); };
    std::string told_;
    ZnLog log_;
    std::thread thread_;
};

}  // namespace zn
