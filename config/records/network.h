// How the recorder is reached on the network, and whom it tells when something happens.
//
// These records hold passwords as plain text, because consoles expect that. Never log their
// fields.
#pragma once

#include "config/records/fields.h"

namespace zn {

// Addresses have their first number in the top byte.
struct cfgSET_NETINFO {
    uint64_t uVer = 0;
    SetupText szSysName{};
    uint8_t btConType = 0;
    uint8_t bDHCP = 0;
    uint32_t uIP = 0;
    uint32_t uPort = 0;  // for consoles
    uint32_t uSubnet = 0;
    uint32_t uGateway = 0;
    uint8_t bAutoDNS = 0;
    uint32_t uPDNS = 0;
    uint32_t uSDNS = 0;
    uint32_t uPWINS = 0;
    uint32_t uSWINS = 0;
    uint32_t uBandwidth = 0;      // outgoing, in units of 1024 bits a second; 1000000: no limit
    uint32_t uMaxAcceptable = 0;  // other PCs at a time; administrators always get in
    uint32_t uLiveVideoQuality = 0;
    uint8_t bAllowWebDVR = 0;
    uint8_t bAllowCMS = 0;
    SetupText szConnPwd{};
    uint32_t uUpAgentPort = 0;
    ZN_SETUP_RECORD(cfgSET_NETINFO)
};

struct cfgSET_PORT {
    uint64_t uVer = 0;
    uint32_t uDvrPort = 0;
    uint32_t uBackupPort = 0;
    uint32_t uEmgMonPort = 0;
    uint32_t uWebDvrPort = 0;
    ZN_SETUP_RECORD(cfgSET_PORT)
};

struct cfgSET_DDNS {
    SetupText szAccountId{};
    SetupText szPassword{};
    SetupText szHostAddr{};
    uint32_t uServerPort = 0;
    uint32_t uClientPort = 0;
    uint32_t uRefreshTime = 0;  // seconds
    uint8_t bAutoService = 0;
    // With any bit set, the watch consoles start znddns when they start. The recorder does so only
    // with the bit kDdnsWithRecorder.
    uint8_t bsyncStart = 0;
    ZN_SETUP_RECORD(cfgSET_DDNS)
};
constexpr uint8_t kDdnsWithRecorder = 2;

// The stream that network clients get of one camera.
struct cfgSET_NETSTREAM_ITEM {
    uint8_t bUse = 0;
    uint16_t uFrameRate = 10;
    uint16_t vrfResolution = 0;
    uint16_t vqtQuality = 0;
    ZN_SETUP_RECORD(cfgSET_NETSTREAM_ITEM)
};

struct cfgSET_NETSTREAM {
    uint64_t uVer = 0;
    SetupList<cfgSET_NETSTREAM_ITEM> items{};  // one for each camera
    ZN_SETUP_RECORD(cfgSET_NETSTREAM)
};

// A program on another PC that is alerted.
struct cfgSET_EMG_MONITOR_ITEM {
    SetupText szItemName{};
    SetupText szEmgcAddr{};
    uint32_t uEmgcPort = 0;
    uint32_t uDwellTime = 0;
    uint8_t btNotiItemType = 0;  // 0: for the events of cfgSET_EMGC, otherwise for those below
    uint64_t cbMotion = 0;
    uint64_t cbVloss = 0;
    uint64_t cbAlarmIn = 0;
    uint64_t cbObjWch = 0;
    ZN_SETUP_RECORD(cfgSET_EMG_MONITOR_ITEM)
};

struct cfgSET_EMG_MONITOR {
    uint64_t uVer = 0;
    SetupList<cfgSET_EMG_MONITOR_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_EMG_MONITOR)
};

// A mail that is sent on events. For the lists of receivers see mail_receivers() in
// config/rules.h.
struct cfgSET_EMAIL_ITEM {
    SetupText szListName{};
    SetupText szRecvIds{};
    uint16_t uRecvGroupId = 0;
    SetupText szCCIds{};
    uint16_t uCCGroupId = 0;
    SetupText szSubject{};
    SetupText szSenderName{};
    SetupText szSenderEmail{};
    SetupText szSenderServer{};
    uint8_t bUseAuth = 0;
    SetupText szAuthId{};
    SetupText szAuthPw{};
    uint8_t btNotiItemType = 0;  // 0: for the events of cfgSET_EMGC, otherwise for those below
    uint64_t cbMotion = 0;
    uint64_t cbVloss = 0;
    uint64_t cbAlarmIn = 0;
    uint64_t cbObjWch = 0;
    ZN_SETUP_RECORD(cfgSET_EMAIL_ITEM)
};

struct cfgSET_EMAIL {
    uint64_t uVer = 0;
    SetupList<cfgSET_EMAIL_ITEM> items{};
    ZN_SETUP_RECORD(cfgSET_EMAIL)
};

struct cfgSET_EMAIL_USER {
    SetupText szName{};
    SetupText szAddr{};
    ZN_SETUP_RECORD(cfgSET_EMAIL_USER)
};
using cfgSET_EMAIL_GROUP_USER = cfgSET_EMAIL_USER;

struct cfgSET_EMAIL_GROUP {
    uint16_t uId = 0;
    SetupText szName{};
    SetupList<cfgSET_EMAIL_GROUP_USER> members{};
    ZN_SETUP_RECORD(cfgSET_EMAIL_GROUP)
};

struct cfgSET_EMAIL_GROUPLIST {
    uint64_t uVer = 0;
    SetupList<cfgSET_EMAIL_GROUP> items{};
    ZN_SETUP_RECORD(cfgSET_EMAIL_GROUPLIST)
};

struct cfgSET_EMAIL_USERLIST {
    uint64_t uVer = 0;
    SetupList<cfgSET_EMAIL_USER> items{};
    ZN_SETUP_RECORD(cfgSET_EMAIL_USERLIST)
};

}  // namespace zn
