// After ddns_req_online(), tells a dynamic-DNS server where this PC is: at once, at intervals, and
// when its address changes. ddns_setup() ends this until the next ddns_req_online().
#pragma once

#include "common/types.h"
#include "media/records/ddns_defaults.h"

namespace zn {

struct DDnsSetting_tag {
    char16_t id[16];
    char16_t password[10];
    char16_t server[128];  // dotted IPv4
    uint32_t server_port;
    uint32_t client_port;
    uint32_t refresh_seconds;
};
static_assert(sizeof(DDnsSetting_tag) == 320);

// Forgets the settings and the address that was last sent, but not the status. Stores the name
// `application` in the registry, where a DDNS program that runs in place of znddns can read it.
int ddns_init(const char16_t* application);
// Takes over what is given: texts that are not empty and numbers that are not 0. Missing numbers
// get the defaults of ddns_defaults.h. Then (re)starts the client, which sends nothing until
// ddns_req_online(). Returns 0 when the id, password or server is still missing.
int ddns_setup(const DDnsSetting_tag* setting);
int ddns_disconnect();  // first tells the server that the PC goes offline
int ddns_req_online();
int ddns_get_current_status();  // 0 nothing sent yet, 200 online, 201 offline

int ddns_get_setup(DDnsSetting_tag* setting);  // returns the size, 320, or -1

// ---- Only for programs outside the suite
int ddns_setup(const char16_t* id, const char16_t* password, const char16_t* server,
               uint32_t server_port, uint32_t client_port, uint32_t refresh_seconds);
int ddns_connect();
int ddns_req_offline();
int ddns_get_id(char16_t* text);  // these three return the length
int ddns_get_pass(char16_t* text);
int ddns_get_srv_ip(char16_t* text);
uint32_t ddns_get_srv_port();
uint32_t ddns_get_clt_port();
uint32_t ddns_get_refresh_time();

}  // namespace zn
