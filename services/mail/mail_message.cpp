#include "services/mail/mail_message.h"

#include "common/ids/guid.h"
#include "common/time/utime.h"
#include "platform/text/trim.h"
#include "platform/text/utf.h"
#include "services/mail/mail_text.h"

namespace zn {
namespace {

constexpr size_t kLongestField = 127;

std::string date_text() {
    constexpr const char* kDays[] = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"};
    constexpr const char* kMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                       "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    const utime now = getcurutime(), local = utime_to_localutime(now);
    SYSTEMTIME time;
    utimetostm(&local, &time);
    const int minutes = std::abs(local - now) / kMinute;
    return platform::format("%s, %02d %s %04d %02d:%02d:%02d %s%02d%02d", kDays[time.wDayOfWeek],
                            time.wDay, kMonths[time.wMonth - 1], time.wYear, time.wHour,
                            time.wMinute, time.wSecond, local < now ? "-" : "+", minutes / 60,
                            minutes % 60);
}

// A name before an address. An encoded name needs a blank after it, and a name with a comma or the
// like needs quotes.
std::string phrase(std::u16string_view name) {
    const std::string words = header_words(name);
    if (words.ends_with("?=")) return words + ' ';
    if (words.find_first_of("()<>[]:;@,.\\\"") == words.npos) return words;
    std::string quoted = "\"";
    for (const char c : words) {
        if (c == '"' || c == '\\') quoted += '\\';
        quoted += c;
    }
    return quoted + '"';
}

// Returns no line when there is no address, because servers refuse an empty one.
std::string address_line(const char* title,
                         const std::vector<MailMessage::CRecipient>& recipients) {
    constexpr size_t kFoldAfter = 600;  // servers refuse lines of more than 998 characters
    std::string text;
    size_t line = 0;
    for (const auto& [address, name] : recipients) {
        if (address.empty()) continue;
        if (!text.empty()) text += ',';
        if (text.size() - line > kFoldAfter) line = text.append("\r\n ").size();
        text += phrase(name) + '<' + one_line(address) + '>';
    }
    return text.empty() ? text : title + text + kLineEnd;
}

std::string new_id() {
    ZNGUID id{};
    guid_gen(&id);
    char16_t text[40];
    guid_to_str(&id, text, 0);
    return platform::to_utf8(text);
}

std::string domain_of(std::u16string_view address) {
    std::string domain = one_line(address);
    domain.erase(0, domain.rfind('@') + 1);
    domain.resize(std::min(domain.size(), domain.find_first_of("<> \t")));
    return domain.empty() ? "localhost" : domain;
}

}  // namespace

int MailMessage::AddRecipient(std::u16string_view address, std::u16string_view name,
                              RECIPIENTS_TYPE type) {
    if (is_known(type)) {
        address = platform::trimmed(address, u" ");
        recipients_[type].push_back({std::u16string(address.substr(0, kLongestField)),
                                     std::u16string(name.substr(0, kLongestField))});
    }
    return 1;
}

int MailMessage::AddMultipleRecipients(std::u16string_view list, RECIPIENTS_TYPE type) {
    for (size_t start = 0; start <= list.size();) {
        const std::u16string_view piece = list.substr(start, list.find(';', start) - start);
        start += piece.size() + 1;
        const size_t open = piece.find('<'), close = piece.find('>', open);
        if (open == piece.npos) {
            AddRecipient(piece, u"", type);
        } else if (close != piece.npos) {
            AddRecipient(piece.substr(open + 1, close - open - 1), piece.substr(0, open), type);
        } else {
            return 0;
        }
    }
    return 1;
}

void MailMessage::RemRecipient(RECIPIENTS_TYPE type) {
    if (is_known(type)) recipients_[type].clear();
}

int MailMessage::GetNumRecipients(RECIPIENTS_TYPE type) const {
    return is_known(type) ? recipients_[type].size() : 0;
}

int MailMessage::GetRecipient(std::u16string& address, std::u16string& name, int index,
                              RECIPIENTS_TYPE type) const {
    if (index < 0 || index >= GetNumRecipients(type)) return 0;
    address = recipients_[type][index].address;
    name = recipients_[type][index].name;
    return 1;
}

MailMessage::MailMessage() : id_(new_id()) {}

MailMessage::Text MailMessage::FormatMessageW() const {
    return {prepare_header() + kLineEnd, prepare_body()};
}

std::string MailMessage::prepare_header() const {
    return platform::format(
        "%s%s%sDate: %s\r\nMessage-ID: <%s@%s>\r\nSubject: %s\r\nX-Mailer: %s\r\n",
        sender_name.empty() ? "From: " + one_line(sender) + kLineEnd
                            : address_line("From: ", {{sender, sender_name}}),
        address_line("To: ", recipients_[kMailTo]), address_line("Cc: ", recipients_[kMailCc]),
        date_text(), id_, domain_of(sender), header_words(subject), header_words(mailer));
}

std::string MailMessage::prepare_body() const {
    std::string text = mail_lines(body);
    end_line(text);
    return text;
}

}  // namespace zn
