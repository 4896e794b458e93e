#include "common/ciphers/signature.h"

#include <fcntl.h>
#include <nettle/eddsa.h>
#include <string.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/files/paths.h"

namespace zn {
namespace {

constexpr char kMark[] = "ZNSIGN01";
constexpr size_t kMarkSize = 8, kTailSize = kMarkSize + ED25519_SIGNATURE_SIZE;

int digit(char letter) {
    const size_t found = std::string_view("0123456789abcdefABCDEF").find(letter);
    return found == std::string_view::npos ? -1 : found < 16 ? found : found - 6;
}

bool is_signed(const uint8_t* bytes, size_t size, const Key256& signer) {
    const uint8_t* const tail = bytes + size - kTailSize;
    return memcmp(tail, kMark, kMarkSize) == 0 &&
           ed25519_sha512_verify(signer.data(), size - kTailSize, bytes, tail + kMarkSize);
}

}  // namespace

std::optional<Key256> read_key(std::string_view digits) {
    Key256 key;
    if (digits.size() != 2 * key.size()) return {};
    for (size_t i = 0; i < key.size(); ++i) {
        const int high = digit(digits[2 * i]), low = digit(digits[2 * i + 1]);
        if (high < 0 || low < 0) return {};
        key[i] = high << 4 | low;
    }
    return key;
}

bool is_signed(std::u16string_view path, const Key256& signer) {
    const int file = open(platform::find_path(path).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    struct stat info;
    void* bytes = MAP_FAILED;
    if (fstat(file, &info) == 0 && S_ISREG(info.st_mode) && size_t(info.st_size) >= kTailSize)
        bytes = mmap(nullptr, info.st_size, PROT_READ, MAP_PRIVATE, file, 0);
    close(file);
    if (bytes == MAP_FAILED) return false;
    const bool good = is_signed(static_cast<const uint8_t*>(bytes), info.st_size, signer);
    munmap(bytes, info.st_size);
    return good;
}

}  // namespace zn
