#include "platform/board/inputs/streams/opening.h"

#include <dlfcn.h>
#include <sys/stat.h>

#include <algorithm>
#include <map>
#include <span>
#include <string_view>
#include <vector>

#include "platform/board/camera_protocols.h"
#include "platform/board/inputs/streams/track.h"
#include "platform/machine/host_lookup.h"

extern "C" {
#include <libavdevice/version_major.h>
}

namespace platform::board {
namespace {

const AVInputFormat* device_format() {
    static const AVInputFormat* const format = [] {
        void* library = dlopen("libavdevice.so." AV_STRINGIFY(LIBAVDEVICE_VERSION_MAJOR), RTLD_NOW);
        void* register_all = library ? dlsym(library, "avdevice_register_all") : nullptr;
        if (register_all) reinterpret_cast<void (*)()>(register_all)();
        return av_find_input_format("v4l2");
    }();
    return format;
}

// The protocols that a network stream may use, also through a redirection or a play list.
std::string network_protocols() {
    std::string list = "tls,crypto";
    for (const CameraProtocol& protocol : kCameraProtocols)
        list += ',' + std::string(protocol.name);
    return list;
}

std::string host_of(std::string_view address) {
    address.remove_prefix(address.find("://") + 3);
    address = address.substr(0, address.find_first_of("/?#"));
    address.remove_prefix(address.rfind('@') + 1);
    const bool number = address.starts_with('[');
    return std::string(address.substr(number, address.find(number ? ']' : ':') - number));
}

std::string with_plain_host(std::string address) {
    const std::string host = host_of(address);
    const size_t end = address.find_first_of("/?#", address.find("://") + 3);
    return address.replace(address.rfind(host, end), host.size(), plain_host(host));
}

// Looks up the camera's host before libavformat does, because nothing could interrupt libavformat's
// own search. After this one, that search is short.
int find_host(const Source& source, const AVIOInterruptCB& interrupt) {
    const std::string host = host_of(source.address);
    if (host.empty()) return 0;
    const auto is_left = [&] { return interrupt.callback(interrupt.opaque) != 0; };
    const int error = look_up_host(host, is_left).error;
    return error == 0 ? 0 : error == EAI_AGAIN ? kNoNameServer : kNoHost;
}

int open_format(const Source& source, const AVIOInterruptCB& interrupt,
                AvOwned<AVFormatContext>& opened) {
    const bool device = source.kind == Source::Kind::kDevice;
    const bool network = source.kind == Source::Kind::kNetwork;
    struct stat info;
    if (!network && stat(source.address.c_str(), &info) != 0) return AVERROR(errno);
    // Opening a pipe could wait for ever.
    if (!network && !(device ? S_ISCHR(info.st_mode) : S_ISREG(info.st_mode))) {
        return AVERROR_INVALIDDATA;
    }
    if (device && !device_format()) return AVERROR_DEMUXER_NOT_FOUND;
    if (const int error = network ? find_host(source, interrupt) : 0) return error;

    AVFormatContext* format = avformat_alloc_context();
    if (!format) return AVERROR(ENOMEM);
    format->interrupt_callback = interrupt;
    format->max_analyze_duration = AV_TIME_BASE;
    format->fps_probe_size = 0;
    if (device) format->flags |= AVFMT_FLAG_NONBLOCK;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", network ? network_protocols().c_str() : "file", 0);
    av_dict_set(&options, "rtsp_flags", "prefer_tcp", 0);
    // Room for a large picture, which comes all at once by UDP.
    av_dict_set_int(&options, "buffer_size", 4 << 20, 0);
    const std::string address = network ? with_plain_host(source.address) : source.address;
    const int error =
        avformat_open_input(&format, address.c_str(), device ? device_format() : nullptr, &options);
    av_dict_free(&options);
    opened.reset(format);
    return error;
}

// Finds out what the source sends. This decodes the first pictures, so it needs the limit on their
// size, too.
int find_streams(AVFormatContext* format) {
    std::vector<AVDictionary*> options(format->nb_streams);
    for (AVDictionary*& each : options) av_dict_set_int(&each, "max_pixels", kMostPixels, 0);
    const int error = avformat_find_stream_info(format, options.data());
    for (AVDictionary*& each : options) av_dict_free(&each);
    return error;
}

// Whether the source itself says what it sends, as devices do, and cameras by RTSP. Then we do
// without find_streams, which waits for the first seven pictures: some cameras send only one in
// several seconds.
bool is_described(const AVFormatContext& format) {
    const std::string_view name = format.iformat->name;
    const std::span streams(format.streams, format.nb_streams);
    return (name == "rtsp" || name.starts_with("video4linux2")) &&
           std::ranges::any_of(streams, [](const AVStream* stream) {
               return stream->codecpar->codec_type == AVMEDIA_TYPE_VIDEO &&
                      stream->codecpar->codec_id != AV_CODEC_ID_NONE;
           });
}

}  // namespace

int open_source(const Source& source, const AVIOInterruptCB& interrupt,
                AvOwned<AVFormatContext>& format) {
    const int error = open_format(source, interrupt, format);
    return error < 0 || is_described(*format) ? error : find_streams(format.get());
}

std::string reason_for(int error) {
    static const std::map<int, const char*> reasons = {
        {AVERROR_EXIT, "it does not answer"},
        {AVERROR_EOF, "the stream has ended"},
        {AVERROR_STREAM_NOT_FOUND, "it has no pictures"},
        {AVERROR_INVALIDDATA,
         "what it sends is no stream that this PC knows. Try another address of the camera, or "
         "H.264 in its settings"},
        {kTooLarge, "its pictures are too large"},
        {AVERROR(EACCES),
         "the recorder's user may not read it. For a camera of this PC, add him to the group "
         "\"video\" and restart the PC"},
        {kNoThread, "too many programs run on this PC. End some"},
        {kNoNameServer, "no name server answers. Check the network of this PC"},
        {kNoHost,
         "the host in its address is not found. Check that name, and whether the camera is on"},
        {AVERROR_HTTP_UNAUTHORIZED, "it refuses the user or the password"},
        {AVERROR_HTTP_FORBIDDEN, "it does not let this user in"},
        {AVERROR_HTTP_NOT_FOUND, "it has no stream of this name. Check the end of its address"},
        {AVERROR_HTTP_OTHER_4XX, "it refuses, perhaps because others watch it"},
        {AVERROR_HTTP_SERVER_ERROR, "it refuses, perhaps because others watch it"}};
    if (const auto known = reasons.find(error); known != reasons.end()) return known->second;
    char text[AV_ERROR_MAX_STRING_SIZE];
    return av_make_error_string(text, sizeof text, error);
}

}  // namespace platform::board
