// Reads the last hundred of 100,000 records, compared with reading the whole file; and writes one
// record, compared with opening and closing a file.
#include "common/log/event_log.h"

#include <benchmark/benchmark.h>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/time/utime.h"

namespace zn {
namespace {

constexpr char16_t kFolder[] = u"C:\\bench";
constexpr char16_t kFile[] = u"C:\\bench\\znsvr_2007_10_01.log";
constexpr int kRecords = 100'000;

void make_log() {
    std::u16string text = u"\uFEFF";
    for (int i = 0; i < kRecords; ++i) {
        text += platform::format(
            u"<item date=\"2007/10/01\" time=\"%02d:%02d:%02d\" level=\"normal\" type=\"network\" "
            u"contents=\"Client Connected from 192.168.0.%d\"/>\r\n",
            i / 5000, i / 100 % 60, i % 60, i % 256);
    }
    fs_mak_dir(kFolder);
    fs_replace_file(kFile, text.data(), text.size() * 2);
}

void BM_ReadFile(benchmark::State& state) {
    make_log();
    for (auto _ : state) {
        FileIO file;
        file.Open(kFile, kFileRead);
        auto bytes = std::make_unique_for_overwrite<char[]>(file.GetFileSize32());
        benchmark::DoNotOptimize(file.Read(bytes.get(), file.GetFileSize32()));
    }
}
BENCHMARK(BM_ReadFile)->Unit(benchmark::kMillisecond);

void BM_LastHundred(benchmark::State& state) {
    make_log();
    ZnLog log;
    log.SetDir(kFolder);
    const SYSTEMTIME day = {2007, 10, 0, 1, 12, 0, 0, 0};
    utime noon;
    localstm_to_utime(day, noon, 1);
    for (auto _ : state) {
        tagLogItem* items;
        int returned, found;
        log.in(noon - kDay, noon + kDay, 0, 0, kRecords - 100, 100, items, returned, found);
        if (returned != 100) state.SkipWithError("not found");
        for (int i = 0; i < returned; ++i) delete[] items[i].text;
        delete[] items;
    }
}
BENCHMARK(BM_LastHundred)->Unit(benchmark::kMillisecond);

void BM_OpenAndClose(benchmark::State& state) {
    make_log();
    for (auto _ : state) {
        FileIO file;
        file.Open(kFile, kFileWrite | kFileShareRead | kFileShareWrite | kFileShareDelete);
    }
}
BENCHMARK(BM_OpenAndClose)->Unit(benchmark::kMicrosecond);

void BM_WriteRecord(benchmark::State& state) {
    ZnLog log;
    log.SetDir(u"C:\\bench2");
    for (auto _ : state) {
        log.out(kLogNormal, kLogNetwork, u"%s from %d.%d.%d.%d", u"Client Connected", 10, 0, 0, 1);
    }
}
BENCHMARK(BM_WriteRecord)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zn
