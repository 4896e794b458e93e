// Joins a window class and an engine: the window's messages pass through the engine.
//
//     class Frame : public Skinned<CWnd, FrameSkinEngine>
//     class Edit : public Skinned<CEdit, CtrlSkinEngine>
#pragma once

#include "gui/engine/core/skin_engine.h"

namespace zn {

template <class Window, class Engine>
class Skinned : public Window, public Engine {
 public:
    // The arguments are the engine's.
    template <class... Arguments>
    explicit Skinned(Arguments... arguments) : Engine(arguments...) {
        this->attach(this);
    }
    // Destroys the window if it still lives. Derived classes get no events of that, because their
    // part of the object is already gone.
    ~Skinned() override { destroy_window(this->m_hWnd); }

    bool PreCreateWindow(CREATESTRUCT& how) override {
        PreInitEvent event{&how};
        this->OnPreInit(&event);
        return Window::PreCreateWindow(how);
    }

    bool PreTranslateMessage(MSG* message) override {
        return this->translate(message) || Window::PreTranslateMessage(message);
    }

    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        const auto alive = this->life();
        Param result = 0, later = 0;
        if (this->OnPreWndMsg(message, wParam, lParam, &result) || !*alive) return result;
        result = Window::WindowProc(message, wParam, lParam);
        if (!*alive || !this->m_hWnd) return result;
        return this->OnPostWndMsg(message, wParam, lParam, &later) ? later : result;
    }
};

}  // namespace zn
