// What the recorder and the consoles on its PC know of each other, in shared memory: how to reach
// the recorder and as whom, and what board it has. A block lives as long as the program that was
// the first to need it, or the recorder. Results are 1 and 0.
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

// A null text and the port 0 leave what is there. Longer texts are cut.
int SetServerLoginInfo(const char16_t* user, const char16_t* password, uint16_t port);
// Buffers of kLoginTextSize, or null. While nobody has written: empty texts and the port 0.
int GetServerLoginInfo(char16_t* user, char16_t* password, uint16_t& port);

// The recorder tells its port while it listens there, and takes it back afterwards.
int SetServerListenPort(uint16_t port);
void EndServerListenPort();
int GetServerListenPort(uint16_t& port);
// 0 while no recorder of this PC listens. The block may still name the port of one that was killed:
// whoever has that now is a stranger.
uint16_t FindLocalServer();
int SetServerLoginUser(const char16_t* user, const char16_t* password);
int GetServerLoginUser(char16_t* user, char16_t* password);

int SetServerInfo(const tagServerInfo* info);
int GetServerInfo(tagServerInfo* info);  // 0 while no recorder has told it

}  // namespace zn
