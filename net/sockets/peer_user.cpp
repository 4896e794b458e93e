#include "net/sockets/peer_user.h"

#include <linux/inet_diag.h>
#include <linux/netlink.h>
#include <linux/sock_diag.h>
#include <netinet/tcp.h>
#include <unistd.h>

#include "net/sockets/socket_table.h"

namespace zn {
namespace {

struct Question {
    nlmsghdr head;
    inet_diag_req_v2 socket;
};

struct Answer {
    nlmsghdr head;
    inet_diag_msg socket;
};

Question question_for(const SockAddr& from, const SockAddr& to) {
    Question question{};
    question.head.nlmsg_len = sizeof question;
    question.head.nlmsg_type = SOCK_DIAG_BY_FAMILY;
    question.head.nlmsg_flags = NLM_F_REQUEST;
    question.socket.sdiag_family = AF_INET;
    question.socket.sdiag_protocol = IPPROTO_TCP;
    inet_diag_sockid& id = question.socket.id;
    id.idiag_src[0] = from.sin_addr.s_addr;
    id.idiag_sport = from.sin_port;
    id.idiag_dst[0] = to.sin_addr.s_addr;
    id.idiag_dport = to.sin_port;
    id.idiag_cookie[0] = id.idiag_cookie[1] = INET_DIAG_NOCOOKIE;
    return question;
}

}  // namespace

std::optional<uid_t> sock_peer_user(int sock) {
    SockAddr own, peer;
    if (!sock_local(sock, own) || !sock_peer(sock, peer)) return {};
    const int kernel = socket(AF_NETLINK, SOCK_DGRAM | SOCK_CLOEXEC, NETLINK_SOCK_DIAG);
    if (kernel < 0) return {};
    const Question question = question_for(peer, own);
    Answer answer{};
    // The kernel has answered when send() returns, so recv() needn't wait.
    const bool answered = send(kernel, &question, sizeof question, 0) == sizeof question &&
                          recv(kernel, &answer, sizeof answer, MSG_DONTWAIT) == sizeof answer &&
                          answer.head.nlmsg_type == SOCK_DIAG_BY_FAMILY;
    close(kernel);
    // What the kernel keeps of a closed socket has no inode, and is reported as root's. When there
    // is no such connection, the kernel reports the program that listens on that port.
    if (!answered || answer.socket.idiag_inode == 0 || answer.socket.idiag_state == TCP_LISTEN) {
        return {};
    }
    return answer.socket.idiag_uid;
}

}  // namespace zn
