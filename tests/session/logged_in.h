// Logs a session in at a running recorder, as the user "admin" that every new recorder has.
#pragma once

#include "client/session/test_peer.h"
#include "services/identity/app_id.h"
#include "tests/recorder/real_recorder.h"

namespace zntest {

inline bool log_in(ZnSession& session, const RealRecorder& recorder) {
    session.SetAppDesc(kOemKro, kProjectStandard, kEditionNone, kAppSetup);
    session.SetPort(recorder.port());
    return ConnectDvrSvr(&session, nullptr) &&
           eventually([&] { return session.State() != kConnecting; }) &&
           LoginDvrSvr(&session, u"admin", u"") == kResultOk &&
           eventually([&] { return !session.IsLogining(); }) && session.IsLogined();
}

}  // namespace zntest
