#include "app/common/application/win_app_cmn.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "common/files/fs.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

// Exits with 10 * customer + edition, as read from the descriptor in its argument.
const zntest::Part described("described", [](zntest::Channel&) {
    const std::filesystem::path res = platform::native_path(platform::kProgramFolder) + "/res";
    std::filesystem::remove(res);  // only the link, not the folder that it leads to
    std::filesystem::create_directories(res / "kro");
    const std::u16string text =
        u"\xFEFF"
        uR"(<?xml version="1.0" encoding="UNICODE"?>)" +
        platform::to_utf16(zntest::part_arguments()[0]);
    fs_replace_file(u"res\\kro\\znres_kro_oem_desc.xml", text.data(), 2 * text.size());
    const WinAppCmn app(0, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppWatch);
    return static_cast<int>(10 * GetZnOem() + GetZnEdt());
});

TEST(WinAppCmn, TakesCustomerAndEditionFromTheDescriptor) {
    const std::pair<const char*, int> cases[] = {
        {R"(<znres><oem name="PIM" edition="full"/></znres>)", 10 * kOemPim + 2},
        {R"(<znres><oem name="nobody" edition="lite"/></znres>)", 10 * kOemKro},
        {"<znres/>", 10 * kOemKro},
    };
    for (const auto& [text, identity] : cases) {
        const zntest::TempFolder root;
        EXPECT_EQ(zntest::Process("described", {text}, root.path()).wait(), identity) << text;
    }
}

}  // namespace
}  // namespace zn
