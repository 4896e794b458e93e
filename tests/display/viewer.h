// The parts of a console that the display needs: a window, a session, and one media process whose
// news are noted.
#pragma once

#include "client/media/display/display.h"
#include "client/media/processes/playback_process.h"
#include "client/media/processes/query_process.h"
#include "client/media/processes/watch_process.h"
#include "client/media/sound/audio_output.h"
#include "client/session/test_peer.h"
#include "platform/desktop/tree/watched_window.h"
#include "tests/display/footage.h"

namespace zntest {

// What a process has told.
struct News {
    std::vector<utime> times;  // of pictures shown or handed over
    std::vector<MdSound> sounds;
    std::optional<MdEnd> end;
    uint32_t end_id = 0;
    Param reason = 0;
};

inline std::string road_name(const testing::TestParamInfo<uint32_t>& road) {
    return road.param == kMediaLocal    ? "SharedMemory"
           : road.param == kMediaRemote ? "Socket"
                                        : "BackupFolder";
}

class Viewer {
 public:
    explicit Viewer(const RealRecorder& recorder, SIZE size = {800, 600});
    ~Viewer();

    // `flags`: kMediaLocal, kMediaRemote, or kMediaBackupDatabase for the recorder's folder opened
    // as a backup. Live streams follow what the display shows.
    MdProcWch& Watch(uint32_t flags);
    MdProcPlb& Play(uint32_t flags);
    MdProcQry& Query(uint32_t flags);
    void Assign(int cameras);  // each to the slot of its number

    // The camera that the display shows at this position, or -1. The colour in the middle tells
    // which one it is.
    int CameraAt(int position);
    void Photograph(const char* name);  // into the folder ZN_PICTURES, if that is set

    News news();
    void ForgetNews();
    News WaitForEnd();  // returns and forgets the news up to the end

    platform::WatchedWindow window;
    MdDisp display;
    MdAud sound;
    // Gets the time of each picture that is shown, on the media process's thread.
    std::function<void(utime)> on_shown;

 private:
    template <class Process>
    Process& Connect(uint32_t flags);
    std::optional<Param> OnMessage(uint32_t message, Param first);
    void OnNews(uint32_t id, Param a, Param b);

    const RealRecorder& recorder_;
    Console session_;
    Console backup_{kSessionBackupFolder};
    std::mutex mutex_;  // guards news_
    News news_;
    std::unique_ptr<MdProc> process_;
};

}  // namespace zntest
