// The records of a page. They are its members, and are loaded and saved in their order:
//
//     Edited<cfgSET_MOTION> motion_{*this};
//     Shown<cfgSET_DTFORMAT> formats_{*this};
#pragma once

#include "config/record_types.h"
#include "config/records/join.h"
#include "programs/setup/page/setup_line.h"

namespace zn {

class SetupPanel;

// A record of a page, of any setup type. The lists of accounts have a class of their own.
class PageRecord {
 public:
    PageRecord(SetupPanel& page, int type);
    virtual ~PageRecord() = default;
    PageRecord(const PageRecord&) = delete;
    PageRecord& operator=(const PageRecord&) = delete;

    int type() const { return type_; }
    bool is_loaded() const { return loaded_; }

    // SetupPanel calls these. Takes over what has arrived, in the place of all edits: a record of
    // that type, or `size` bytes of an account list. False when it cannot be read.
    virtual bool take(const void* record, int size) = 0;
    virtual bool is_changed() const = 0;
    // Takes over what somebody else has saved meanwhile, and keeps the edits, too. False when
    // nobody has saved anything, or when the recorder does not answer.
    virtual bool join() { return false; }
    virtual bool save(int last) = 0;  // false when the recorder has not taken it
    virtual void keep() = 0;          // what was saved counts as unchanged now

 private:
    friend class SetupPanel;

    const int type_;
    bool loaded_ = false;
};

// A record that the page only reads, such as the formats of dates.
template <class Record>
class Shown : public PageRecord {
 public:
    explicit Shown(SetupPanel& page) : PageRecord(page, kSetupTypeOf<Record>) {}

    const Record& operator*() const { return record_; }
    const Record* operator->() const { return &record_; }

    bool take(const void* record, int) override {
        record_ = *static_cast<const Record*>(record);
        return true;
    }
    bool is_changed() const override { return false; }
    bool save(int) override { return true; }
    void keep() override {}

 private:
    Record record_{};
};

// A record that the page edits. Keeps both the edits and what the recorder has.
template <class Record>
class Edited : public PageRecord {
 public:
    explicit Edited(SetupPanel& page) : PageRecord(page, kSetupTypeOf<Record>) {}

    Record& operator*() { return record_; }
    const Record& operator*() const { return record_; }
    Record* operator->() { return &record_; }
    const Record* operator->() const { return &record_; }
    const Record& saved() const { return saved_; }

    bool take(const void* record, int) override {
        record_ = saved_ = *static_cast<const Record*>(record);
        return true;
    }
    bool is_changed() const override { return !(record_ == saved_); }
    bool join() override {
        Record theirs;
        if (!setup_line().LoadSync(type(), &theirs) ||
            setup_equal(Record::record(), &theirs, &saved_))
            return false;
        record_ = joined(saved_, std::move(record_), theirs);
        saved_ = std::move(theirs);
        return true;
    }
    bool save(int last) override { return setup_line().SaveSync(type(), &record_, last); }
    void keep() override { saved_ = record_; }

 private:
    Record record_{}, saved_{};
};

}  // namespace zn
