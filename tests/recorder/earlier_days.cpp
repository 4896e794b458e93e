#include "tests/recorder/earlier_days.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include "common/time/utime.h"
#include "store/recdb/recording_database.h"

namespace zntest {

using namespace zn;

namespace {

constexpr uint32_t kStoreKind = 2;  // the kind of database that the recorder under test makes
const StorageEntry kStorage{u"D:\\ZNB", 1 << 30};

}  // namespace

utime now() { return getcurutime(); }

utime noon_before(int days) {
    SYSTEMTIME date = utime_to_localstm(now() - days * kDay);
    date.wHour = 12;
    date.wMinute = date.wSecond = date.wMilliseconds = 0;
    utime time = 0;
    localstm_to_utime(date, time, 1);
    return time;
}

utime noon() {
    // The test's other processes inherit the day, because midnight may have passed when they begin.
    static const utime time = [] {
        constexpr char kSetting[] = "ZN_NOON";
        if (const char* const inherited = getenv(kSetting)) return utime{atoll(inherited)};
        const utime found = noon_before(2);
        setenv(kSetting, std::to_string(found).c_str(), 1);
        return found;
    }();
    return time;
}

ZNBEngine* new_database() {
    const auto create = std::make_unique<tagZNBCreate>();
    create->channels = 32;
    guid_gen(&create->block.database_id);
    GetBDBGUID(kStoreKind, create->block.database_id.Data4);
    create->block.count = 1;
    create->block.storages[0] = kStorage;
    EXPECT_EQ(CreateZNB(create.get(), kStoreKind), kStoreOk);
    return open_database();
}

ZNBEngine* open_database() {
    const auto open = std::make_unique<tagZNBOpen>();
    open->count = 1;
    open->storages[0] = kStorage;
    open->flags = 259;
    ZNBEngine* engine = nullptr;
    EXPECT_EQ(OpenZNB(open.get(), &engine, kStoreKind, 0, 0), kStoreOk);
    return engine;
}

}  // namespace zntest
