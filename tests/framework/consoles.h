// Runs znconsole on the test's PC, and follows what its instances tell.
#pragma once

#include <gmock/gmock.h>

#include "platform/desktop/driver/testing/driver.h"
#include "services/identity/app_id.h"
#include "tests/framework/console/orders.h"

namespace zntest {

std::string read_file(const std::string& path);
void write_file(const std::string& path, const std::string& text);
std::string in_program_folder(const std::string& name);

class Console : public Driver {
 public:
    explicit Console(zn::ZnApp application, const Words& settings = {})
        : Driver("znconsole", {std::to_string(application)}, settings), application_(application) {}

    // Does not wait until the console has done it.
    void order(Order order, zn::ZnApp other = zn::kAppNone);
    void terminate() const;  // SIGTERM

 private:
    const zn::ZnApp application_;
};

class Consoles : public testing::Test {
 protected:
    Consoles();

    // Waits for this line after the last one that was heard.
    testing::AssertionResult hear(const std::string& line);
    static int times_told(const std::string& line);

 private:
    size_t heard_ = 0;
};

}  // namespace zntest
