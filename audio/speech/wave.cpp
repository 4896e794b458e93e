/*
 * Writes and reads WAVE files. An object is in one of three states besides closed: writing a file,
 * reading from an open one, or holding the sound data in memory after Load. The data's offset and
 * size are shared by these states, and Create, Open and Load begin by closing what was there.
 * While writing, the head on disk tells of no data until Close puts in the final sizes.
 */
#include "audio/speech/wave.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>

#include "platform/text/utf.h"

namespace zn {
namespace {

struct ChunkHead {
    char name[4];
    uint32_t size;
};
struct WaveHead {
    ChunkHead riff;
    char wave[4];
    ChunkHead format_head;
    pcmwaveformat_tag format;
    ChunkHead data;
};
// The head is written straight from memory, so the struct must have no padding between its fields.
static_assert(sizeof(WaveHead) == 44);

}  // namespace

CWave::~CWave() { Close(); }

int CWave::Create(const std::string& path, int format_tag, int channels, int samples_per_second,
                  int bits_per_sample) {
    Close();
    // The bytes of one sample on all channels: 2 channels of 16 bits give 4. It is worked out in
    // 64 bits, so large arguments cannot overflow before the check against the 16-bit field.
    const int64_t block_align = int64_t{channels} * bits_per_sample / 8;
    if (block_align <= 0 || block_align > UINT16_MAX || samples_per_second <= 0) return 0;
    format_ = {static_cast<uint16_t>(format_tag),
               static_cast<uint16_t>(channels),
               static_cast<uint32_t>(samples_per_second),
               static_cast<uint32_t>(samples_per_second * block_align),
               static_cast<uint16_t>(block_align),
               static_cast<uint16_t>(bits_per_sample)};
    file_ = platform::File::open(platform::to_utf16(path),
                                 platform::kFileWrite | platform::kFileCreateAlways);
    data_offset_ = sizeof(WaveHead);
    writing_ = file_ && write_head();
    // Without a head the file is given up, and Close will not try to finish it.
    if (!writing_) file_.reset();
    return writing_;
}

bool CWave::write_head() {
    // The outer size leaves out its own chunk head: 44 - 8 = 36, so 1000 bytes of data give 1036.
    const uint32_t rest = sizeof(WaveHead) - sizeof(ChunkHead);
    const WaveHead head{{{'R', 'I', 'F', 'F'}, rest + data_size_},
                        {'W', 'A', 'V', 'E'},
                        {{'f', 'm', 't', ' '}, sizeof format_},
                        format_,
                        {{'d', 'a', 't', 'a'}, data_size_}};
    return file_->write_at(0, &head, sizeof head) == sizeof head;
}

int CWave::WriteWave(const unsigned char* bytes, uint32_t count) {
    // Keeps head and data together within 32 bits. The subtraction cannot wrap, because earlier
    // calls kept the size under the same limit.
    if (!writing_ || count > UINT32_MAX - sizeof(WaveHead) - data_size_) return 0;
    if (file_->write_at(data_offset_ + data_size_, bytes, count) != count) return 0;
    // Counts complete writes only, so after a failure the next write starts at the same place.
    data_size_ += count;
    return 1;
}

int CWave::Open(const std::string& path) {
    Close();
    file_ = platform::File::open(platform::to_utf16(path),
                                 platform::kFileRead | platform::kFileShareRead);
    if (file_ && read_head()) return 1;
    Close();
    return 0;
}

bool CWave::read_head() {
    ChunkHead riff;
    char form[4];
    if (file_->read_at(0, &riff, sizeof riff) != sizeof riff || memcmp(riff.name, "RIFF", 4) != 0 ||
        file_->read_at(sizeof riff, form, sizeof form) != sizeof form ||
        memcmp(form, "WAVE", 4) != 0) {
        return false;
    }
    int64_t position = sizeof riff + sizeof form;
    const uint32_t format_size = find_chunk("fmt ", position);
    // A longer format chunk is accepted: its first 16 bytes are used, and the rest is skipped
    // below.
    if (format_size < sizeof format_ ||
        file_->read_at(position, &format_, sizeof format_) != sizeof format_) {
        return false;
    }
    // Chunks of odd size are followed by a filler byte, so 17 bytes take up 18.
    position += format_size + format_size % 2;
    data_size_ = find_chunk("data", position);
    data_offset_ = position;
    // An empty data chunk is accepted; a missing one has made the position -1.
    return position > 0;
}

// Finds the next chunk of that name from `position` on. Sets `position` to its content, and answers
// how much of that the file has. Without such a chunk, the position is -1.
uint32_t CWave::find_chunk(const char* name, int64_t& position) const {
    ChunkHead head;
    while (file_->read_at(position, &head, sizeof head) == sizeof head) {
        position += sizeof head;
        if (memcmp(head.name, name, sizeof head.name) == 0) {
            // A file that was cut short may promise more than it has, so the size is limited to
            // what is left.
            return static_cast<uint32_t>(std::min<int64_t>(head.size, file_->size() - position));
        }
        position += head.size + head.size % 2;
    }
    position = -1;
    return 0;
}

int CWave::Load(const std::string& path) {
    if (!Open(path)) return 0;
    // Close sets data_size_ to 0 and drops loaded data, so both are kept in locals and stored
    // after it.
    const uint32_t size = data_size_;
    std::unique_ptr<unsigned char[]> data(new (std::nothrow) unsigned char[size]);
    const bool whole = data && file_->read_at(data_offset_, data.get(), size) == size;
    Close();
    if (!whole) return 0;
    loaded_ = std::move(data);
    data_size_ = size;
    return 1;
}

// Works after Load only. The pointer holds until the next Close, Create, Open or Load.
const unsigned char* CWave::GetAt(int32_t offset) const {
    return loaded_ && offset >= 0 && static_cast<uint32_t>(offset) < data_size_ ? &loaded_[offset]
                                                                                : nullptr;
}

int CWave::GetAt(uint32_t offset, unsigned char* bytes, uint32_t* length) const {
    // The length is 0 from here on, so a refused call reports no bytes. With 1000 bytes of data,
    // asking for 200 at offset 900 reads 100.
    const uint32_t wanted = std::exchange(*length, 0);
    if (!file_ || writing_ || offset >= data_size_) return 0;
    *length = static_cast<uint32_t>(
        file_->read_at(data_offset_ + offset, bytes, std::min(wanted, data_size_ - offset)));
    return *length > 0;
}

void CWave::Close() {
    if (writing_) {
        // Cuts off what a failed write has left.
        file_->resize(data_offset_ + data_size_);
        // Must come before the file is released and the size is cleared, since the head takes its
        // sizes from data_size_.
        write_head();
    }
    writing_ = false;
    file_.reset();
    loaded_.reset();
    data_size_ = 0;
}

}  // namespace zn
