// Wave files with plain samples. Paths are suite paths ("C:\a.wav"), in UTF-8.
//
//     0  "RIFF"     4  length of the file - 8
//     8  "WAVEfmt " 16  length of the format (16)
//    20  the format
//    36  "data"    40  length of the samples
//    44  the samples
//
// Files with other chunks are read too. Closing the file writes the lengths at 4 and 40.
#pragma once

#include <memory>
#include <string>

#include "platform/files/file.h"

namespace zn {

struct pcmwaveformat_tag {
    uint16_t format_tag;  // 1 for plain samples
    uint16_t channels;
    uint32_t samples_per_second;
    uint32_t bytes_per_second;
    uint16_t block_align;
    uint16_t bits_per_sample;
};
static_assert(sizeof(pcmwaveformat_tag) == 16);

// Results are 1 and 0. Create, Open and Load close the file that was open before.
class CWave {
 public:
    CWave() = default;
    virtual ~CWave();
    CWave(const CWave&) = delete;
    CWave& operator=(const CWave&) = delete;

    int Create(const std::string& path, int format_tag, int channels, int samples_per_second,
               int bits_per_sample);
    // Appends all of it or nothing.
    int WriteWave(const unsigned char* bytes, uint32_t count);

    int Open(const std::string& path);
    // Opens the file, keeps its samples in memory and closes it.
    int Load(const std::string& path);
    // Null for an offset outside the samples, and when no samples are loaded.
    const unsigned char* GetAt(int32_t offset) const;
    // Reads from the open file. `length` is the room at `bytes`, and becomes what was read.
    int GetAt(uint32_t offset, unsigned char* bytes, uint32_t* length) const;

    const pcmwaveformat_tag& GetWaveFormat() const { return format_; }
    uint32_t GetDataSize() const { return data_size_; }
    void Close();

 private:
    bool write_head();
    bool read_head();
    uint32_t find_chunk(const char* name, int64_t& position) const;

    std::unique_ptr<platform::File> file_;
    bool writing_ = false;
    pcmwaveformat_tag format_{};
    int64_t data_offset_ = 0;
    uint32_t data_size_ = 0;
    std::unique_ptr<unsigned char[]> loaded_;
};

}  // namespace zn
