#include "programs/server/workspace/settings/setup_changes.h"

#include "config/records/network.h"
#include "config/records/system.h"
#include "net/ddns/program.h"
#include "programs/server/workspace/settings/network_change.h"
#include "programs/server/workspace/settings/regional_settings.h"
#include "server/engine/context/context.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/network/peers/client_list.h"

namespace zn {

void apply_setup_change(DvrSvrCtx& context, int type) {
    ServerSettings& settings = context.settings();
    switch (type) {
        case kSetupNetwork:
            apply_network(context, *settings.Get<cfgSET_NETINFO>());
            break;
        case kSetupLanguage:
            set_regional_settings(settings.Get<cfgSET_LANGUAGE>()->szLang);
            break;
        case kSetupDdns:
            if (!ddns_re_connect()) ddns_start_window();
            break;
    }
    context.clients().SendUpdateSetup(type);
}

}  // namespace zn
