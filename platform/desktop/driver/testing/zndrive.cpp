// Works a program's windows from a shell, as tests do with the class Driver. Starts the program
// without a screen, and carries out the commands from the standard input:
//
//     printf 'click IDC_OK\nwait IDP_TOOL\npicture watch.png\n' | zndrive zncswch
#include <iomanip>
#include <iostream>
#include <map>
#include <sstream>
#include <thread>

#include "platform/desktop/driver/testing/driver.h"

namespace {

using zntest::Driver;

// The rest of a line. A word with blanks stands in quotes.
class Line {
 public:
    explicit Line(const std::string& text) : in_(text) {}

    std::string word() {
        std::string text;
        in_ >> std::quoted(text);
        return text;
    }
    std::string rest() {
        std::string text;
        std::getline(in_ >> std::ws, text);
        return text;
    }
    int number() { return std::stoi(word(), nullptr, 0); }
    Driver::Point point() {
        const int next = (in_ >> std::ws).peek();
        if (!isdigit(next) && next != '-') return {};
        return platform::POINT{number(), number()};
    }

 private:
    std::istringstream in_;
};

struct Command {
    const char* usage;
    void (*run)(Driver& d, const std::string& first, Line& line);
};

template <void (Driver::*action)(const std::string&, Driver::Point)>
void at_point(Driver& d, const std::string& window, Line& line) {
    (d.*action)(window, line.point());
}

template <void (Driver::*action)(const std::string&)>
void with_word(Driver& d, const std::string& word, Line&) {
    (d.*action)(word);
}

void drag(Driver& d, const std::string& from, Line& line) {
    const Driver::Point from_at = line.point();
    const std::string to = line.word();
    d.drag(from, from_at, to, line.point());
}

using Word = const std::string&;
const std::map<std::string, Command> kCommands = {
    {"click", {"WINDOW [X Y]", at_point<&Driver::click>}},
    {"right-click", {"WINDOW [X Y]", at_point<&Driver::right_click>}},
    {"double-click", {"WINDOW [X Y]", at_point<&Driver::double_click>}},
    {"press", {"WINDOW [X Y]", at_point<&Driver::press>}},
    {"move", {"WINDOW [X Y]", at_point<&Driver::move>}},
    {"release", {"", [](Driver& d, Word, Line&) { d.release(); }}},
    {"drag", {"WINDOW [X Y] WINDOW [X Y]", drag}},
    {"wheel", {"WINDOW NOTCHES", [](Driver& d, Word w, Line& l) { d.wheel(w, l.number()); }}},
    {"type", {"\"TEXT\"", with_word<&Driver::type>}},
    {"key", {"Ctrl+A", with_word<&Driver::key>}},
    {"choose", {"\"MENU ITEM\"", with_word<&Driver::choose>}},
    {"close", {"WINDOW", with_word<&Driver::close>}},
    {"place",
     {"WINDOW LEFT TOP RIGHT BOTTOM",
      [](Driver& d, Word w, Line& l) {
          d.place(w, {l.number(), l.number(), l.number(), l.number()});
      }}},
    {"wait", {"WINDOW", with_word<&Driver::wait_for>}},
    {"wait-gone", {"WINDOW", with_word<&Driver::wait_gone>}},
    {"wait-text", {"WINDOW TEXT", [](Driver& d, Word w, Line& l) { d.wait_text(w, l.rest()); }}},
    {"wait-end", {"", [](Driver& d, Word, Line&) { std::cout << d.wait_for_end() << "\n"; }}},
    {"sleep",
     {"MILLISECONDS",
      [](Driver&, Word ms, Line&) {
          std::this_thread::sleep_for(std::chrono::milliseconds(std::stoi(ms)));
      }}},
    {"patience",
     {"SECONDS",
      [](Driver& d, Word s, Line&) { d.patience = std::chrono::seconds(std::stoi(s)); }}},
    {"text", {"WINDOW", [](Driver& d, Word w, Line&) { std::cout << d.text(w) << "\n"; }}},
    {"describe", {"WINDOW", [](Driver& d, Word w, Line&) { std::cout << d.describe(w) << "\n"; }}},
    {"tree", {"", [](Driver& d, Word, Line&) { std::cout << d.tree(); }}},
    {"picture",
     {"FILE [WINDOW]", [](Driver& d, Word file, Line& l) { d.picture(file, l.word()); }}},
};

}  // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        std::cerr << "zndrive PROGRAM [ARGUMENT...] reads these lines:\n";
        for (const auto& [name, command] : kCommands)
            std::cerr << "  " << name << " " << command.usage << "\n";
        return 2;
    }
    std::string text;
    try {
        Driver driver(argv[1], {argv + 2, argv + argc});
        while (std::getline(std::cin, text)) {
            Line line(text);
            const std::string name = line.word();
            if (name.empty() || name[0] == '#') continue;
            if (!kCommands.contains(name)) throw std::runtime_error("there is no such command");
            kCommands.at(name).run(driver, line.word(), line);
            std::cout << std::flush;
        }
    } catch (const std::exception& failure) {
        std::cerr << text << ": " << failure.what() << "\n";
        return 1;
    }
}
