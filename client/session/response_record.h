// An answer or notification on its way from a session's receiver thread to the console's own.
//
// The console's callback posts the record. The thread that gets this message calls RemSpk(record,
// 0). If that returns 1, the thread owns the record, and frees it with `delete[] record->body` and
// `delete record`. If it returns 0, the session has gone meanwhile, and the record must not be
// touched.
#pragma once

#include <cstdint>

namespace zn {

class ZnSession;

struct tagRspSpk {
    uint32_t address, port;  // of the recorder
    uint32_t code, result;
    uint8_t* body;  // null without one
    uint32_t length;
};

// All of these may be called from any thread.
void SetSpk(tagRspSpk* record, const ZnSession* session = nullptr);
int RemSpk(tagRspSpk* record, int free);
// Withdraws the records of all sessions.
void RemAllSpk();

// For a session that ends, or learns of another port.
void withdraw_records(const ZnSession* session);
void set_port_of_records(const ZnSession* session, uint32_t port);

}  // namespace zn
