// Bodies of logins, accounts and settings.
#pragma once

#include <array>

#include "common/accounts/rights.h"
#include "common/ids/guid.h"
#include "services/packets/packet.h"

namespace zn {

// A user or password of at most 255 characters, enciphered with the shared key.
using LoginText = std::array<uint8_t, 528>;
std::optional<LoginText> encipher_login_text(std::u16string_view text);
std::optional<std::u16string> decipher_login_text(const LoginText& field);

struct ClientIdentity {
    tagZNPKVER version = kProtocolVersion;
    uint32_t oem = 0;
    uint16_t project = 0, edition = 0, application = 0;
    void fields(Fields& f) { f(version, oem, project, edition, application); }
};

// The bodies of older consoles end after `password`, or after `rights_wanted`.
struct PKB_LOGIN_REQ {
    LoginText user{}, password{};
    uint8_t rights_wanted = 0;
    std::optional<ClientIdentity> identity;

    void fields(Fields& f) {
        constexpr size_t kIdentitySize = 14;
        f(user, password);
        if (f.more(1)) f(rights_wanted);
        if (f.reading() && f.more(kIdentitySize)) identity.emplace();
        if (identity) f(*identity);
    }
};

struct PKB_LOGIN_RSP {
    ZNGUID passport{};  // for media logins; zeros after a refusal
    uint8_t has_rights = 0;
    Bitmask256 rights{0};

    void fields(Fields& f) {
        f(passport, has_rights);
        if (has_rights) f(rights);
    }
};

struct PKB_SWITCH_LOGIN_ID_REQ {
    static constexpr size_t kUserSize = 100;
    std::u16string user;
    uint8_t rights_wanted = 0;

    void fields(Fields& f) {
        f.text(user, kUserSize);
        f(rights_wanted);
    }
};

struct PKB_SWITCH_LOGIN_ID_RSP {
    uint8_t has_rights = 0;
    Bitmask256 rights{0};

    void fields(Fields& f) {
        f(has_rights);
        if (has_rights) f(rights);
    }
};

struct PKB_USER_PMS_REQ {
    std::u16string user;
    void fields(Fields& f) { f.last_text(user, 256); }
};

struct PKB_USER_PMS_RSP {
    std::u16string user;
    Bitmask256 rights{0};

    void fields(Fields& f) {
        f.text(user, 256);
        f(rights);
    }
};

// A request reads or stores one of the two files. When it stores one, kAccountAnnounce makes the
// recorder announce the change.
enum AccountFile : uint32_t { kAccountGroups = 1, kAccountUsers = 2, kAccountAnnounce = 4 };

struct PKB_SET_ACCOUNT_REQ {
    uint32_t flags = 0;
    PacketBytes image;

    void fields(Fields& f) {
        f(flags);
        f.count(image);
        f.unused(4);
        f(image);
    }
};

struct PKB_SET_CFG_REQ {
    uint32_t type = 0;
    PacketBytes image;

    void fields(Fields& f) {
        f(type);
        f.counted(image);
    }
};

// A settings record, a panel's record or an account file. A failure has no image.
struct PKB_GET_CFG_RSP {
    uint32_t type = 0;
    PacketBytes image;

    void fields(Fields& f) {
        f(type);
        f.counted(image);
        if (image.empty()) f.filler(4);
    }
};
using PKB_GET_PNL_INFO_RSP = PKB_GET_CFG_RSP;
using PKB_GET_ACCOUNT_RSP = PKB_GET_CFG_RSP;

}  // namespace zn
