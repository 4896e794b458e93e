// Asks where to print: on one of the system's printers, or into a PDF file.
#pragma once

#include "platform/desktop/dialogs/plain_dialog.h"
#include "platform/drawing/printing/printer.h"

namespace platform {

// These flags change nothing: the dialog always offers the same, and always makes a device context.
constexpr uint32_t PD_ALLPAGES = 0x000;
constexpr uint32_t PD_NOSELECTION = 0x004;
constexpr uint32_t PD_NOPAGENUMS = 0x008;
constexpr uint32_t PD_RETURNDC = 0x100;

class CPrintDialog : public PlainDialog {
 public:
    explicit CPrintDialog(bool setup_only = false, uint32_t flags = PD_RETURNDC,
                          CWnd* parent = nullptr);
    ~CPrintDialog() override;

    // Null until the user has confirmed. The dialog deletes it.
    HDC GetPrinterDC() const { return printer_; }

    bool OnInitDialog() override;
    // If the user's choice cannot be printed on, the dialog says why and stays open.
    void OnOK() override;
    const MessageMap* GetMessageMap() const override;

 private:
    struct Fields;

    void show_fields_of_printer();
    void paint_event(HDC dc) const override;

    const std::unique_ptr<Fields> fields_;
    DEVMODEW mode_;
    HDC printer_ = nullptr;
};

}  // namespace platform
