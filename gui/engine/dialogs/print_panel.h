// Asks where to print, and then runs the job through the operations of a derived class:
//
//     if (panel.DoModal() == IDOK) panel.Print();
#pragma once

#include "gui/engine/core/events.h"
#include "platform/desktop/controls/printing/print_dialog.h"

namespace zn {

class PrintPanel;

struct tagPrintInfo {
    PrintPanel* owner = nullptr;
    int page_count = 0;    // set by OnBeginPrint
    int current_page = 0;  // from 0
    // The page's width in pixels divided by the screen's, the same for the heights, and the smaller
    // of the two.
    float scale_x = 0, scale_y = 0, scale = 0;
};

class PrintPanel : public CPrintDialog {
 public:
    using CPrintDialog::CPrintDialog;

    void SetDocName(const char16_t* name);
    const char16_t* GetDocName() const { return doc_name_.c_str(); }
    // 0 when the dialog was not confirmed, or the printer did not take the job or a page.
    int Print();

    // The caller owns the font. The size is in points; 0 gives the size of the screen's font.
    static HFONT CreateFontW(CDC* dc, const char16_t* face, int size, int bold, int italic);
    // Both measure in the context's font.
    static int GetCharHeight(CDC* dc);
    static int GetCharWidthW(CDC* dc, const char16_t* text);
    // The image has 24 bits a pixel, the lowest row first, rows padded to 4 bytes.
    static int DrawDibImage(CDC* dc, const RECT& target, const void* bits, int width, int height);

    bool OnInitDialog() override;
    const MessageMap* GetMessageMap() const override;

 protected:
    virtual int OnBeginPrint(CDC*, tagPrintInfo*) { return 1; }  // 0: nothing is printed
    virtual void OnBeginPagePrint(CDC*, tagPrintInfo*) {}
    virtual int OnPagePrint(CDC*, tagPrintInfo*) { return 1; }  // 0: this is the last page
    virtual void OnEndPagePrint(CDC*, tagPrintInfo*) {}
    virtual void OnEndPrint(CDC*, tagPrintInfo*) {}  // called last, even when printing failed
    // Events of the dialog, not of the printing.
    virtual void OnInit(InitEvent*) {}
    virtual void OnRelease(ReleaseEvent*) {}

 private:
    bool print_document(CDC& dc, tagPrintInfo& info);
    Param OnDestroy(Param, Param);

    std::u16string doc_name_;
};

}  // namespace zn
