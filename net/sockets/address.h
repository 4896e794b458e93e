// IPv4 addresses and names of hosts, also of this PC.
#pragma once

#include "common/sync/worker.h"
#include "net/sockets/socket.h"

namespace zn {

uint16_t sock_getport(const SockAddr& address);
void sock_setport(SockAddr& address, uint16_t port);
uint32_t get_sock_addr_uint(const SockAddr& address);  // 1.2.3.4 gives 0x01020304

// The address without its port: at most 15 characters.
int sock_addr_to_str(const SockAddr& address, char16_t* text);
// Reads "a.b.c.d" or "a.b.c.d:port" at the beginning of the text, and ignores the rest. Returns 0
// and sets 255.255.255.255 when the text begins otherwise.
int sock_addr_from_str(SockAddr& address, const char16_t* text);
// The host in a text that somebody has typed, such as " host" or "host:port". `port` gets the port,
// if there is one.
std::string sock_host_of(const char16_t* text, uint16_t* port = nullptr);
// Looks up "host" or "host:port". On failure returns 0 and sets 255.255.255.255. May wait for a
// name server, but gives up when `is_left` returns true. By default it does so when the caller runs
// in a task of a Worker that is to stop.
int sock_addrbyname(SockAddr& address, const char16_t* text,
                    const std::function<bool()>& is_left = Worker::is_caller_stopping);

int sock_hostname(char16_t* text);  // at most 128 characters
// The address at which other PCs reach this one, or all of them, in network order. 127.0.0.1 when
// there are none.
uint32_t sock_hostaddr();

// 1 for ports that a recorder should not take: below 1024, above 49151, or with a TCP listener.
int sock_is_port_used(uint16_t port);

// ---- Only for programs outside the suite
uint32_t* sock_hostaddr_all(int& count);  // free() it
uint32_t sock_ntohl(uint32_t number);
uint32_t sock_htonl(uint32_t number);
uint16_t sock_ntohs(uint16_t number);
uint16_t sock_htons(uint16_t number);

// The host's name, with ":port" when there is one; the bare address when nobody knows the name.
int sock_namebyaddr(char16_t (&text)[128], const SockAddr& address);

// These convert every UTF-16 unit before the terminator, in place.
char16_t* sock_ntohsz(char16_t* text);
char16_t* sock_htonsz(char16_t* text);

}  // namespace zn
