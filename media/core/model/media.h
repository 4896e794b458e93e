// Where frames come from and where they go: the bases of all media sources and storages.
#pragma once

#include <atomic>

#include "common/ids/guid.h"
#include "common/text/zn_string.h"
#include "media/records/media_info.h"
#include "media/records/stream_header.h"

namespace zn {

// What a media object is and where: the flags of MdLoc.
enum MediaFlags : uint32_t {
    kMediaPackage = 0x1000,  // for this and the next two, client/media makes the sources
    kMediaBackupDatabase = 0x2000,
    kMediaStandAlone = 0x4000,
    kMediaLive = 0x10000,
    kMediaQuery = 0x20000,
    kMediaBackup = 0x40000,
    kMediaAdvancedQuery = 0x80000,
    kMediaLocal = 0x100000,   // the recorder on this PC
    kMediaRemote = 0x200000,  // a recorder over TCP
    kMediaSource = 0x10000000,
    kMediaStorage = 0x20000000,
    kMediaPlaceholder = 0x40000000,
};

// Kinds of sessions with a recorder.
enum shstype : uint32_t {
    kShsNone = 0,
    kShsLive = 1,
    kShsQuery = 2,
    kShsBackup = 3,
    kShsAdvQuery = 4
};

// The session kind that a media object's flags ask for.
shstype session_kind(uint32_t flags);

class Media {
 public:
    virtual ~Media() = default;
    virtual void SetAttr(uint32_t flags) { flags_ = flags; }
    virtual uint32_t GetAttr() { return flags_; }
    // The passport is what a recorder gave at the login. The source shows it when it connects.
    virtual void SetPassport(const ZNGUID* passport) { passport_ = *passport; }
    virtual void GetPassport(ZNGUID* passport) { *passport = passport_; }

 private:
    uint32_t flags_ = 0;
    ZNGUID passport_{};
};

// A place that frames are written to.
class MdStg : public Media {};

// An outside module that a source may be bound to.
class IModuleBase;

enum ConnectionState : uint32_t { kNotConnected, kConnecting, kConnected };

// Delivers frames of up to 64 cameras. In `cameras`, bit i stands for camera i. Results are 1 and
// 0.
class MdSrc : public Media {
 public:
    virtual uint32_t State() = 0;  // ConnectionState
    virtual int Connect(ZNGUID passport, int64_t timeout_ms) = 0;
    virtual void Close() = 0;
    virtual int QueryInfo(MEDINFO* info) = 0;
    virtual int QueryStreamFmt(int32_t stream, STREAMFMT* format) = 0;
    virtual int Query(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                      int32_t extra) = 0;
    virtual int Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                      int32_t extra) = 0;
    virtual int StartAudio(uint64_t channels) = 0;
    virtual int Stop(uint64_t cameras) = 0;
    virtual int StopAudio(uint64_t channels) = 0;
    virtual int Pause(uint64_t cameras) = 0;
    virtual int Step(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int step,
                     int32_t extra) = 0;
    virtual int GoTo(uint64_t cameras, int64_t time, int64_t other_time, int, int) = 0;

    // Waits a short while for frames, and sets how many there are. A frame that GetStream has given
    // stays in place until ReleaseStream.
    virtual int WaitStream(int& count) = 0;
    virtual int GetStream(int index, int32_t& stream, STREAMHDR*& header) = 0;
    virtual void ReleaseStream(int index) = 0;
    virtual void EmptyStream() = 0;
    // Whether the recorder is gone. A remote source says so only once all received frames were
    // taken.
    virtual bool IsCutOff() { return false; }

    // How many frames a remote source may hold before it stops reading ahead. Other sources ignore
    // this number.
    virtual int GetMaxStreamCount() { return max_stream_count_; }
    virtual void SetMaxStreamCount(int count) { max_stream_count_ = count; }

    virtual uint64_t GetStartCbit() { return started_; }
    virtual uint64_t GetPauseCbit() = 0;
    // For a source with an end, such as a package.
    virtual uint32_t GetTotalFrame() = 0;
    virtual uint32_t GetCurFrame() = 0;
    virtual uint32_t SetCurFrame(int frame) = 0;
    virtual int64_t SetPlayTime(int64_t time) = 0;

    virtual void SetSvrType(uint32_t type) = 0;  // the kind of recorder behind it
    virtual uint32_t GetSvrType() = 0;
    virtual void SetModuleBase(IModuleBase*) {}

 protected:
    // Set by one thread, read by another.
    std::atomic<uint64_t> started_ = 0;
    std::atomic<int> max_stream_count_ = 200;
    uint32_t total_frames_ = 0;
    uint32_t frame_ = 0;
    uint32_t frame_word_ = 0;
    int64_t play_time_ = 0;
};

// The base of sources without an end, such as those of recorders. The functions about places in a
// source have no meaning there, and return stored values.
class EndlessSource : public MdSrc {
 public:
    uint64_t GetPauseCbit() override { return started_; }
    uint32_t GetTotalFrame() override { return total_frames_; }
    uint32_t GetCurFrame() override { return frame_; }
    uint32_t SetCurFrame(int) override { return frame_word_; }
    int64_t SetPlayTime(int64_t) override { return play_time_; }
    void SetSvrType(uint32_t type) override { server_type_ = type; }
    uint32_t GetSvrType() override { return server_type_; }

 protected:
    std::atomic<uint32_t> server_type_ = 0;
};

}  // namespace zn
