#include "common/disks/hdd_smart.h"

#include <gtest/gtest.h>

#include <cstring>
#include <filesystem>
#include <fstream>

#include "platform/files/root.h"

namespace zn {
namespace {

const std::string& disks_folder() {
    static const std::string folder = platform::root_folder() + "/disks/";
    return folder;
}

template <class Record>
void record(const std::string& file, const Record& content) {
    platform::Sector sector{};
    memcpy(sector.data(), &content, sizeof content);
    std::filesystem::create_directories(std::filesystem::path(disks_folder() + file).parent_path());
    std::ofstream(disks_folder() + file, std::ios::binary)
        .write(reinterpret_cast<const char*>(sector.data()), sector.size());
}

_tagSmartIDSECTOR identity(uint16_t configuration, const char* swapped_model) {
    _tagSmartIDSECTOR id{};
    id.configuration = configuration;
    memset(id.serial_number, ' ', sizeof id.serial_number);
    memcpy(id.serial_number, "214365", 6);
    memset(id.model, ' ', sizeof id.model);
    memcpy(id.model, swapped_model, strlen(swapped_model));
    return id;
}

TEST(HddSmart, ReadsTheDisksOfItsPorts) {
    record("0/0-identify", identity(0, "TS3  1 A"));
    record("0/1-identify", identity(0, "ES"));
    record("2/0-identify", identity(0x80, "removable"));
    record("3/0-identify", identity(0x40, "HT"));
    _tagSmartReadAttribute values{};
    values.entries[0] = {5, 0, 100, 90, {7}, 0};
    values.entries[3] = {194, 0, 64, 60, {36, 1}, 0};
    values.entries[29] = {200, 0, 99, 1, {}, 0};
    record("0/1-attributes", values);
    _tagSmartReadThreshold limits{};
    limits.entries[1] = {5, 36, {}};
    limits.entries[2] = {194, 0, {}};
    record("0/1-thresholds", limits);

    HddSmart smart;
    EXPECT_EQ(smart.GetHddCount(), 0u);
    EXPECT_EQ(smart.Smart_Init(16), 1);
    ASSERT_EQ(smart.GetHddCount(), 3u);
    EXPECT_EQ(smart.GetStorageInfoText(), u"ST31A 123456\r\nSE 123456\r\nTH 123456\r\n");

    _tagSmartAttribute attributes;
    EXPECT_FALSE(smart.ReadSMARTAttribute(0, &attributes));
    EXPECT_FALSE(smart.ReadSMARTAttribute(3, &attributes));
    ASSERT_TRUE(smart.ReadSMARTAttribute(1, &attributes));
    EXPECT_EQ(std::u16string(attributes.model), u"SE");
    EXPECT_EQ(attributes.values.reallocated_sectors, 100);
    EXPECT_EQ(attributes.values.temperature, 36);
    EXPECT_EQ(attributes.values.write_errors, 99);
    EXPECT_EQ(attributes.values.read_errors, 0);
    EXPECT_EQ(reinterpret_cast<uint8_t*>(&attributes)[130], 36);

    _tagSmartThreshold thresholds;
    ASSERT_TRUE(smart.ReadSMARTThreshold(1, &thresholds));
    std::filesystem::remove(disks_folder() + "0/1-thresholds");
    ASSERT_TRUE(smart.ReadSMARTThreshold(1, &thresholds)) << "they are read once";
    EXPECT_EQ(thresholds.reallocated_sectors, 36);

    std::filesystem::remove(disks_folder() + "0/requests");
    EXPECT_TRUE(smart.EnableAutoSave(1));
    std::ifstream file(disks_folder() + "0/requests", std::ios::binary);
    const std::string sent{std::istreambuf_iterator<char>(file), {}};
    const std::string expected(
        "\x1C\0\0\0SCSIDISK\x10\x27\0\0\x05\x05\x1B\0\0\0\0\0\x11\x02\0\0\0\0\0\0"
        "\xD2\xF1\0\x4F\xC2\0\xB0\0\x01",
        41);
    EXPECT_EQ(sent, expected + std::string(19, 0));
    smart.Smart_Release();
    EXPECT_FALSE(smart.EnableSMART(0));
}

}  // namespace
}  // namespace zn
