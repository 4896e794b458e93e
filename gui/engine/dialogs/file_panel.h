// Lets the user choose files to open, a name to save under, or a folder:
//
//     FilePanel panel(kFileSave, nullptr, 0, u"JPG (*.jpg)|*.jpg|BMP (*.bmp)|*.bmp||", 0);
//     if (panel.DoModal() == IDOK) save(panel.GetSelPath() + kExtensions[panel.GetCurFilter()]);
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

enum FilePanelType : uint32_t { kFileOpen = 1, kFileSave = 2, kFileFolder = 4 };

enum FilePanelFlag : uint32_t {
    kFileMultiSel = 0x1,  // for opening only
    kFileHideReadOnly = 0x4,
    kFileShowHidden = 0x8,
    kFileShowSystem = 0x10,
};

class FilePanel : public Panel {
 public:
    explicit FilePanel(uint32_t type, const char16_t* file_name = nullptr, uint32_t flags = 0,
                       const char16_t* filters = nullptr, int current_filter = 0);
    ~FilePanel() override;

    // Adds pairs of a description and a pattern, each ended by '|'.
    void SetFilter(const char16_t* filters);
    void SetCurFilter(int index);
    int GetCurFilter() const;
    void SetFileName(const char16_t* name);
    void SetCurDir(const char16_t* folder);  // where it opens, if that exists
    void SetAllowMultiSel(int on);
    // Drives that cannot be reached in it, bit 0 for A: those that hold the recordings.
    void SetActiveDBMask(uint32_t drives);

    // After IDOK; empty for an index that has none. A name to save under comes without the
    // extension of the current filter, which the caller adds.
    int GetSelCount() const;
    std::u16string GetSelPath(int index = 0) const;
    std::u16string GetSelFileName(int index = 0) const;
    int GetSelPath(char16_t* buffer, int size) const;  // 0 when there is none, or no room

    void OnInit(InitEvent* event) override;
    void OnMinMax(MinMaxEvent* event) override;
    int OnPreTransMsg(MSG* message) override;
    void OnOK() override;
    const MessageMap* GetMessageMap() const override;

 private:
    struct Parts;
    const std::unique_ptr<Parts> parts_;
};

}  // namespace zn
