#include "common/log/log_text.h"

#include "platform/files/names.h"

namespace zn {
namespace {

using View = std::u16string_view;

bool is_space(char16_t c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

// Letters have higher codes than all of these signs, so most characters take one comparison.
bool ends_name(char16_t c) {
    return c <= '>' && (is_space(c) || View(u"=<>/\"'").find(c) != View::npos);
}

bool is_name(View name, View wanted) {
    return name.size() == wanted.size() && platform::compare_names(name, wanted) == 0;
}

View* field_of(StoredLogRecord& record, View name) {
    static constexpr struct {
        View name;
        View StoredLogRecord::* field;
    } kFields[] = {{u"date", &StoredLogRecord::date},
                   {u"time", &StoredLogRecord::time},
                   {u"level", &StoredLogRecord::level},
                   {u"type", &StoredLogRecord::type},
                   {u"contents", &StoredLogRecord::contents}};
    for (const auto& known : kFields) {
        if (is_name(name, known.name)) return &(record.*known.field);
    }
    return nullptr;
}

}  // namespace

bool LogText::next(StoredLogRecord& record) {
    for (;;) {
        const size_t start = rest_.find(u'<');
        if (start == View::npos) return false;
        rest_.remove_prefix(start + 1);
        record = {};
        if (read_element(record)) return true;
    }
}

// Reads the element after a '<'. False when it was cut, or is no record.
bool LogText::read_element(StoredLogRecord& record) {
    bool is_record = is_name(read_name(), u"item");
    for (;;) {
        skip_space();
        if (rest_.empty() || rest_[0] == '<') return false;
        if (rest_[0] == '/' || rest_[0] == '>') return is_record;
        View* field = field_of(record, read_name());
        skip_space();
        View value;
        if (!rest_.empty() && rest_[0] == '=') {
            rest_.remove_prefix(1);
            skip_space();
            if (!read_value(value)) return false;
        } else if (!rest_.empty() && (rest_[0] == '"' || rest_[0] == '\'')) {
            rest_.remove_prefix(1);
        }
        if (field) *field = value;
        is_record = is_record && field;
    }
}

// Reads up to the quote that closes the value. If another record begins before that, this one was
// cut.
bool LogText::read_value(View& value) {
    if (rest_.empty() || (rest_[0] != '"' && rest_[0] != '\'')) return !rest_.empty();
    const char16_t quote = rest_[0];
    for (size_t i = 1; i < rest_.size(); ++i) {
        if (rest_[i] == quote) {
            value = rest_.substr(1, i - 1);
            rest_.remove_prefix(i + 1);
            return true;
        }
        if (rest_[i] == '<' && rest_.substr(i).starts_with(u"<item date=")) {
            rest_.remove_prefix(i);
            return false;
        }
    }
    rest_ = {};
    return false;
}

View LogText::read_name() {
    size_t length = 0;
    while (length < rest_.size() && !ends_name(rest_[length])) ++length;
    const View name = rest_.substr(0, length);
    rest_.remove_prefix(length);
    return name;
}

void LogText::skip_space() {
    while (!rest_.empty() && is_space(rest_[0])) rest_.remove_prefix(1);
}

void make_log_text(std::u16string& message) {
    for (char16_t& c : message) {
        if (c == '"') c = '\'';
        if (c == '<' || c == '>' || c == '\r' || c == '\n') c = ' ';
    }
}

std::u16string log_value(View value) {
    std::u16string text(value);
    std::erase_if(text, [](char16_t c) { return c == '\t' || c == '\r' || c == '\n' || c == '='; });
    return text;
}

}  // namespace zn
