#include "common/plugins/plugin_loader.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>
#include <semaphore>
#include <sstream>
#include <thread>

#include "common/files/fs.h"
#include "common/plugins/proc_map.h"
#include "platform/files/paths.h"

using namespace zn;

namespace {

constexpr ZNGUID kId = {1, 2, 3, {4}}, kTypeId = {5, 6, 7, {8}}, kOther = {9, 9, 9, {9}};

// A folder with a plug-in, a file that lacks an export, one that is no library and one that was cut
// short.
class PluginLoaderTest : public testing::Test {
 protected:
    void SetUp() override {
        const auto built = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        std::u16string source = u"Z:" + (built / "test_plugins").u16string() + u"/";
        std::replace(source.begin(), source.end(), u'/', u'\\');
        fs_del_dir(kFolder);
        ASSERT_TRUE(fs_cpy_file((source + u"whole.dec").c_str(), u"C:\\plugins\\whole.dec"));
        ASSERT_TRUE(fs_cpy_file((source + u"partial.dec").c_str(), u"C:\\plugins\\partial.dec"));
        ASSERT_TRUE(fs_replace_file(u"C:\\plugins\\text.dec", "text", 4));
        ASSERT_TRUE(fs_cpy_file(u"C:\\plugins\\whole.dec", u"C:\\plugins\\short.dec"));
        std::filesystem::resize_file(platform::find_path(u"C:\\plugins\\short.dec"), 2048);
    }

    std::unique_ptr<Plugin> load(int index) {
        Plugin* object = nullptr;
        const int done = loader_.Load(index, object);
        EXPECT_EQ(done, object != nullptr);
        return std::unique_ptr<Plugin>(object);
    }

    static bool is_in_memory() {
        std::stringstream maps;
        maps << std::ifstream("/proc/self/maps").rdbuf();
        return maps.str().find("/whole.dec") != std::string::npos;
    }

    static constexpr char16_t kFolder[] = u"C:\\plugins";
    PluginLoader loader_;
};

TEST_F(PluginLoaderTest, ListsWholePluginsOnly) {
    EXPECT_EQ(loader_.Scan(u"C:\\nowhere", u"dec", nullptr, 0), 0);
    EXPECT_EQ(loader_.Scan(kFolder, u"enc", nullptr, 0), 1);
    EXPECT_EQ(loader_.Scan(kFolder, u"dec", &kOther, 0), 1);
    EXPECT_EQ(loader_.LocCount(), 0);

    EXPECT_EQ(loader_.Scan(kFolder, nullptr, &kTypeId, 0), 1);
    EXPECT_EQ(loader_.Scan(kFolder, u"dec", nullptr, 0), 1);
    ASSERT_EQ(loader_.LocCount(), 2);  // the same file twice
    EXPECT_EQ(loader_.FindLoc(kId), 0);
    EXPECT_EQ(loader_.FindLoc(u"DEC", kTypeId), 0);
    EXPECT_EQ(loader_.FindLoc(u"enc", kTypeId), -1);
    EXPECT_EQ(loader_.Loc(2), nullptr);
    const PluginLoc& found = *loader_.Loc(1);
    EXPECT_EQ(found.path, u"C:\\plugins\\whole.dec");
    EXPECT_EQ(found.name, u"name");
    EXPECT_EQ(found.description, u"desc");
    EXPECT_EQ(found.version, (ZNVER{1, 0, 0, 1, 0}));
}

TEST_F(PluginLoaderTest, AFileStaysWhileItsObjectsLive) {
    loader_.Scan(kFolder, u"dec", nullptr, 0);
    std::unique_ptr<Plugin> first = load(0), second = load(0);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(second->IsClassOf(u"Decoder"), 1);
    EXPECT_EQ(second->GetTypeId(), kTypeId);

    first.reset();
    EXPECT_EQ(loader_.IsUsed(0), 1);
    EXPECT_EQ(loader_.Remove(0), 0);
    EXPECT_EQ(second->GetId(), kId);
    second.reset();
    EXPECT_TRUE(is_in_memory());
    EXPECT_EQ(loader_.IsUsed(0), 0);
    EXPECT_FALSE(is_in_memory());

    Plugin* missing = nullptr;
    EXPECT_EQ(loader_.LoadById(kOther, missing), 0);
}

// Media threads delete their decoders while others use the loader.
TEST_F(PluginLoaderTest, AFileStaysUntilADestructorHasReturned) {
    static std::binary_semaphore at_the_end(0), may_return(0);
    loader_.Scan(kFolder, u"dec", nullptr, 0);
    std::unique_ptr<Plugin> object = load(0);
    const Param library = fs_dll_load(loader_.Loc(0)->path);
    const auto hook = static_cast<void (**)()>(fs_dll_get_proc(library, "at_the_end"));
    ASSERT_NE(hook, nullptr);
    *hook = [] {
        at_the_end.release();
        may_return.acquire();
    };
    fs_dll_free(library);

    std::thread deleting([&] { object.reset(); });
    at_the_end.acquire();
    EXPECT_EQ(loader_.IsUsed(0), 0);
    EXPECT_TRUE(is_in_memory());
    may_return.release();
    deleting.join();
}

TEST_F(PluginLoaderTest, RemovedFilesCanBeRecovered) {
    loader_.Scan(kFolder, u"dec", nullptr, 0);
    EXPECT_EQ(loader_.Recover(0), 1);  // nothing to do
    EXPECT_EQ(loader_.Remove(0), 1);
    EXPECT_EQ(loader_.Loc(0)->path, u"C:\\plugins\\removed\\whole.dec");
    EXPECT_EQ(loader_.Remove(0), 1);
    EXPECT_FALSE(load(0));

    PluginLoader other;
    other.Scan(kFolder, u"dec", nullptr, 0);
    EXPECT_EQ(other.LocCount(), 0);
    other.Scan(kFolder, u"dec", nullptr, 1);
    ASSERT_EQ(other.LocCount(), 1);
    EXPECT_EQ(other.Recover(0), 1);
    EXPECT_EQ(other.Loc(0)->path, u"C:\\plugins\\whole.dec");

    EXPECT_EQ(loader_.Recover(0), 0);  // `other` has moved the file back already
    EXPECT_EQ(loader_.Loc(0)->removed, 1);
}

TEST(ProcMap, CallsTheFirstHandlerOfAnId) {
    const auto sum = [](uint32_t id, Param a, Param b, Param argument) {
        return static_cast<int>(id + a + b + argument);
    };
    const auto other = [](uint32_t, Param, Param, Param) { return -1; };
    const ProcMapItem items[] = {{5, sum}, {5, other}, {0, nullptr}}, none[] = {{0, nullptr}};
    ProcMap map;
    EXPECT_EQ(map.InitMap(items, 10, 20), 1);
    EXPECT_EQ(map.Do(5, 100), 135);
    EXPECT_EQ(map.Do(6, 100), 1);
    map.InitMap(none, 0, 0);
    EXPECT_EQ(map.Do(5, 100), 105);
}

}  // namespace
