#include "common/xml/text/file_text.h"

#include <cstring>

#include "platform/text/trim.h"
#include "platform/text/utf.h"

namespace zn {

std::u16string xml_file_text(std::string_view bytes) {
    const std::string_view narrow = platform::trimmed(bytes, "\xEF\xBB\xBF \t\r\n");
    // The second byte of a wide '<' is 0.
    if (narrow.size() > 1 && narrow[0] == '<' && narrow[1] != 0) {
        std::u16string text = platform::to_utf16(narrow);
        if (text.starts_with(u"<?xml")) text.erase(0, text.find('>') + 1);
        return u"<?xml version=\"1.0\" encoding=\"UNICODE\"?>" + text;
    }
    std::u16string text(bytes.size() / sizeof(char16_t), 0);
    memcpy(text.data(), bytes.data(), text.size() * sizeof(char16_t));  // `bytes` may be unaligned
    return text;
}

}  // namespace zn
