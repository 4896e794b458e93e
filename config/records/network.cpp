#include "config/records/network.h"

#include "config/records/field_list.h"

namespace zn {

ZN_SETUP_FIELDS(cfgSET_NETINFO, FIELD(uVer), FIELD(szSysName), FIELD(btConType), FIELD(bDHCP),
                FIELD(uIP), FIELD(uPort, "12000"), FIELD(uSubnet), FIELD(uGateway), FIELD(bAutoDNS),
                FIELD(uPDNS), FIELD(uSDNS), FIELD(uPWINS), FIELD(uSWINS), FIELD(uBandwidth),
                FIELD(uMaxAcceptable), FIELD(uLiveVideoQuality), FIELD(bAllowWebDVR),
                FIELD(bAllowCMS), FIELD(szConnPwd), FIELD(uUpAgentPort, "12004"))

ZN_SETUP_FIELDS(cfgSET_PORT, FIELD(uVer), FIELD(uDvrPort), FIELD(uBackupPort), FIELD(uEmgMonPort),
                FIELD(uWebDvrPort))

ZN_SETUP_FIELDS(cfgSET_DDNS, FIELD(szAccountId), FIELD(szPassword), FIELD(szHostAddr),
                FIELD(uServerPort), FIELD(uClientPort), FIELD(uRefreshTime), FIELD(bAutoService),
                FIELD(bsyncStart))

ZN_SETUP_FIELDS(cfgSET_NETSTREAM_ITEM, FIELD(bUse), FIELD(uFrameRate, "10"), FIELD(vrfResolution),
                FIELD(vqtQuality))

ZN_SETUP_FIELDS(cfgSET_NETSTREAM, FIELD(uVer), LIST(items, "netstreamsetitem"))

ZN_SETUP_FIELDS(cfgSET_EMG_MONITOR_ITEM, FIELD(szItemName), FIELD(szEmgcAddr), FIELD(uEmgcPort),
                FIELD(uDwellTime), FIELD(btNotiItemType), FIELD(cbMotion), FIELD(cbVloss),
                FIELD(cbAlarmIn), FIELD(cbObjWch))

ZN_SETUP_FIELDS(cfgSET_EMG_MONITOR, FIELD(uVer), OWNERS_LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_EMAIL_ITEM, FIELD(szListName), FIELD(szRecvIds), FIELD(uRecvGroupId),
                FIELD(szCCIds), FIELD(uCCGroupId), FIELD(szSubject), FIELD(szSenderName),
                FIELD(szSenderEmail), FIELD(szSenderServer), FIELD(bUseAuth, "1"), FIELD(szAuthId),
                FIELD(szAuthPw), FIELD(btNotiItemType), FIELD(cbMotion), FIELD(cbVloss),
                FIELD(cbAlarmIn), FIELD(cbObjWch))

ZN_SETUP_FIELDS(cfgSET_EMAIL, FIELD(uVer), OWNERS_LIST(items, "items"))

ZN_SETUP_FIELDS(cfgSET_EMAIL_USER, FIELD(szName), FIELD(szAddr))

ZN_SETUP_FIELDS(cfgSET_EMAIL_GROUP, FIELD(uId), FIELD(szName), OWNERS_LIST(members, "user"))

ZN_SETUP_FIELDS(cfgSET_EMAIL_GROUPLIST, FIELD(uVer), OWNERS_LIST(items, "group"))

ZN_SETUP_FIELDS(cfgSET_EMAIL_USERLIST, FIELD(uVer), OWNERS_LIST(items, "user"))

}  // namespace zn
