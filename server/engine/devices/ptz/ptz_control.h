// Turns cameras: takes the commands of consoles, keypads and events, and sends each on the serial
// port of its camera. Any thread may call.
#pragma once

#include <map>
#include <memory>
#include <mutex>

namespace zn {

class PTZSerial;
class ServerLog;
class ServerSettings;
struct cfgSET_PTZ_CAM;

class PTZControl {
 public:
    PTZControl(ServerSettings& settings, ServerLog& log);
    ~PTZControl();

    // Opens the ports that the record names now, and reads the scripts anew.
    void ReloadPTZ();
    void Stop();

    // Never waits. Ignores a number that is no PtzCommand, and a camera without PTZ. Movements and
    // the lens go on until a stop, so send those through a PtzHand.
    void SendCommand(uint32_t command, int camera, int value);

 private:
    using Ports = std::map<int, std::unique_ptr<PTZSerial>>;

    ServerSettings& settings_;
    ServerLog& log_;

    std::recursive_mutex reloading_;  // taken before lock_
    std::mutex lock_;                 // guards the three below
    std::shared_ptr<const cfgSET_PTZ_CAM> cameras_;
    Ports ports_;
    bool in_menu_ = false;
};

}  // namespace zn
