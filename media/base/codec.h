// The base classes of codec plug-ins: decoders ("dec"), encoders ("enc") and de-interlacing filters
// ("deint"). The plug-ins derive from them; recorder and consoles know nothing else of a codec.
//
// Functions return 1 for success and 0 for failure, unless their comment says otherwise.
#pragma once

#include <map>

#include "common/plugins/plugin.h"

namespace zn {

// Numbered settings with defaults, which a plug-in declares in its constructor. A number without a
// default cannot be set.
class Codec : public Plugin {
 public:
    virtual int SetVal(int number, int value);
    virtual int GetVal(int number, int& value) const;  // the default while none was set
    virtual int ResetVal(int number) = 0;
    virtual int ResetAllVal();
    int GetDefVal(int number, int& value) const;

    virtual int ReservedA() = 0;
    virtual void SetParam(int16_t value) = 0;
    // The kind of the last block: 1 key frame, 2 and 3 frames that depend on others, 0 when the
    // codec does not know it.
    virtual int16_t GetFrameType() const = 0;

 protected:
    explicit Codec(int highest_number) : highest_number_(highest_number) {}
    void SetDefVal(int number, int value) { defaults_[number] = value; }
    virtual int has_caps_by_vi(int number) const;

 private:
    const int highest_number_;
    std::map<int, int> defaults_, values_;
};

class Decoder : public Codec {
 public:
    // Value 0: the pixel format of a video decoder's pictures.
    static constexpr int kPixelFormat = 0;

    void GetBaseClassName(ZnStringW& name) const override { name = u"Decoder"; }
    // Create and Destroy keep the values that were set.
    virtual int Create();
    virtual int Destroy();
    int ResetVal(int number) override;

    // Decodes one block. For video, `resolution` comes with the code from the stream header and
    // receives the code of the decoded picture; `picture`, when not null, receives the output. For
    // sound, both are null.
    virtual int Decode(const uint8_t* data, int32_t length, uint16_t* resolution,
                       uint8_t** picture) = 0;
    // The picture or sound of the last block, null when there is no picture. `size` may be null; it
    // receives the length of sound in bytes, which may be 0. A picture's length follows from its
    // resolution and pixel format.
    virtual uint8_t* GetOutput(int32_t* size) = 0;

 protected:
    Decoder() : Codec(3) {}
};

class Encoder : public Codec {
 public:
    // Numbers of values, of which the recorder sets kUFirst and kQuality. The planes of a source
    // picture are in the order Y, V, U, or with kUFirst in the order Y, U, V.
    static constexpr int kUFirst = 0, kQuality = 2, kChannels = 6, kSampleRate = 7, kSampleBits = 8;

    void GetBaseClassName(ZnStringW& name) const override { name = u"Encoder"; }
    // Sets every value back to its default. Fails for the resolution code 0.
    virtual int Create(uint16_t resolution);
    virtual int Destroy();
    virtual uint16_t GetVidRslFmt() const { return resolution_; }  // 0 while not created
    int ResetVal(int number) override;

    virtual int ReservedB() = 0;
    // Encodes one picture or sound block into `out`. Video: `argument` 1 asks for a key frame, and
    // the result is the number of bytes, negative on failure. Sound: `argument` is the number of
    // source bytes, at most 32,767, and the result is the number of bits, 0 on failure.
    virtual int Encode(const uint8_t* source, uint8_t* out, int argument) = 0;

 protected:
    Encoder() : Codec(8) {}
    int width() const { return width_; }
    int height() const { return height_; }

 private:
    uint16_t resolution_ = 0;
    int width_ = 0, height_ = 0;
};

class DeintFilter : public Plugin {
 public:
    // A picture to de-interlace in place.
    struct tagField {
        uint8_t* picture;
        int32_t width, height;
        int32_t stride;  // bytes of a luma row
        uint16_t pixel_format;
        int32_t mode;  // the displays pass 3
    };

    void GetBaseClassName(ZnStringW& name) const override { name = u"DeintFilter"; }
    virtual int Create();
    virtual void Destroy() {}
    virtual int Deinterlacing(tagField*) { return 0; }
};

}  // namespace zn
