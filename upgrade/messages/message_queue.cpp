#include "upgrade/messages/message_queue.h"

namespace zn {

Param UptpMsgQueue::DispatchMsg(UptpMsg message, Param wparam, Param lparam) {
    for (const UptpMsgMap* map = GetUptpMsgMap(); map; map = map->base) {
        for (const UptpMsgEntry& entry : map->entries) {
            if (entry.message == message) return (this->*entry.handler)(wparam, lparam);
        }
    }
    return 1;
}

bool UptpMsgQueue::AddMsg(UptpMsg message, Param wparam, Param lparam) {
    return worker_.Post([=, this] { DispatchMsg(message, wparam, lparam); });
}

}  // namespace zn
