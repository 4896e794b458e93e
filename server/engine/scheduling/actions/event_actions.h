// What an event sets off in addition to its recording: log, outputs, notices to consoles, mail.
#pragma once

#include "config/records/events.h"
#include "server/engine/scheduling/camera_events.h"

namespace zn {

class DvrSvrCtx;

struct Occurrence {
    EventKind kind;
    int source;
    EventSetup setup;
    bool emergency;
};

// The sources of a kind that are emergencies.
uint64_t emergency_sources(const cfgSET_EMGC& record, uint32_t kind);

// Whether `receiver`, a row of the mail settings or an emergency monitor, is told of an event. A
// receiver with its own choice of sources is told of their events. Any other receiver is told of
// every emergency.
template <class Receiver>
bool is_notified(const Receiver& receiver, uint32_t kind, int source, bool emergency) {
    const cfgSET_EMGC own{.bMotion = receiver.cbMotion,
                          .bVLoss = receiver.cbVloss,
                          .bAlmIn = receiver.cbAlarmIn,
                          .bObjWch = receiver.cbObjWch};
    return receiver.btNotiItemType ? has_bit(emergency_sources(own, kind), source) : emergency;
}

// Called on the scheduler's thread, which holds no lock then. Neither function waits for another
// PC.
void log_event(DvrSvrCtx& context, const Occurrence& event);
void announce_event(DvrSvrCtx& context, const Occurrence& event);

}  // namespace zn
