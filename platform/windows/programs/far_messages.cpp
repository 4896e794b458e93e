#include "platform/windows/programs/far_messages.h"

#include <algorithm>

#include "platform/windows/clock.h"

namespace platform::windows {
namespace {

constexpr int64_t kPatience = 5000;  // ms; after that, a sender stops waiting for answers

std::atomic<uint32_t> entered_as{0};

uint32_t low_half(Param value) { return static_cast<uint32_t>(value); }

Mail mail_for(HWND window, Mail::Kind kind, uint32_t message, Param wParam, Param lParam) {
    return {kind, number_of(window), message, low_half(wParam), low_half(lParam), 0, 0, 0};
}

void answer_for(Answers& answers, uint32_t program, Param answer) {
    {
        std::lock_guard hold(state().lock);
        const auto owes = std::find(answers.programs.begin(), answers.programs.end(), program);
        if (owes == answers.programs.end()) return;
        answers.programs.erase(owes);
    }
    give_answer(answers, answer);
}

// A message that other programs are to answer, for as long as its sender waits.
class Question {
 public:
    explicit Question(const Mail& mail) : mail_(mail) {
        mail_.sender = own_program();
        std::lock_guard hold(state().lock);
        mail_.ticket = ++state().last_ticket;
        state().asked[mail_.ticket] = answers;
    }
    ~Question() {
        std::lock_guard hold(state().lock);
        state().asked.erase(mail_.ticket);
    }
    Question(const Question&) = delete;
    Question& operator=(const Question&) = delete;

    void ask(uint32_t program) {
        {
            std::lock_guard hold(state().lock);
            ++answers->missing;
            answers->programs.push_back(program);
        }
        if (!send_mail(program, mail_)) answer_for(*answers, program, 0);
    }

    const std::shared_ptr<Answers> answers = std::make_shared<Answers>();

 private:
    Mail mail_;
};

// The answer that this program owes another one. The destructor sends it, once the last of the
// windows that were asked has answered.
struct Debt {
    const uint32_t program;
    const uint32_t ticket;
    std::atomic<int32_t> answer{0};

    ~Debt() { send_mail(program, {Mail::kAnswer, 0, 0, 0, 0, own_program(), ticket, answer}); }
};

std::function<Param(const std::shared_ptr<Window>&)> calling(uint32_t message, Param wParam,
                                                             Param lParam) {
    return [=](const std::shared_ptr<Window>& window) {
        return handle_sent(window, message, wParam, lParam);
    };
}

void receive(const Mail& mail) {
    if (mail.kind == Mail::kAnswer) {
        std::shared_ptr<Answers> answers;
        {
            std::lock_guard hold(state().lock);
            const auto asked = state().asked.find(mail.ticket);
            if (asked == state().asked.end()) return;
            answers = asked->second;
        }
        return answer_for(*answers, mail.sender, mail.answer);
    }

    const HWND window = reinterpret_cast<HWND>(uintptr_t{mail.window});
    std::vector<HWND> windows = {window};
    if (window == HWND_BROADCAST) windows = child_windows(nullptr);
    if (!may_travel(mail.message)) windows.clear();
    if (mail.kind == Mail::kPost) {
        for (const HWND to : windows) post_message(to, mail.message, mail.wParam, mail.lParam);
    }
    if (mail.kind == Mail::kSend) {
        const auto debt = std::make_shared<Debt>(mail.sender, mail.ticket);
        for (const HWND to : windows) {
            push_request(std::make_unique<Request>(
                to, calling(mail.message, mail.wParam, mail.lParam),
                [debt](Param answer) { debt->answer = static_cast<int32_t>(answer); }));
        }
    }
}

std::vector<uint32_t> other_programs() {
    std::vector<uint32_t> others = living_programs();
    std::erase(others, entered_as.load());
    return others;
}

}  // namespace

uint32_t own_program() {
    static const uint32_t number = entered_as = enter_programs(receive);
    return number;
}

bool may_travel(uint32_t message) { return message >= WM_USER || message == WM_CLOSE; }

bool is_far(HWND window) { return program_of(window) != 0 && program_of(window) != entered_as; }

Param send_far(HWND window, uint32_t message, Param wParam, Param lParam) {
    if (own_program() == 0 || !read_nameplate(window)) return 0;
    Question question(mail_for(window, Mail::kSend, message, wParam, lParam));
    question.ask(program_of(window));
    return wait_for(question.answers, message_clock() + kPatience);
}

bool post_far(HWND window, uint32_t message, Param wParam, Param lParam) {
    return read_nameplate(window) &&
           send_mail(program_of(window), mail_for(window, Mail::kPost, message, wParam, lParam));
}

void post_to_all(uint32_t message, Param wParam, Param lParam) {
    const Mail mail = mail_for(HWND_BROADCAST, Mail::kPost, message, wParam, lParam);
    for (const uint32_t program : other_programs()) send_mail(program, mail);
    receive(mail);
}

void send_to_all(uint32_t message, Param wParam, Param lParam) {
    const int64_t deadline = message_clock() + kPatience;
    wParam = low_half(wParam);
    lParam = low_half(lParam);
    Question question(mail_for(HWND_BROADCAST, Mail::kSend, message, wParam, lParam));
    if (own_program() != 0) {
        for (const uint32_t program : other_programs()) question.ask(program);
    }

    // The windows of this program's other threads get the message first, so that they handle it
    // while this thread's own windows do.
    std::vector<HWND> own;
    for (const HWND window : child_windows(nullptr)) {
        if (window_thread(window) == own_queue()->thread) {
            own.push_back(window);
            continue;
        }
        {
            std::lock_guard hold(state().lock);
            ++question.answers->missing;
        }
        push_request(std::make_unique<Request>(
            window, calling(message, wParam, lParam),
            [answers = question.answers](Param answer) { give_answer(*answers, answer); }));
    }
    for (const HWND window : own) send_message(window, message, wParam, lParam);
    wait_for(question.answers, deadline);
}

void answer_for_the_dead(Answers& answers) {
    std::vector<uint32_t> programs;
    {
        std::lock_guard hold(state().lock);
        programs = answers.programs;
    }
    for (const uint32_t program : programs) {
        if (!program_lives(program)) answer_for(answers, program, 0);
    }
}

}  // namespace platform::windows
