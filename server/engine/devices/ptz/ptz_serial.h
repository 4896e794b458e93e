// One serial port with its cameras, and the thread that sends them their commands.
#pragma once

#include <map>
#include <optional>

#include "common/sync/worker.h"
#include "config/records/ptz.h"
#include "server/engine/devices/lines/serial_line.h"
#include "server/engine/devices/ptz/ptz_script.h"

namespace zn {

class ServerLog;
class ServerSettings;

class PTZSerial {
 public:
    struct Order {
        int camera;
        const char* command;  // as the scripts call it; null: the order only sets the values below
        std::optional<int> preset = {}, speed = {};  // also hold for later orders on this port
    };

    PTZSerial(ServerSettings& settings, ServerLog& log, int port, const cfgSET_PTZ_CAM& cameras);
    ~PTZSerial();

    // Never waits. When too many orders are in the queue, the oldest is dropped, because the newest
    // may be the stop.
    void Queue(const Order& order);

 private:
    void SendWaiting();
    void Send(const Order& order);
    std::optional<std::vector<uint8_t>> Translate(const Order& order, const cfgSET_PTZINFO& camera);
    bool Open();
    void Complain(const std::u16string& text);

    ServerSettings& settings_;
    ServerLog& log_;
    const int number_;
    const cfgSET_PTZ_CAM cameras_;

    std::mutex lock_;  // guards the queue
    std::deque<Order> waiting_;

    // Only for the thread.
    platform::SerialPort port_;
    std::map<int, PtzScript> scripts_;  // by camera
    int speed_ = 3, preset_ = 0;
    std::u16string complaint_;

    Worker thread_{1};
};

}  // namespace zn
