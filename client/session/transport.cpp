#include "client/session/transport.h"

#include "common/text/address_text.h"
#include "config/setup_manager.h"
#include "services/identity/app_id.h"

namespace zn {

std::u16string host_text(uint32_t address, uint32_t port) {
    char16_t dotted[16];
    ipv4toaddr(dotted, std::size(dotted), address);
    return platform::format(u"%s:%u", dotted, port);
}

std::optional<PacketBytes> setup_image(uint32_t type, const void* record) {
    uint8_t* image = nullptr;
    uint32_t length = 0;
    if (record) SetupManager().SaveToMemory(record, type, image, length, 1);
    const std::unique_ptr<uint8_t[]> owned(image);
    if (!image) return std::nullopt;
    return PacketBytes(image, image + length);
}

ipkey ZnSessionImpl::key() {
    const auto known = facts();
    return {known->address, known->port};
}

void ZnSessionImpl::set_peer(std::u16string host, uint32_t address, uint32_t port) {
    const auto known = facts();
    known->host = std::move(host);
    known->address = address;
    known->port = port;
}

bool ZnSessionImpl::set_peer(const char16_t* text) {
    uint32_t address, port;
    if (!addrtoipv4port(text, address, port)) return false;
    set_peer(text, address, port);
    return true;
}

std::optional<PacketBytes> ZnSessionImpl::login_body(std::u16string_view id,
                                                     std::u16string_view password,
                                                     bool rights_wanted) {
    const auto id_field = encipher_login_text(id), password_field = encipher_login_text(password);
    if (!id_field || !password_field) return std::nullopt;
    ClientIdentity identity = facts()->identity;
    if (!identity.oem) identity.oem = GetZnOem();
    if (!identity.project) identity.project = GetZnPrj();
    if (!identity.edition) identity.edition = GetZnEdt();
    if (!identity.application) identity.application = GetZnApp();
    return write_body(PKB_LOGIN_REQ{*id_field, *password_field, rights_wanted, identity});
}

bool ZnSessionImpl::SendLogin(std::u16string_view id, std::u16string_view password,
                              bool rights_wanted) {
    const auto body = login_body(id, password, rights_wanted);
    return body && SendRequest(kPkLogin, *body);
}

void ZnSessionImpl::deliver(uint32_t code, PacketView body, uint32_t result) {
    const PK_HDR header = packet_header(code, body.size(), result);
    owner_.onAsyncRsp(&header, body.empty() ? nullptr : body.data(), header.body_length);
}

}  // namespace zn
