#include "platform/machine/secrets.h"

#include <errno.h>
#include <nettle/base64.h>
#include <nettle/gcm.h>
#include <nettle/memops.h>
#include <nettle/sha2.h>
#include <nettle/xts.h>
#include <stdio.h>
#include <sys/random.h>
#include <unistd.h>

#include <fstream>

#include "platform/files/owner/last_good.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

// The file "pc.key".
struct Keys {
    uint8_t texts[AES256_KEY_SIZE];
    uint8_t fields[2 * AES256_KEY_SIZE];
    bool operator==(const Keys&) const = default;
};

// The last good copy of that file, with a digest that shows whether it is whole.
struct Copy {
    Keys keys;
    uint8_t digest[SHA256_DIGEST_SIZE];
};

// A protected text is, in base64: nonce, the enciphered UTF-16 units, digest.
constexpr size_t kNonceSize = GCM_IV_SIZE, kDigestSize = GCM_DIGEST_SIZE;

bool fill_with_random(void* bytes, size_t size) {
    return getrandom(bytes, size, 0) == static_cast<ssize_t>(size);
}

std::string key_path() { return root_folder() + "/pc.key"; }

template <class Record>
std::string_view bytes_of(const Record& record) {
    return {reinterpret_cast<const char*>(&record), sizeof record};
}

template <class Record>
std::optional<Record> read_record(const std::string& path) {
    Record record;
    std::ifstream file(path, std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(&record), sizeof record)) return {};
    return record;
}

Copy with_digest(const Keys& keys) {
    Copy copy{keys, {}};
    sha256_ctx digest;
    sha256_init(&digest);
    sha256_update(&digest, sizeof keys, reinterpret_cast<const uint8_t*>(&keys));
    sha256_digest(&digest, sizeof copy.digest, copy.digest);
    return copy;
}

std::optional<Keys> good_copy() {
    const auto copy = read_record<Copy>(last_good_copy("pc.key"));
    if (!copy || bytes_of(with_digest(copy->keys)) != bytes_of(*copy)) return {};
    return copy->keys;
}

// Prefers the copy to pc.key, because the copy's digest proves that it is whole. With a damaged or
// replaced pc.key, all stored passwords would be lost.
//
// When several programs make pc.key at the same time, all use the one that came first.
std::optional<Keys> pc_keys() {
    if (const auto copy = good_copy()) return copy;
    Keys made;
    // While a copy exists that can't be read, no new key is made: the old one may still come back.
    const bool is_new = access(key_path().c_str(), F_OK) != 0 &&
                        (access(last_good_copy("pc.key").c_str(), R_OK) == 0 || errno == ENOENT);
    if (is_new && fill_with_random(&made, sizeof made)) {
        create_file(key_path(), bytes_of(made));
    }
    const auto keys = read_record<Keys>(key_path());
    if (keys) {
        keep_last_good("pc.key", bytes_of(with_digest(*keys)));
    } else {
        fprintf(stderr, "%s cannot be read: no password can be kept\n", key_path().c_str());
    }
    return keys;
}

gcm_aes256_ctx text_cipher(const Keys& keys, const uint8_t* nonce) {
    gcm_aes256_ctx cipher;
    gcm_aes256_set_key(&cipher, keys.texts);
    gcm_aes256_set_iv(&cipher, kNonceSize, nonce);
    return cipher;
}

std::basic_string<uint8_t> from_base64(const std::string& text) {
    std::basic_string<uint8_t> bytes(BASE64_DECODE_LENGTH(text.size()), 0);
    base64_decode_ctx decoder;
    base64_decode_init(&decoder);
    size_t size = 0;
    const bool whole =
        base64_decode_update(&decoder, &size, bytes.data(), text.size(), text.data()) &&
        base64_decode_final(&decoder);
    bytes.resize(whole ? size : 0);
    return bytes;
}

bool convert_field(void* field, size_t size, decltype(xts_aes256_set_encrypt_key) set_key,
                   decltype(xts_aes256_encrypt_message) convert) {
    if (size == 0 || size % XTS_BLOCK_SIZE != 0) return false;
    const std::optional<Keys> keys = pc_keys();
    if (!keys) return false;
    xts_aes256_key key;
    set_key(&key, keys->fields);
    const uint8_t tweak[XTS_BLOCK_SIZE] = {};
    convert(&key, tweak, size, static_cast<uint8_t*>(field), static_cast<uint8_t*>(field));
    return true;
}

}  // namespace

std::optional<std::u16string> protect_secret(std::u16string_view secret) {
    if (secret.empty()) return u"";
    const size_t size = secret.size() * sizeof(char16_t);
    std::basic_string<uint8_t> bytes(kNonceSize + size + kDigestSize, 0);
    const std::optional<Keys> keys = pc_keys();
    if (!keys || !fill_with_random(bytes.data(), kNonceSize)) return {};
    gcm_aes256_ctx cipher = text_cipher(*keys, bytes.data());
    gcm_aes256_encrypt(&cipher, size, &bytes[kNonceSize],
                       reinterpret_cast<const uint8_t*>(secret.data()));
    gcm_aes256_digest(&cipher, kDigestSize, &bytes[kNonceSize + size]);
    std::string text(BASE64_ENCODE_RAW_LENGTH(bytes.size()), 0);
    base64_encode_raw(text.data(), bytes.size(), bytes.data());
    return to_utf16(text);
}

std::optional<std::u16string> reveal_secret(std::u16string_view protected_text) {
    if (protected_text.empty()) return u"";
    const std::basic_string<uint8_t> bytes = from_base64(to_utf8(protected_text));
    if (bytes.size() <= kNonceSize + kDigestSize) return {};
    const size_t size = bytes.size() - kNonceSize - kDigestSize;
    const std::optional<Keys> keys = pc_keys();
    if (!keys || size % sizeof(char16_t) != 0) return {};
    std::u16string secret(size / sizeof(char16_t), 0);
    gcm_aes256_ctx cipher = text_cipher(*keys, bytes.data());
    gcm_aes256_decrypt(&cipher, size, reinterpret_cast<uint8_t*>(secret.data()),
                       &bytes[kNonceSize]);
    uint8_t digest[kDigestSize];
    gcm_aes256_digest(&cipher, kDigestSize, digest);
    if (!memeql_sec(digest, &bytes[kNonceSize + size], kDigestSize)) return {};
    return secret;
}

std::string mend_pc_key() {
    const auto copy = good_copy();
    if (!copy) {
        if (access(key_path().c_str(), F_OK) == 0) pc_keys();  // which makes the copy
        return "";
    }
    if (read_record<Keys>(key_path()) == copy) return "";
    if (!replace_file(key_path(), bytes_of(*copy))) return "";
    return '"' + key_path() + "\" was missing or damaged. its last good copy is in its place now.";
}

bool protect_field(void* field, size_t size) {
    return convert_field(field, size, xts_aes256_set_encrypt_key, xts_aes256_encrypt_message);
}

bool reveal_field(void* field, size_t size) {
    return convert_field(field, size, xts_aes256_set_decrypt_key, xts_aes256_decrypt_message);
}

}  // namespace platform
