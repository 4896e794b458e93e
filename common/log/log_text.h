// The text of a day file, record by record:
//
//     <item date="2007/10/01" time="13:05:09" level="normal" type="network" contents="..."/>
//
// A program that is killed while it writes may leave a cut record, and the next record then follows
// on the same line. Readers find that next record by its '<', so `contents` never has a '<'. Nor
// does it have a '"', which would end the value.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// The values of a record, as they stand in the file.
struct StoredLogRecord {
    std::u16string_view date, time, level, type, contents;
};

class LogText {
 public:
    explicit LogText(std::u16string_view text) : rest_(text) {}
    // The next whole record; false at the end.
    bool next(StoredLogRecord& record);

 private:
    bool read_element(StoredLogRecord& record);
    bool read_value(std::u16string_view& value);
    std::u16string_view read_name();
    void skip_space();

    std::u16string_view rest_;
};

// Replaces the characters that the text of a record can't have.
void make_log_text(std::u16string& message);
// A stored value as users read it: without tabs, line ends and '='.
std::u16string log_value(std::u16string_view value);

}  // namespace zn
