#include "tests/backups/playing.h"

#include "client/session/test_peer.h"
#include "platform/board/inputs/streams/libav.h"
#include "platform/files/paths.h"

namespace zntest {

using platform::board::AvOwned;

std::vector<TakenBlock> take_all(MdSrc& source) {
    std::vector<TakenBlock> blocks;
    EXPECT_TRUE(eventually([&] {
        int count = 0;
        source.WaitStream(count);
        int32_t camera;
        STREAMHDR* header;
        for (int i = 0; i < count && source.GetStream(i, camera, header); ++i) {
            const auto* data = reinterpret_cast<const char*>(header + 1);
            blocks.push_back({camera, *header, {data, data + header->data_length}});
        }
        return !blocks.empty() && blocks.back().header.state == kStrmLast;
    }));
    return blocks;
}

PlayedAvi play_avi(const std::u16string& path) {
    AVFormatContext* opened = nullptr;
    if (avformat_open_input(&opened, platform::find_path(path).c_str(), nullptr, nullptr) < 0)
        return {};
    const AvOwned<AVFormatContext> file(opened);
    const AVCodecParameters* pictures = file->streams[0]->codecpar;
    const AVCodec* codec = avcodec_find_decoder(pictures->codec_id);
    const AvOwned<AVCodecContext> decoder(avcodec_alloc_context3(codec));
    avcodec_parameters_to_context(decoder.get(), pictures);
    EXPECT_EQ(avcodec_open2(decoder.get(), codec, nullptr), 0);

    PlayedAvi played;
    played.compressor.assign(reinterpret_cast<const char*>(&pictures->codec_tag), 4);
    played.size = {pictures->width, pictures->height};
    const AvOwned<AVPacket> packet(av_packet_alloc());
    const AvOwned<AVFrame> frame(av_frame_alloc());
    for (; av_read_frame(file.get(), packet.get()) >= 0; av_packet_unref(packet.get())) {
        if (packet->stream_index == 1) {
            played.sound.append(reinterpret_cast<const char*>(packet->data), packet->size);
        } else if (packet->size && avcodec_send_packet(decoder.get(), packet.get()) == 0 &&
                   avcodec_receive_frame(decoder.get(), frame.get()) == 0) {
            played.positions.push_back(
                av_rescale_q(packet->dts, file->streams[0]->time_base, {1, 1000}));
            played.brightness.push_back(
                frame->data[0][frame->linesize[0] * frame->height / 2 + frame->width / 2]);
        }
    }
    return played;
}

}  // namespace zntest
