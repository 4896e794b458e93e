#include <benchmark/benchmark.h>

#include "platform/testing/test_aid.h"

int main(int argc, char** argv) {
    return zntest::run_program(argc, argv, [](int count, char** arguments) {
        benchmark::Initialize(&count, arguments);
        if (benchmark::ReportUnrecognizedArguments(count, arguments)) return 1;
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}
