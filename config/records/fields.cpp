#include "config/records/fields.h"

#include "common/text/value_text.h"
#include "config/records/members.h"

namespace zn {

SetupText::SetupText(const char16_t* text) {
    if (!text) return;
    const std::u16string_view source = text;
    text_ = new char16_t[source.size() + 1];
    text_[source.copy(text_, source.size())] = 0;
}

int32_t setup_size(const SetupRecord& record, const void* data) {
    int32_t size = 0;
    for (const SetupField& field : record.fields) {
        size += field.counted;
        if (field.attribute.type == kValueText) {
            size += str_len(member<SetupText>(data, field));
        } else if (field.items) {
            const XmlList& list = member<XmlList>(data, field);
            for (int i = 0; i < list.count; ++i) {
                size += setup_size(field.items(), item_at(list, field.items(), i));
            }
        }
    }
    return size;
}

void setup_release(const SetupRecord& record, void* data) {
    for (const SetupField& field : record.fields) {
        if (field.attribute.type == kValueText) {
            member<SetupText>(data, field) = nullptr;
        } else if (field.items) {
            setup_release(field.items(), member<XmlList>(data, field));
        }
    }
}

void setup_release(const SetupRecord& record, XmlList& list) {
    for (int i = 0; i < list.count; ++i) setup_release(record, item_at(list, record, i));
    delete[] static_cast<char*>(list.items);
    list = {};
}

void setup_complete(const SetupRecord& record, void* data, void* whole) {
    for (const SetupField& field : record.fields) {
        if (!field.items) continue;
        XmlList& list = member<XmlList>(data, field);
        XmlList& longer = member<XmlList>(whole, field);
        const SetupRecord& items = field.items();
        for (int i = 0; i < std::min(list.count, longer.count); ++i)
            setup_complete(items, item_at(list, items, i), item_at(longer, items, i));
        if (list.count >= longer.count) continue;
        // Items can be moved byte by byte, because they only point to what they own.
        char* const kept = static_cast<char*>(list.items);
        std::swap_ranges(kept, kept + list.count * items.size, static_cast<char*>(longer.items));
        std::swap(list, longer);
    }
}

std::unique_ptr<XmlSchema> setup_schema(const SetupRecord& record, const std::u16string& path) {
    auto schema = std::make_unique<XmlSchema>(path, record.size);
    for (const SetupField& field : record.fields) {
        if (field.items) {
            schema->AddChild(setup_schema(field.items(), path + u'\\' + field.attribute.name),
                             field.attribute.offset);
        } else {
            schema->AddItem(field.attribute);
        }
    }
    return schema;
}

}  // namespace zn
