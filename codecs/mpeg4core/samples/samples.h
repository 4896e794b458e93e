// Where the samples of a picture or of one macroblock stand.
#pragma once

#include <type_traits>

namespace zn::mpeg4 {

template <class Byte>
struct Samples {
    Byte* planes[3];  // Y, U, V
    int luma_stride, chroma_stride;

    Samples macroblock(int column, int row) const {
        const int chroma = 8 * (row * chroma_stride + column);
        return {
            {planes[0] + 16 * (row * luma_stride + column), planes[1] + chroma, planes[2] + chroma},
            luma_stride,
            chroma_stride};
    }
    struct BlockPlace {
        Byte* samples;
        int stride;
    };
    // A block of a macroblock: 0 to 3 are luma.
    BlockPlace block(int i) const {
        if (i >= 4) return {planes[i - 3], chroma_stride};
        return {planes[0] + i / 2 * 8 * luma_stride + i % 2 * 8, luma_stride};
    }
    // Has the processor fetch a piece of this row of macroblocks ahead of time: 256 bytes of luma
    // and 64 of each chroma plane. This is not the macroblock at `column`: the pieces for columns
    // 0, 1, 2 ... simply follow each other in memory. So the calls for all columns fetch nearly the
    // whole row.
    //
    // With many cameras the picture is no longer in the cache, and the processor cannot foresee a
    // walk along sixteen rows of samples at once. Always inlined: otherwise the compiler takes this
    // for a function without effect and drops it.
    [[gnu::always_inline]] void prefetch(int column, int row) const {
        constexpr int kCacheLine = 64;
        const Byte* const luma = planes[0] + 16 * (row * luma_stride + 16 * column);
        for (int i = 0; i < 16 * 16; i += kCacheLine) __builtin_prefetch(luma + i);
        for (const int i : {1, 2})
            __builtin_prefetch(planes[i] + 8 * (row * chroma_stride + 8 * column));
    }
    operator Samples<const Byte>() const
    requires(!std::is_const_v<Byte>)
    {
        return {{planes[0], planes[1], planes[2]}, luma_stride, chroma_stride};
    }
};

}  // namespace zn::mpeg4
