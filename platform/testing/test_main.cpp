#include <gtest/gtest.h>

#include "platform/testing/test_aid.h"

int main(int argc, char** argv) {
    return zntest::run_program(argc, argv, [](int count, char** arguments) {
        testing::InitGoogleTest(&count, arguments);
        return RUN_ALL_TESTS();
    });
}
