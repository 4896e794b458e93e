// Makes the query process play the range through its object searcher, and takes the hits.
#pragma once

#include "programs/playback/search/workers/worker.h"

namespace zn {

class QryObjWorker : public QryWorker {
 public:
    using QryWorker::QryWorker;  // with a QryObjOpt

    uint32_t process_kind() const override;
    void OnImage(const DecodedPicture& picture) override;
    void OnStopped(bool gave_up) override { Stop(gave_up ? u"IDS_QRY_UNDECODABLE" : kFinished); }

 private:
    void Run() override;
    void OnStop() override;

    size_t hits_ = 0;
};

}  // namespace zn
