#include "app/console/live/ddns_client.h"

#include "config/records/network.h"
#include "config/setup_manager.h"
#include "net/ddns/program.h"

namespace zn {

void start_ddns_client() {
    cfgSET_DDNS ddns;
    SetupManager().Load(&ddns, kSetupDdns, 1);
    if (ddns.bsyncStart) ddns_start_window();
}

}  // namespace zn
