// Compares the file layer with bare system calls on the same files.
#include <benchmark/benchmark.h>
#include <fcntl.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

constexpr char16_t kPath[] = u"C:\\bench\\recording.tbl";
constexpr uint32_t kShared = kFileShareRead | kFileShareWrite;
char block[4096];

std::string made_file() {
    fs_mak_dir(u"C:\\bench");
    FileIO file;
    file.Open(kPath, kFileWrite | kFileCreateAlways);
    file.SetFileSize64(1 << 20);
    return platform::native_path(kPath);
}

void open_bare(benchmark::State& state) {
    const std::string path = made_file();
    for (auto _ : state) close(open(path.c_str(), O_RDWR));
}
BENCHMARK(open_bare);

void open_file(benchmark::State& state) {
    made_file();
    FileIO file;
    for (auto _ : state) file.Open(kPath, kFileRead | kFileWrite | kShared);
}
BENCHMARK(open_file);

void write_bare(benchmark::State& state) {
    const int fd = open(made_file().c_str(), O_RDWR);
    int64_t place = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(pwrite(fd, block, sizeof block, place & 0xFFFFF));
        place += sizeof block;
    }
    close(fd);
}
BENCHMARK(write_bare);

void write_file(benchmark::State& state) {
    made_file();
    FileIO file;
    file.Open(kPath, kFileRead | kFileWrite | kShared);
    int64_t place = 0;
    for (auto _ : state) {
        file.WriteAt(place & 0xFFFFF, block, sizeof block);
        place += sizeof block;
    }
}
BENCHMARK(write_file);

void append_bare(benchmark::State& state) {
    const int fd = open(made_file().c_str(), O_RDWR);
    int64_t place = 0;
    for (auto _ : state) {
        if (place % (64 << 20) == 0 && ftruncate(fd, place = 0)) return;
        benchmark::DoNotOptimize(pwrite(fd, block, sizeof block, place));
        place += sizeof block;
    }
    close(fd);
}
BENCHMARK(append_bare);

void append_file(benchmark::State& state) {
    made_file();
    FileIO file;
    file.Open(kPath, kFileRead | kFileWrite | kShared);
    int64_t place = 0;
    for (auto _ : state) {
        if (place % (64 << 20) == 0) file.SetFileSize64(place = 0);
        file.WriteAt(place, block, sizeof block);
        place += sizeof block;
    }
}
BENCHMARK(append_file);

void space_bare(benchmark::State& state) {
    const std::string folder = platform::native_path(u"C:\\");
    struct statvfs disk;
    for (auto _ : state) statvfs(folder.c_str(), &disk);
}
BENCHMARK(space_bare);

void space_of_limited_drive(benchmark::State& state) {
    platform::Drive drive = *platform::find_drive('C');
    drive.limit = uint64_t{1} << 40;
    platform::set_drive(drive);
    for (auto _ : state) benchmark::DoNotOptimize(platform::drive_space('C'));
}
BENCHMARK(space_of_limited_drive);

}  // namespace
}  // namespace zn
