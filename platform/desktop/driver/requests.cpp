#include "platform/desktop/driver/requests.h"

#include <stdlib.h>

#include <algorithm>

#include "platform/desktop/classes/application.h"
#include "platform/desktop/host/host.h"
#include "platform/desktop/input/routing.h"
#include "platform/desktop/tree/node.h"
#include "platform/text/utf.h"

namespace platform::desktop {
namespace {

Words yes(std::string text = {}) { return {"yes", std::move(text)}; }
Words no(std::string reason) { return {"no", std::move(reason)}; }
int number(const std::string& word) { return strtoll(word.c_str(), nullptr, 0); }
POINT point_at(const Words& words, size_t first) {
    return {number(words[first]), number(words[first + 1])};
}

std::string text_of(POINT p) { return std::to_string(p.x) + " " + std::to_string(p.y); }
std::string text_of(const RECT& r) {
    return text_of(corner(r)) + " " + text_of(POINT{r.right, r.bottom});
}

std::string name_of(HWND window) {
    const uint32_t id = window_id(window);
    const char16_t* name = id ? control_names().name_of(id) : nullptr;
    return name ? to_utf8(name)
           : id ? "#" + std::to_string(id)
                : "class:" + to_utf8(window_class(window));
}

bool is_called(HWND window, const std::string& name) {
    return name == name_of(window) || name == "#" + std::to_string(window_id(window)) ||
           name == "class:" + to_utf8(window_class(window)) ||
           name == "text:" + to_utf8(window_title(window));
}

// The window and all in it.
void collect(HWND window, std::vector<HWND>& all) {
    all.push_back(window);
    for (const HWND child : child_windows(window)) collect(child, all);
}

std::vector<HWND> all_windows() {
    std::vector<HWND> all;
    const std::vector<HWND> shown = stacked_windows();
    for (const HWND window : shown) collect(window, all);
    for (const HWND window : child_windows(nullptr)) {
        if (has_node(window) && std::count(shown.begin(), shown.end(), window) == 0)
            collect(window, all);
    }
    return all;
}

bool is_meant(HWND window, const std::string& path) {
    if (path == "main") return window == CWnd::handle_of(main_window());
    if (path == "active") return window == active_window();
    if (path == "focus") return window == focus_window();
    if (is_called(window, path)) return true;
    const size_t cut = path.rfind('/');
    if (cut == path.npos || !is_called(window, path.substr(cut + 1))) return false;
    while ((window = window_parent(window))) {
        if (is_meant(window, path.substr(0, cut))) return true;
    }
    return false;
}

// The window that the path names. Of several, the first that can be seen, from the highest
// top-level window down.
HWND find(const std::string& path) {
    std::vector<HWND> found = all_windows();
    std::erase_if(found, [&](HWND window) { return !is_meant(window, path); });
    std::stable_partition(found.begin(), found.end(), is_visible);
    return found.empty() ? nullptr : found.front();
}

std::string state_of(HWND window) {
    std::string state = is_visible(window) ? "visible" : "hidden";
    state += takes_input(window) ? " enabled" : " disabled";
    if (holds_window(window, focus_window())) state += " focused";
    if (window_style(window) & WS_MINIMIZE) state += " minimised";
    return state;
}

void list(HWND window, int depth, std::string& lines) {
    if (!is_visible(window)) return;
    lines += std::string(2 * depth, ' ') + name_of(window) + " \"" + to_utf8(window_title(window)) +
             "\" " + text_of(window_rect(window)) + (takes_input(window) ? "" : " disabled") +
             (window == focus_window() ? " focused" : "") + "\n";
    for (const HWND child : child_windows(window)) list(child, depth + 1, lines);
}

Words list_all(HWND, const Words&) {
    std::string lines;
    for (const HWND window : stacked_windows()) list(window, 0, lines);
    return yes(lines);
}

// Without numbers the window's middle, otherwise a point that counts from the corner of its client
// area.
POINT point_in(HWND window, const Words& rest) {
    const RECT client = client_rect(window);
    return client_to_screen(
        window, rest.size() >= 2 ? point_at(rest, 0) : POINT{client.right / 2, client.bottom / 2});
}

// The point where a user could click the window, or the reason why there is none.
Words reach(HWND window, const Words& rest) {
    if (!is_visible(window) || !takes_input(window)) return no("it is " + state_of(window));
    const POINT at = point_in(window, rest);
    const HWND under = window_from_point(at);
    if (!holds_window(window, under))
        return no(under ? name_of(under) + " lies there" : "it is out of reach");
    return yes(text_of(at));
}

Words describe(HWND window, const Words&) {
    std::u16string words;
    send_message(window, WM_DESCRIBE, 0, as_param(&words));
    return yes(to_utf8(words));
}

Words pixel(HWND window, const Words& rest) {
    const auto picture = screen_picture(moved({0, 0, 1, 1}, point_in(window, rest)));
    return yes(std::to_string(colour_of(*picture->row(0))));
}

Words picture_of_all(HWND, const Words&) {
    RECT all{};
    for (const HWND window : stacked_windows()) all = around(all, window_rect(window));
    return is_empty(all) ? no("no window is shown") : yes(encode_png(*screen_picture(all)));
}

Words place(HWND window, const Words& r) {
    move_window(window, {number(r[0]), number(r[1]), number(r[2]), number(r[3])});
    return yes();
}

// Makes both clicks at once, so that a busy machine can't make two single ones of them.
Words double_click(HWND, const Words&) {
    for (const bool down : {true, false, true, false}) make_button_input(MK_LBUTTON, down);
    return yes();
}

struct Request {
    const char* name;
    bool about_window;  // whose path follows the name
    size_t further_words;
    Words (*answer)(HWND window, const Words& rest);
};

// A request that may open a modal loop only posts something. Otherwise its answer would wait for
// that loop's end.
constexpr Request kRequests[] = {
    {"settle", false, 0, [](HWND, const Words&) { return yes(); }},
    {"tree", false, 0, list_all},
    {"screen", false, 0, picture_of_all},
    {"pointer", false, 2,
     [](HWND, const Words& r) { return set_cursor_position(point_at(r, 0)), yes(); }},
    {"button", false, 2,
     [](HWND, const Words& r) { return make_button_input(number(r[0]), number(r[1])), yes(); }},
    {"pause", false, 0, [](HWND, const Words&) { return forget_last_click(), yes(); }},
    {"wheel", false, 1, [](HWND, const Words& r) { return make_wheel_input(number(r[0])), yes(); }},
    {"key", false, 2,
     [](HWND, const Words& r) { return make_key_input(number(r[0]), number(r[1])), yes(); }},
    {"type", false, 1, [](HWND, const Words& r) { return make_text_input(to_utf16(r[0])), yes(); }},
    {"double click", false, 0, double_click},
    {"state", true, 0, [](HWND w, const Words&) { return yes(state_of(w)); }},
    {"text", true, 0, [](HWND w, const Words&) { return yes(to_utf8(window_title(w))); }},
    {"rect", true, 0, [](HWND w, const Words&) { return yes(text_of(window_rect(w))); }},
    {"describe", true, 0, describe},
    {"reach", true, 0, reach},
    {"point", true, 0, [](HWND w, const Words& r) { return yes(text_of(point_in(w, r))); }},
    {"pixel", true, 2, pixel},
    {"picture", true, 0,
     [](HWND w, const Words&) { return yes(encode_png(*screen_picture(window_rect(w)))); }},
    {"place", true, 4, place},
    {"post", true, 3,
     [](HWND w, const Words& r) {
         return post_message(w, number(r[0]), number(r[1]), number(r[2])), yes();
     }},
    {"end session", true, 0,
     [](HWND w, const Words&) { return post_input({w, kHostEndSession, 0, 0, nullptr}), yes(); }},
};

}  // namespace

Words answer_request(const Words& words) {
    // Updates and paints the windows, as happens after a moment without input.
    update_idle_windows();
    for (const HWND window : stacked_windows()) update_window(window);

    for (const Request& request : kRequests) {
        const size_t before_rest = 1 + request.about_window;
        if (words.size() < before_rest + request.further_words || words[0] != request.name)
            continue;
        const HWND window = request.about_window ? find(words[1]) : nullptr;
        if (request.about_window && !window) return no("there is no such window");
        return request.answer(window, {words.begin() + before_rest, words.end()});
    }
    return no("there is no such request");
}

}  // namespace platform::desktop
