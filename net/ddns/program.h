// The DDNS program "znddns" (programs/ddns/): starting it, steering its window, and the settings
// that it keeps in the registry. Results are 1 and 0.
#pragma once

#include "common/types.h"

namespace zn {

// How its hidden window is found, and what that understands.
constexpr char16_t kDdnsWindowTitle[] = u"DDNS Client";
constexpr uint32_t kDdnsWindowMessage = 2077;     // with a DdnsCommand
constexpr uint32_t kDdnsReconnectMessage = 2524;  // the settings have changed
enum DdnsCommand { kDdnsRaise = 1, kDdnsShow = 2, kDdnsClose = 3 };

// It runs beside the program that has started it, and ends with that, also after a `kill -9`. Where
// another program's runs already, it waits for its turn.
int ddns_start_window();
int ddns_show_window();
int ddns_close_window();
int ddns_re_connect();  // with its current settings
int ddns_run_window();
// Ends the one that this program has started, and no other's.
void ddns_end_started();

int ddns_set_auto_service(int on);
int ddns_get_auto_service();
// Whether it starts with the recorder; 1 also stores the program's path.
int ddns_set_sync_run(const char16_t* path, int on);
int ddns_get_sync_run(char16_t (&path)[128]);
// Whether it starts with the PC.
int ddns_set_start_run(const char16_t* command, int on);
int ddns_get_start_run();

void ddns_set_application(const char16_t* name);

}  // namespace zn
