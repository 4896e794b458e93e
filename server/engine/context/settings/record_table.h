// What the recorder knows of each record of its settings: its name in the event log, who may load
// and save it, and what follows from a change. A new record takes a row here, and a class in
// config/records/.
#pragma once

#include "config/setup_types.h"
#include "server/engine/network/peers/access.h"
#include "server/engine/requests/outside_rules.h"

namespace zn {

class DvrEngine;
class IpCamHandler;
class KpdHandler;
class SchdStatus1;

// The parts of the running recorder that take new settings.
struct Running {
    DvrSvrCtx& context;
    SchdStatus1& scheduler;
    DvrEngine& engine;
    IpCamHandler& ip_cameras;
    KpdHandler& keypads;
};

struct RecordRow {
    SetupType type;
    const char16_t* name;  // in the log's "%s setup is changed by"; null: changes are not logged
    AnyRight load, save;
    // What users on other PCs may save, and what is hidden from users who may not save the record.
    const OutsideRule& outside;
    // Applies a change of the record, on the thread of the request that saved it or on the one that
    // called RefreshSettings. Null where nothing has to be done here: the record is read whenever
    // it is needed, or the program applies it (programs/server/workspace/settings/).
    void (*apply)(Running);
};

// Null for a number that is no record of the recorder's.
const RecordRow* find_record_row(uint32_t type);

}  // namespace zn
