#include "config/records/network.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_NETINFO, FIELD(uVer, "0"), FIELD(szSysName, ""), FIELD(btConType, "0"),
                FIELD(bDHCP, "0"), FIELD(uIP, "0"), FIELD(uPort, "12000"), FIELD(uSubnet, "0"),
                FIELD(uGateway, "0"), FIELD(bAutoDNS, "0"), FIELD(uPDNS, "0"), FIELD(uSDNS, "0"),
                FIELD(uPWINS, "0"), FIELD(uSWINS, "0"), FIELD(uBandwidth, "0"),
                FIELD(uMaxAcceptable, "0"), FIELD(uLiveVideoQuality, "0"), FIELD(bAllowWebDVR, "0"),
                FIELD(bAllowCMS, "0"), FIELD(szConnPwd, ""), FIELD(uUpAgentPort, "12004"))

ZN_SETUP_FIELDS(cfgSET_PORT, FIELD(uVer, "0"), FIELD(uDvrPort, "0"), FIELD(uBackupPort, "0"),
                FIELD(uEmgMonPort, "0"), FIELD(uWebDvrPort, "0"))

ZN_SETUP_FIELDS(cfgSET_DDNS, FIELD(szAccountId, ""), FIELD(szPassword, ""), FIELD(szHostAddr, ""),
                FIELD(uServerPort, "0"), FIELD(uClientPort, "0"), FIELD(uRefreshTime, "0"),
                FIELD(bAutoService, "0"), FIELD(bsyncStart, "0"))

ZN_SETUP_FIELDS(cfgSET_NETSTREAM_ITEM, FIELD(bUse, "0"), FIELD(uFrameRate, "10"),
                FIELD(vrfResolution, "0"), FIELD(vqtQuality, "0"))

ZN_SETUP_FIELDS(cfgSET_NETSTREAM, FIELD(uVer, "0"), LIST(items, "netstreamsetitem"))

ZN_SETUP_FIELDS(cfgSET_EMG_MONITOR_ITEM, FIELD(szItemName, ""), FIELD(szEmgcAddr, ""),
                FIELD(uEmgcPort, "0"), FIELD(uDwellTime, "0"), FIELD(btNotiItemType, "0"),
                FIELD(cbMotion, "0"), FIELD(cbVloss, "0"), FIELD(cbAlarmIn, "0"),
                FIELD(cbObjWch, "0"))

ZN_SETUP_FIELDS(cfgSET_EMG_MONITOR, FIELD(uVer, "0"), OWNERS_LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_EMAIL_ITEM, FIELD(szListName, ""), FIELD(szRecvIds, ""),
                FIELD(uRecvGroupId, "0"), FIELD(szCCIds, ""), FIELD(uCCGroupId, "0"),
                FIELD(szSubject, ""), FIELD(szSenderName, ""), FIELD(szSenderEmail, ""),
                FIELD(szSenderServer, ""), FIELD(bUseAuth, "1"), FIELD(szAuthId, ""),
                FIELD(szAuthPw, ""), FIELD(btNotiItemType, "0"), FIELD(cbMotion, "0"),
                FIELD(cbVloss, "0"), FIELD(cbAlarmIn, "0"), FIELD(cbObjWch, "0"))

ZN_SETUP_FIELDS(cfgSET_EMAIL, FIELD(uVer, "0"), OWNERS_LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_EMAIL_USER, FIELD(szName, ""), FIELD(szAddr, ""))

ZN_SETUP_FIELDS(cfgSET_EMAIL_GROUP, FIELD(uId, "0"), FIELD(szName, ""),
                OWNERS_LIST(members, "user"))

ZN_SETUP_FIELDS(cfgSET_EMAIL_GROUPLIST, FIELD(uVer, "0"), OWNERS_LIST(items, "group"))

ZN_SETUP_FIELDS(cfgSET_EMAIL_USERLIST, FIELD(uVer, "0"), OWNERS_LIST(items, "user"))

}  // namespace zn
