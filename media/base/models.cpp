#include "media/base/models.h"

#include "common/text/zn_string.h"

namespace zn {
namespace {

constexpr uint16_t kStandAlone = 0x1000;

struct RecorderModel {
    uint16_t code;
    const char16_t* name;
    int chips;
};

constexpr RecorderModel kRecorders[] = {
    {0x0001, u"VE-1008", 1}, {0x0002, u"VO-1016", 1}, {0x0004, u"VA-2008", 2},
    {0x0008, u"DA-2016", 2}, {0x0010, u"ZN-3016", 4}, {0x0020, u"VU-3032", 4},
    {0x0040, u"ZN-3008", 4}, {0x0101, u"HX-1008", 0}, {0x0102, u"HX-1016", 0},
    {0x0104, u"HX-2008", 0}, {0x0108, u"HX-2016", 0}, {0x0110, u"HX-3016", 0},
    {0x0120, u"HX-3032", 0}, {0x1000, u"MQ-304", 0},  {0x1001, u"MQ-616", 0},
    {0x1002, u"MQ-716", 0},  {0x1004, u"MQ-816", 0},
};

struct CameraModel {
    uint32_t type;
    const char16_t* name;
};

constexpr CameraModel kCameras[] = {
    {1, u"ZaruvoVevodo S-152"},
    {2, u"ZavureRur I-400"},
    {0x1000000, u"Sony SNC-DF70N"},
};

const RecorderModel* find_recorder(uint16_t code) {
    for (const RecorderModel& model : kRecorders) {
        if (model.code == code) return &model;
    }
    return nullptr;
}

}  // namespace

const char16_t* GetSvrModel(uint16_t code) {
    const RecorderModel* const model = find_recorder(code);
    return model ? model->name : nullptr;
}

uint16_t GetSvrModel(const char16_t* name) {
    for (const RecorderModel& model : kRecorders) {
        if (name && std::u16string_view(name) == model.name) return model.code;
    }
    return 0;
}

void GetAllSvrModel(std::set<uint16_t>& codes) {
    codes.clear();
    for (const RecorderModel& model : kRecorders) codes.insert(model.code);
}

void GetAllPCSvrModel(std::set<uint16_t>& codes) {
    GetAllSvrModel(codes);
    std::erase_if(codes, [](uint16_t code) { return !IsPCSvrModel(code); });
}

void GetAllMQSvrModel(std::set<uint16_t>& codes) {
    GetAllSvrModel(codes);
    std::erase_if(codes, IsPCSvrModel);
}

int IsPCSvrModel(uint16_t code) { return !(code & kStandAlone); }

int GetChipCount(uint16_t code) {
    const RecorderModel* const model = find_recorder(code);
    return model ? model->chips : 0;
}

uint32_t GetIpCamModelType(const char16_t* name) {
    for (const CameraModel& model : kCameras) {
        if (name && ZnStringW(model.name).compare_nocase(name) == 0) return model.type;
    }
    return 0;
}

const char16_t* GetIpCamModelName(uint32_t type) {
    for (const CameraModel& model : kCameras) {
        if (model.type == type) return model.name;
    }
    return nullptr;
}

}  // namespace zn
