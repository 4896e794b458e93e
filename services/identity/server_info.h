// What the recorder and the consoles on its PC know of each other, in shared memory: how to reach
// the recorder and as whom, and what board it has. A block lives until the program that made it and
// the recorder have both ended. Functions return 1 or 0.
#pragma once

#include <cstdint>

#include "common/ids/version.h"

namespace zn {

constexpr char16_t kLoginBlockName[] = u"__zn_shm_login_info__";
constexpr char16_t kServerBlockName[] = u"__zn_shm_server_info__";

constexpr uint16_t kDefaultServerPort = 12000;
constexpr int kLoginTextSize = 256;  // units of a user or password, with the terminator

struct tagServerInfo {
    uint8_t reserved[256];
    uint16_t model;
    uint16_t zero;
    ZNVER version;
    uint16_t cameras, alarm_inputs, alarm_outputs, audio_channels;
};
static_assert(sizeof(tagServerInfo) == 288);

// A null text and the port 0 leave the old values. Texts that don't fit into kLoginTextSize are
// cut.
int SetServerLoginInfo(const char16_t* user, const char16_t* password, uint16_t port);
// Fills buffers of kLoginTextSize, either of which may be null. Gives empty texts and the port 0 as
// long as no program has set any.
int GetServerLoginInfo(char16_t* user, char16_t* password, uint16_t& port);

// The recorder calls the first function when it listens at its port, and the second when it no
// longer does.
int SetServerListenPort(uint16_t port);
void EndServerListenPort();
int GetServerListenPort(uint16_t& port);
// The port of this PC's recorder, or 0 while none listens. Doesn't rely on the block alone, because
// that may still name the port of a recorder that was killed: another program may have that port
// now.
uint16_t FindLocalServer();
int SetServerLoginUser(const char16_t* user, const char16_t* password);
int GetServerLoginUser(char16_t* user, char16_t* password);

int SetServerInfo(const tagServerInfo* info);
int GetServerInfo(tagServerInfo* info);  // 0 while no recorder has set it

}  // namespace zn
