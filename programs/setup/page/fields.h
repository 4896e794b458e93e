// The table of a page's fields. A row joins a control to a member of the record. The same table
// fills the controls and reads them back.
//
//     constexpr Field<cfgSET_DDNS> kFields[] = {
//         {u"IDC_SET_DDNS_ID", &cfgSET_DDNS::szAccountId, 63},
//         {u"IDC_SET_DDNS_START_APP", &cfgSET_DDNS::bsyncStart, 2},
//
//     show_fields(*this, kFields, *ddns_);
//     read_fields(*this, kFields, *ddns_);
//
// A control is an edit, a combo box (whose items have the numbers as their data), a check box or a
// slider. Reading leaves the record alone where the skin has no such control, or where a list lacks
// the stored value and so shows nothing. Otherwise a page that was only looked at would ask about
// changes.
#pragma once

#include <algorithm>
#include <limits>
#include <variant>

#include "config/records/fields.h"
#include "gui/engine/engine.h"

namespace zn {

template <class Record>
struct Field {
    const char16_t* control;
    std::variant<SetupText Record::*, uint8_t Record::*, int16_t Record::*, uint16_t Record::*,
                 int32_t Record::*, uint32_t Record::*, int64_t Record::*, uint64_t Record::*>
        member;
    // For an edit, how many characters it takes; 0 for any number. For a check box, the bits that
    // it stands for; 0 for the whole value, as 1 or 0.
    int limit = 0;
};

// Show or read a single control, without a table. read_number returns `number` when the skin lacks
// the control or a list shows no choice, and 0 for an empty edit.
void show_text(const SkinEngine& panel, ControlId control, const char16_t* text, int limit = 0);
void show_number(const SkinEngine& panel, ControlId control, int64_t number, int limit = 0);
// Keeps the record's text unless the user has changed it. A record may have no text or an empty
// one, and both look the same to him.
void read_text(const SkinEngine& panel, ControlId control, SetupText& text);
int64_t read_number(const SkinEngine& panel, ControlId control, int64_t number, int limit = 0);
std::u16string chosen_text(const SkinEngine& panel, ControlId box);  // "" without a choice

void tell(const char16_t* text_id);  // in a message box

// Whether a path begins with its drive, "E:\\". Any other would lead into the recorder's own
// folder.
bool is_folder_path(std::u16string_view path);

template <class Record, size_t N>
void show_fields(const SkinEngine& panel, const Field<Record> (&fields)[N], const Record& record) {
    for (const Field<Record>& field : fields) {
        std::visit(
            [&](auto member) {
                if constexpr (std::is_same_v<decltype(member), SetupText Record::*>) {
                    show_text(panel, field.control, record.*member, field.limit);
                } else {
                    show_number(panel, field.control, static_cast<int64_t>(record.*member),
                                field.limit);
                }
            },
            field.member);
    }
}

template <class Record, size_t N>
void read_fields(const SkinEngine& panel, const Field<Record> (&fields)[N], Record& record) {
    for (const Field<Record>& field : fields) {
        std::visit(
            [&](auto member) {
                auto& value = record.*member;
                using Value = std::remove_reference_t<decltype(value)>;
                if constexpr (std::is_same_v<Value, SetupText>) {
                    read_text(panel, field.control, value);
                } else {
                    const int64_t read =
                        read_number(panel, field.control, static_cast<int64_t>(value), field.limit);
                    using Limits = std::numeric_limits<Value>;
                    value = sizeof(Value) == sizeof read
                                ? static_cast<Value>(read)
                                : static_cast<Value>(
                                      std::clamp<int64_t>(read, static_cast<int64_t>(Limits::min()),
                                                          static_cast<int64_t>(Limits::max())));
                }
            },
            field.member);
    }
}

// Connects two arrow buttons (`spin`) to the edit beside them, so that they step its number between
// `least` and `most`.
void join_spin(const SkinEngine& panel, ControlId spin, ControlId edit, int least, int most);

// A length of time in three combo boxes, up to 23:59:59. Of a longer one they show 0 hours, and the
// right minutes and seconds.
struct DurationBoxes {
    const char16_t *hours, *minutes, *seconds;
};
void fill_duration(const SkinEngine& panel, const DurationBoxes& boxes);
void show_duration(const SkinEngine& panel, const DurationBoxes& boxes, uint32_t seconds);
void read_duration(const SkinEngine& panel, const DurationBoxes& boxes, uint32_t& seconds);

}  // namespace zn
