#include "client/media/decoding/decoder_loading.h"

#include "common/program/module_path.h"
#include "services/runtime/codec_loading.h"

namespace zn {

bool ensure_decoder(std::unique_ptr<Decoder>& decoder, const ZNGUID& codec) {
    if (decoder && decoder->GetTypeId() == codec) return true;
    ZnStringW folder;
    GetWorkingDir(folder);
    folder += u"\\codec";
    decoder.reset(znafLoadDecoder(folder.c_str(), &codec));
    if (decoder && !decoder->Create()) decoder.reset();
    return decoder != nullptr;
}

}  // namespace zn
