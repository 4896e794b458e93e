// Measures how long it takes to read a settings file into its record and to write it back, as a
// recorder does whenever a console saves.
#include <benchmark/benchmark.h>

#include "config/records/cameras.h"
#include "config/setup_manager.h"
#include "config/types/setup_table.h"

namespace zn {
namespace {

// Works in memory: reads a record of 32 cameras with all their items from the bytes of a settings
// file, and writes it to new bytes.
void read_and_write(benchmark::State& state) {
    const int type = state.range(0);
    SetupManager manager;
    void* record = new char[manager.GetTypeSize(type)]();
    find_setup_row(type)->set_defaults(record);
    uint8_t* image;
    uint32_t length;
    manager.SaveToMemory(record, type, image, length);
    for (auto _ : state) {
        manager.LoadFromMemory(record, type, image, length);
        delete[] image;
        manager.SaveToMemory(record, type, image, length);
    }
    state.SetBytesProcessed(state.iterations() * length);
    delete[] image;
    manager.RemSetupData(record, type);
}
BENCHMARK(read_and_write)
    ->ArgName("type")
    ->Arg(kSetupCamera)
    ->Arg(kSetupRecordSchedule)
    ->Arg(kSetupMotion)
    ->Arg(kSetupPresetTour)
    ->Unit(benchmark::kMillisecond);

// The same with the file on the disk, which is flushed each time.
void load_and_save(benchmark::State& state) {
    SetupManager::SetRepositoryName(u"C:\\bench");
    SetupManager manager;
    cfgSET_CAMERA cameras;
    for (auto _ : state) {
        manager.Load(&cameras, kSetupCamera, 1);
        manager.Save(&cameras, kSetupCamera);
    }
}
BENCHMARK(load_and_save)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zn
