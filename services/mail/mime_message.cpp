#include "services/mail/mime_message.h"

#include "common/files/file_io.h"
#include "platform/files/path_parts.h"
#include "platform/text/format.h"
#include "platform/text/trim.h"
#include "services/mail/mail_text.h"

namespace zn {
namespace {

constexpr char kBoundary[] = "XR_MAIL_PaRt_BoUnDaRy_05151998";

// Whether the text can be sent as it is, and can't be taken for the start of another part.
bool can_go_plain(const std::string& lines) {
    constexpr size_t kLongestLine = 998;
    size_t length = 0;
    for (const char c : lines) {
        length = c == '\n' ? 0 : length + 1;
        if (length > kLongestLine) return false;
    }
    return is_ascii(lines) && lines.find(kBoundary) == lines.npos;
}

std::string text_part(std::u16string_view text, size_t width) {
    const std::string lines = mail_lines(text), wrapped = wrap_lines(lines, width);
    if (can_go_plain(wrapped)) {
        return "Content-Type: text/plain\r\nContent-Transfer-Encoding: 7Bit\r\n\r\n" + wrapped;
    }
    return "Content-Type: text/plain; charset=utf-8\r\nContent-Transfer-Encoding: base64\r\n\r\n" +
           base64_lines(lines);
}

// The file name as the value of a header's parameter, with the "=" before it. A name with blanks or
// foreign letters is written as in RFC 2231.
std::string file_parameter(std::u16string_view path) {
    const std::string name = one_line(platform::name_of(path));
    std::string escaped;
    for (const unsigned char c : name) {
        const bool plain = (c < 0x80 && isalnum(c)) || c == '.' || c == '-' || c == '_';
        escaped += plain ? std::string(1, c) : platform::format("%%%02X", c);
    }
    return escaped == name ? '=' + name : "*=utf-8''" + escaped;
}

// A file that can't be opened is still named, so that the reader knows what is missing.
std::string file_part(const std::u16string& path) {
    const std::string name = file_parameter(path);
    const std::string header = platform::format(
        "Content-Type: application/octet-stream; file%s\r\nContent-Transfer-Encoding: base64\r\n"
        "Content-Disposition: attachment; filename%s\r\n\r\n",
        name, name);
    FileIO file;
    if (!file.Open(path.c_str(), kFileRead | kFileShareRead)) return header;
    std::string bytes;
    char block[16384];
    while (const uint32_t size = file.Read(block, sizeof block)) bytes.append(block, size);
    return header + base64_lines(bytes) + kLineEnd;
}

}  // namespace

int MIMEMessage::AddMIMEPart(std::u16string_view content, PartType type) {
    parts_.insert(type == kText ? parts_.begin() : parts_.end(),
                  {type, std::u16string(platform::trimmed(content, u" "))});
    return 1;
}

int MIMEMessage::RemMIMEPart() {
    parts_.clear();
    return 1;
}

std::string MIMEMessage::prepare_header() const {
    return MailMessage::prepare_header() +
           platform::format("MIME-Version: 1.0\r\nContent-Type: multipart/mixed; boundary=%s\r\n",
                            kBoundary);
}

std::string MIMEMessage::prepare_body() const {
    std::string text = "This is a multi-part message in MIME format.\r\n\r\n";
    const auto append = [&](const std::string& part) {
        text += platform::format("--%s\r\n", kBoundary) + part;
        end_line(text);
    };
    if (!body.empty()) append(text_part(platform::trimmed(body, u" "), GetCharsPerLine()));
    for (const auto& [type, content] : parts_) {
        append(type == kText ? text_part(content, GetCharsPerLine()) : file_part(content));
    }
    return text + platform::format("--%s--\r\n", kBoundary);
}

}  // namespace zn
