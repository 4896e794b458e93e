// The forward transform, written once for all processors: forward_dct.cpp includes it for each kind
// of vector register, with the operations that such a register has. `Row` holds a row of kBlocks
// blocks side by side, and each block is worked on by itself.

// Half the cosine of n pi / 16, times 2^16. The first number is not used.
constexpr int16_t kCosine[8] = {0, 32138, 30274, 27246, 23170, 18205, 12540, 6393};

[[gnu::always_inline]] inline Row times(Row value, int n) { return times_high(value, kCosine[n]); }

// Each product is rounded down, by a half on average. The constant at the end of a line, such as
// "+ 1", makes up for this.
[[gnu::always_inline]] inline void transform_columns(Row (&x)[8]) {
    const Row s0 = x[0] + x[7], d0 = x[0] - x[7], s1 = x[1] + x[6], d1 = x[1] - x[6];
    const Row s2 = x[2] + x[5], d2 = x[2] - x[5], s3 = x[3] + x[4], d3 = x[3] - x[4];
    const Row a = s0 + s3, b = s1 + s2, c = s0 - s3, d = s1 - s2;
    x[0] = times(a, 4) + times(b, 4) + 1;
    x[4] = times(a, 4) - times(b, 4);
    x[2] = times(c, 2) + times(d, 6) + 1;
    x[6] = times(c, 6) - times(d, 2);
    x[1] = times(d0, 1) + times(d1, 3) + times(d2, 5) + times(d3, 7) + 2;
    x[3] = times(d0, 3) - times(d1, 7) - times(d2, 1) - times(d3, 5) - 1;
    x[5] = times(d0, 5) - times(d1, 1) + times(d2, 7) + times(d3, 3) + 1;
    x[7] = times(d0, 7) - times(d1, 5) + times(d2, 3) - times(d3, 1);
}

[[gnu::always_inline]] inline void transpose(Row (&x)[8]) {
    Row a[8], b[8];
    for (int i = 0; i < 8; i += 2) {
        a[i] = low16(x[i], x[i + 1]);
        a[i + 1] = high16(x[i], x[i + 1]);
    }
    for (int i = 0; i < 8; i += 4) {
        b[i] = low32(a[i], a[i + 2]);
        b[i + 1] = high32(a[i], a[i + 2]);
        b[i + 2] = low32(a[i + 1], a[i + 3]);
        b[i + 3] = high32(a[i + 1], a[i + 3]);
    }
    for (int i = 0; i < 4; ++i) {
        x[2 * i] = low64(b[i], b[i + 4]);
        x[2 * i + 1] = high64(b[i], b[i + 4]);
    }
}

// Measures how much each block differs from its prediction, by the two numbers that forward_dct.h
// describes. `transform` compares them with its limits `squares` and `sum`.
[[gnu::always_inline]] inline Sums weigh(const Row (&x)[8]) {
    const Row one = Row{} + 1;
    const auto sums = [&](int y) {
        return packed(products(x[y] + x[y + 1], one), products(x[y + 2] + x[y + 3], one));
    };
    const Row upper = sums(0), lower = sums(4);
    Sums fine = {};
    for (const Row& row : x) fine += products(row, row);
    const Row squares = Row(products(upper, upper) + products(lower, lower) + fine / 4);
    const Row sum = Row(products(upper + lower, one));
    const Row halves = Row(Sums(low32(squares, sum)) + Sums(high32(squares, sum)));
    return Sums(low64(halves, halves)) + Sums(high64(halves, halves));
}

int transform(const Samples<const uint8_t>& macroblock, const Samples<const uint8_t>& prediction,
              int squares, int sum, Coefficients (&out)[6]) {
    const Sums limits = Sums(low32(Row(Sums{} + squares), Row(Sums{} + sum)));
    int changed = 0;
#pragma GCC unroll 6  // makes `i` a constant, so that load() has no branches
    for (int i = 0; i < 6; i += kBlocks) {
        Row x[8];
        for (int y = 0; y < 8; ++y) x[y] = load(macroblock, i, y) - load(prediction, i, y);
        const Sums weight = weigh(x);
        const uint32_t bytes = byte_mask(Row((weight >= limits) | (-weight >= limits)));
        changed <<= kBlocks;
        if (!bytes) continue;
        for (Row& row : x) row *= 8;
        transform_columns(x);
        transpose(x);
        transform_columns(x);
        transpose(x);
        for (int block = 0; block < kBlocks; ++block) {
            changed |= (bytes >> 16 * block & 0xFFFF ? 1 : 0) << (kBlocks - 1 - block);
            for (int y = 0; y < 8; ++y)
                memcpy(out[i + block].values + 8 * y, reinterpret_cast<int16_t*>(&x[y]) + 8 * block,
                       8 * sizeof(int16_t));
        }
    }
    return changed;
}
