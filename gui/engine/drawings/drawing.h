// All that a window paints itself with: items by their drawing id (IDDRI_). The top byte of an id
// is a state, and an id whose state has no item stands for the plain one. For the GUI thread.
#pragma once

#include <map>

#include "gui/engine/drawings/draw_item.h"
#include "gui/engine/vocabulary/drawing_ids.h"

namespace zn {

// What a drawing paints of its window.
enum DrawingType : uint32_t {
    kDrawBorder = 1,
    kDrawCapBar = 2,
    kDrawScrlBar = 3,
    kDrawGroupBox = 5,
    kDrawToolTip = 6,
    kDrawOwn = 100,
};

// An image from a file, which is loaded once for all its users, or one that the caller keeps.
struct ImgSource {
    ImgSource(const char16_t* path);
    ImgSource(HIMG borrowed) : image(SharedImg(), borrowed) {}
    SharedImg image;
};

// Made with new and given to a window, or to the DrawingLib: the last user deletes it.
class Drawing {
 public:
    Drawing(uint32_t id, uint32_t type) : id_(id), type_(type) {}

    uint32_t GetId() const { return id_; }
    uint32_t GetType() const { return type_; }

    // Each Add function replaces the item of that key. When the new item cannot paint, the old one
    // stays, and the function returns 0.
    int Add(uint32_t key, std::unique_ptr<DrawItem> item);
    int AddColor(uint32_t key, COLORREF colour);
    int AddGradation(uint32_t key, COLORREF start, COLORREF end, uint32_t direction);
    int AddImage(uint32_t key, const ImgSource& source, const RECT* part = nullptr);
    int AddPattern(uint32_t key, const ImgSource& source, const RECT* part = nullptr);
    int AddRszImage(uint32_t key, const ImgSource& source, const RECT* part, RszMarks horz,
                    RszMarks vert);

    DrawItem* GetDrawItem(uint32_t key, int fallback = 1) const;
    int IsExist(uint32_t key, int fallback = 1) const { return !!GetDrawItem(key, fallback); }

    // These answer 0 when the key has no item, or an item that lacks what they ask for.
    int GetWidth(uint32_t key) const;
    int GetHeight(uint32_t key) const;
    int GetWidth(uint32_t key, int column, int row) const;
    int GetHeight(uint32_t key, int column, int row) const;
    int IsHasAlpha(uint32_t key) const;
    COLORREF GetColor(uint32_t key) const;
    int GetColor(uint32_t key, COLORREF& start, COLORREF& end) const;
    int SetColor(uint32_t key, COLORREF colour);  // for all windows that share the drawing

    void Draw(uint32_t key, HDC dc, const RECT& rect, int alpha = -1) const;
    // Both paint the item at its own size: from a point, or in the middle of a rectangle.
    void DrawAt(uint32_t key, HDC dc, POINT at, int alpha = -1) const;
    void DrawCentered(uint32_t key, HDC dc, const RECT& rect, int alpha = -1) const;

    // ---- Only for programs outside the suite
    uint32_t GetCount() const { return items_.size(); }
    int AddIcon(uint32_t key, const char16_t* path, int width = 0, int height = 0);
    int AddIcon(uint32_t key, HICON borrowed);
    void Rem(uint32_t key) { items_.erase(key); }
    void RemAll() { items_.clear(); }

 private:
    friend class DrawingLib;

    uint32_t id_, type_;
    int users_ = 0;
    std::map<uint32_t, std::unique_ptr<DrawItem>> items_;
};

}  // namespace zn
