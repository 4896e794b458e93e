#include "services/identity/messages.h"

#include "platform/programs/versions/successor.h"
#include "platform/windows/message.h"

namespace zn {

RegisteredMessage::operator uint32_t() const {
    if (!number_) number_ = platform::register_message(name_);
    return number_;
}

constinit const RegisteredMessage g_uKillDispMsg(u"ZN_KILL_DISP_MSG");
constinit const RegisteredMessage g_uConnectMsg(u"ZN_CONNECT_MSG");
constinit const RegisteredMessage g_uDisconnectMsg(u"ZN_DISCONNECT_MSG");
constinit const RegisteredMessage g_uUpdateSetupMsg(u"ZN_UPDATE_SETUP_MSG");
constinit const RegisteredMessage g_uStartBackupMsg(u"ZN_START_BACKUP_MSG");
constinit const RegisteredMessage g_uChkBakupConsoleMsg(u"ZN_CHECK_BAKUP_CONSOLE_MSG");
constinit const RegisteredMessage g_uSetSvrEngine(u"ZN_SET_SVR_ENGINE_MSG");
constinit const RegisteredMessage g_uStoppedBackup(u"ZN_STOPPED_BACKUP");
constinit const RegisteredMessage g_uForceClosedBackup(u"ZN_FORCE_CLOSED_BACKUP_MSG");
constinit const RegisteredMessage g_uRestoreWndMsg(u"ZN_RESTORE_WND_MSG");
constinit const RegisteredMessage g_uConvertDbVersionMsg(u"ZN_CONVERT_DBVERSION_MSG");
constinit const RegisteredMessage g_uUpdateUpAgentPortMsg(u"ZN_UPDATE_UPAGENT_PORT_MSG");
constinit const RegisteredMessage g_uUpdateLogPlbMsg(u"ZN_UPDATE_LOG_PLB_MSG");
constinit const RegisteredMessage g_uUpgradeMsg(u"ZN_UPG_LOCAL_UPGRADE_MSG");
constinit const RegisteredMessage g_uMakeWayMsg(platform::kMakeWayMessage);
constinit const RegisteredMessage g_uStartUpgradeMsg(u"ZN_UPG_START_UPGRADE_MSG");
constinit const RegisteredMessage g_uDBAllocMsg(u"ZN_DB_ALLOC_CHANGED_MSG");

}  // namespace zn
