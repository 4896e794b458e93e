// Enciphers users and passwords for packets.
#include <cstring>

#include "common/ciphers/cipher.h"
#include "services/packets/account_bodies.h"
#include "services/packets/notification_bodies.h"

namespace zn {
namespace {

constexpr size_t kLoginUnits = 256;
constexpr size_t kCipherBlock = 16;

std::optional<PacketBytes> encipher(PacketView plain) {
    PacketBytes out((plain.size() / kCipherBlock + 1) * kCipherBlock);
    const int written =
        Cipher().Encrypt(kCipherTwofish, plain.data(), plain.size(), out.data(), nullptr, 0);
    if (written != static_cast<int>(out.size())) return std::nullopt;
    return out;
}

std::optional<std::u16string> decipher(PacketView enciphered) {
    PacketBytes plain(enciphered.size());
    const int length = Cipher().Decrypt(kCipherTwofish, enciphered.data(), enciphered.size(),
                                        plain.data(), nullptr, 0);
    if (length <= 0 || length % sizeof(char16_t)) return std::nullopt;
    std::u16string text(length / sizeof(char16_t), 0);
    std::memcpy(text.data(), plain.data(), length);
    return text;
}

PacketView bytes_of(std::u16string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size() * sizeof(char16_t)};
}

}  // namespace

std::optional<LoginText> encipher_login_text(std::u16string_view text) {
    std::u16string block(text.substr(0, kLoginUnits - 1));
    block.resize(kLoginUnits);
    const auto enciphered = encipher(bytes_of(block));
    return enciphered ? read_body<LoginText>(*enciphered) : std::nullopt;
}

std::optional<std::u16string> decipher_login_text(const LoginText& field) {
    auto block = decipher(field);
    if (!block || block->size() != kLoginUnits) return std::nullopt;
    block->back() = 0;
    return block->c_str();
}

std::optional<PacketBytes> encipher_password(std::u16string_view password) {
    return password.empty() ? PacketBytes() : encipher(bytes_of(password));
}

std::optional<std::u16string> decipher_password(PacketView enciphered) {
    return enciphered.empty() ? std::u16string() : decipher(enciphered);
}

}  // namespace zn
