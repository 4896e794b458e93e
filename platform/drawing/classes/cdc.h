// Device contexts and their objects as classes that own them. Nearly all operations just call the
// plain function of the same name, and each object can stand for its handle.
#pragma once

#include "platform/drawing/drawing.h"
#include "platform/drawing/printing/printer.h"

namespace platform {

template <class Handle>
class CGdiObject {
 public:
    CGdiObject() = default;
    CGdiObject(const CGdiObject&) = delete;
    CGdiObject& operator=(const CGdiObject&) = delete;
    ~CGdiObject() { DeleteObject(); }

    operator Handle() const { return m_hObject; }
    Handle GetSafeHandle() const { return m_hObject; }
    // Deletes the object that it had before.
    bool Attach(Handle object) {
        DeleteObject();
        return (m_hObject = object) != nullptr;
    }
    Handle Detach() {
        const Handle object = m_hObject;
        m_hObject = nullptr;
        return object;
    }
    bool DeleteObject() { return platform::DeleteObject(Detach()); }

    Handle m_hObject = nullptr;
};

class CPen : public CGdiObject<HPEN> {
 public:
    CPen() = default;
    CPen(int style, int width, COLORREF colour) { CreatePen(style, width, colour); }
    bool CreatePen(int style, int width, COLORREF colour) {
        return Attach(platform::CreatePen(style, width, colour));
    }
};

class CBrush : public CGdiObject<HBRUSH> {
 public:
    CBrush() = default;
    explicit CBrush(COLORREF colour) { CreateSolidBrush(colour); }
    bool CreateSolidBrush(COLORREF colour) { return Attach(platform::CreateSolidBrush(colour)); }
};

class CFont : public CGdiObject<HFONT> {};

class CDC;

class CBitmap : public CGdiObject<HBITMAP> {
 public:
    bool CreateCompatibleBitmap(const CDC* like, int width, int height);
};

// Deletes its context in the destructor, unless that was detached.
class CDC {
 public:
    CDC() = default;
    CDC(const CDC&) = delete;
    CDC& operator=(const CDC&) = delete;
    virtual ~CDC() { DeleteDC(); }

    // The CDC object of a context, which lives as long as the context and does not own it. Null
    // when there is no such context.
    static CDC* FromHandle(HDC dc);

    operator HDC() const { return m_hDC; }
    bool Attach(HDC dc) { return (m_hDC = dc) != nullptr; }
    HDC Detach();
    bool CreateCompatibleDC(const CDC* like);
    bool DeleteDC() { return platform::DeleteDC(Detach()); }
    bool IsPrinting() const { return is_printer(m_hDC); }
    int GetDeviceCaps(int what) const { return platform::GetDeviceCaps(m_hDC, what); }

    // Both forms answer the handle that was selected before.
    template <class Handle>
    Handle SelectObject(const CGdiObject<Handle>* object) {
        return platform::SelectObject(m_hDC, object ? object->m_hObject : nullptr);
    }
    HPEN SelectObject(HPEN pen) { return platform::SelectObject(m_hDC, pen); }
    HBRUSH SelectObject(HBRUSH brush) { return platform::SelectObject(m_hDC, brush); }
    HFONT SelectObject(HFONT font) { return platform::SelectObject(m_hDC, font); }
    HBITMAP SelectObject(HBITMAP bitmap) { return platform::SelectObject(m_hDC, bitmap); }

    COLORREF SetTextColor(COLORREF colour) { return platform::SetTextColor(m_hDC, colour); }
    COLORREF GetTextColor() const { return platform::GetTextColor(m_hDC); }
    COLORREF SetBkColor(COLORREF colour) { return platform::SetBkColor(m_hDC, colour); }
    int SetBkMode(int mode) { return platform::SetBkMode(m_hDC, mode); }
    int SetROP2(int mode) { return platform::SetROP2(m_hDC, mode); }
    CPoint SetWindowOrg(int x, int y) { return platform::SetWindowOrg(m_hDC, {x, y}); }
    CPoint SetViewportOrg(int x, int y) { return platform::SetViewportOrg(m_hDC, {x, y}); }
    CPoint GetViewportOrg() const { return platform::GetViewportOrg(m_hDC); }
    int SaveDC() { return platform::SaveDC(m_hDC); }
    bool RestoreDC(int saved) { return platform::RestoreDC(m_hDC, saved); }

    void ExcludeClipRect(const RECT* rect);
    void IntersectClipRect(const RECT* rect);
    bool GetClipBox(RECT* box) const { return platform::GetClipBox(m_hDC, box); }

    // Makes the colour the background colour too.
    void FillSolidRect(const RECT* rect, COLORREF colour);
    void MoveTo(int x, int y) { MoveToEx(m_hDC, x, y); }
    void MoveTo(POINT to) { MoveTo(to.x, to.y); }
    void LineTo(int x, int y) { platform::LineTo(m_hDC, x, y); }
    void LineTo(POINT to) { LineTo(to.x, to.y); }
    void SetPixel(int x, int y, COLORREF colour) { platform::SetPixel(m_hDC, x, y, colour); }
    void DrawFocusRect(const RECT* rect) { platform::DrawFocusRect(m_hDC, rect); }
    // Takes the last frame away, when there is one, and draws the new one.
    void DrawDragRect(const RECT* rect, SIZE thickness, const RECT* last, SIZE last_thickness);

    bool BitBlt(int x, int y, int width, int height, const CDC* source, int source_x, int source_y,
                RasterOperation = SRCCOPY);

    int DrawText(const char16_t* text, int length, RECT* rect, uint32_t format) {
        return platform::DrawText(m_hDC, text, length, rect, format);
    }
    CSize GetTextExtent(std::u16string_view text) const {
        return platform::GetTextExtent(m_hDC, text);
    }
    bool GetTextMetrics(TEXTMETRICW* metrics) const {
        return platform::GetTextMetrics(m_hDC, metrics);
    }

    int StartDoc(const char16_t* name) { return platform::StartDoc(m_hDC, name); }
    int StartPage() { return platform::StartPage(m_hDC); }
    int EndPage() { return platform::EndPage(m_hDC); }
    int EndDoc() { return platform::EndDoc(m_hDC); }

    HDC m_hDC = nullptr;
};

}  // namespace platform
