// The DDNS program "znddns" (programs/ddns/): starting it, and steering it through its window.
// When znddns is missing, another program can take its place: the one that the registry names.
// Results are 1 and 0.
#pragma once

#include "common/types.h"

namespace zn {

// The title by which the program's hidden window is found, and the messages that it gets.
constexpr char16_t kDdnsWindowTitle[] = u"DDNS Client";
constexpr uint32_t kDdnsWindowMessage = 2077;  // with a DdnsCommand; znddns heeds only kDdnsClose
constexpr uint32_t kDdnsReconnectMessage = 2524;  // the settings have changed
enum DdnsCommand { kDdnsRaise = 1, kDdnsShow = 2, kDdnsClose = 3 };

// Starts the DDNS program. It ends with the program that calls this, also after a `kill -9`. When
// another program has started one already, the new one waits until that one ends.
int ddns_start_window();
int ddns_close_window();
int ddns_re_connect();  // the DDNS program loads its settings anew
// Ends the DDNS program that the caller has started, and no other's.
void ddns_end_started();

// With `on` = 1, ddns_start_window starts the program at `path` when znddns is missing. With 0 it
// doesn't, but the path stays stored.
int ddns_set_sync_run(const char16_t* path, int on);
int ddns_get_sync_run(char16_t (&path)[128]);

void ddns_set_application(const char16_t* name);

// ---- Only for programs outside the suite
int ddns_show_window();
int ddns_run_window();
int ddns_set_auto_service(int on);
int ddns_get_auto_service();

// Whether the registry holds a command that starts the DDNS program with the PC. Nothing in this
// suite runs that command.
int ddns_set_start_run(const char16_t* command, int on);
int ddns_get_start_run();

}  // namespace zn
