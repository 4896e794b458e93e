#include "config/ptz_scripts.h"

#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "config/setup_manager.h"

namespace zn {
namespace {

TEST(PtzScripts, AreFoundByTheModelThatTheyName) {
    SetupManager::SetRepositoryName(u"C:\\recorder\\setup");
    const std::u16string folder = ptz_script_folder();
    ASSERT_EQ(folder, u"C:\\recorder\\PTZ");
    EXPECT_EQ(list_ptz_models(folder).size(), 0);

    const struct {
        const char16_t* name;
        std::string text;
    } scripts[] = {
        {u"a.lua", "\r\n-- # Dome #2\r\nfunction"},
        {u"b.lua", "-- no model\n# later"},
        {u"c.lua", ""},
        {u"Dome 7.lua", "#Dome 7"},
        {u"f.lua", "-- # Bullet; v2 "},
        {u"g.lua", "-- #Dome D/P"},
        {u"d.lua", "-- #" + std::string(400, 'x')},
        {u"e.txt", "#text"},
    };
    fs_mak_dir(folder.c_str());
    for (const auto& script : scripts) {
        const std::u16string path = folder + u'\\' + script.name;
        fs_replace_file(path.c_str(), script.text.data(), script.text.size());
    }

    cfgSET_PTZ_LIST list;
    SetupManager manager;
    ASSERT_EQ(manager.Load(&list, kSetupPtzList, 1), 0);
    EXPECT_EQ(list.szPath, folder.c_str());
    std::vector<std::u16string> models;
    for (const auto& item : list.items) models.push_back(item.szName.c_str());
    EXPECT_THAT(models, testing::UnorderedElementsAre(u"Dome #2", u"Dome 7", u"Bullet; v2",
                                                      u"Dome D/P", std::u16string(259 - 4, 'x')));

    list.items = {{u"Old dome"}, {u"Dome 7"}};
    add_new_ptz_models(list);
    ASSERT_EQ(list.items.size(), 6);
    EXPECT_EQ(list.items[0].szName, u"Old dome");
    add_new_ptz_models(list);
    EXPECT_EQ(list.items.size(), 6);

    EXPECT_EQ(find_ptz_script(folder, u"Dome 7"), folder + u"\\Dome 7.lua");
    EXPECT_EQ(find_ptz_script(folder, u"Dome #2"), folder + u"\\a.lua");
    EXPECT_EQ(find_ptz_script(folder, u"Bullet; v2"), folder + u"\\f.lua");
    EXPECT_EQ(find_ptz_script(folder, u"Bullet"), folder + u"\\f.lua");
    EXPECT_EQ(find_ptz_script(folder, u"Dome D/P"), folder + u"\\g.lua");
    const std::string copy = "-- #Dome #2; slow";
    fs_replace_file((folder + u"\\0.lua").c_str(), copy.data(), copy.size());
    EXPECT_EQ(find_ptz_script(folder, u"Dome #2"), folder + u"\\a.lua") << "not its copy";
    for (const char16_t* name : {u"", u"other", u"..\\PTZ\\a", u"x/a", u"C:a", u".."}) {
        EXPECT_EQ(find_ptz_script(folder, name), u"");
    }
    char16_t name[260];
    EXPECT_EQ(SetupManager::LoadPtzInfoFromFile((folder + u"\\a.lua").c_str(), name), 1);
    EXPECT_EQ(ZnStringW(name), u" Dome #2");
    EXPECT_EQ(SetupManager::LoadPtzInfoFromFile((folder + u"\\b.lua").c_str(), name), 0);
}

}  // namespace
}  // namespace zn
