// The text of a mail: sender, recipients, subject and body, made into header lines and a body that
// a server takes. Nothing that a caller passes can add a header line.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace zn {

enum RECIPIENTS_TYPE : int { kMailTo, kMailCc, kMailBcc };

class MailMessage {
 public:
    struct CRecipient {
        std::u16string address, name;  // at most 127 units each
    };
    // In UTF-8, lines ended by CR LF; the header with the empty line after it.
    struct Text {
        std::string header, body;
    };

    std::u16string sender, sender_name, subject, body;  // sender_name may be empty
    std::u16string mailer = u"XR Mail";
    // Addresses that have got the mail, or never will. Further tries don't send to them, but still
    // name them under "To" and "Cc".
    std::set<std::u16string> settled;

    MailMessage();
    virtual ~MailMessage() = default;

    // An unknown type has no recipients and takes none.
    int AddRecipient(std::u16string_view address, std::u16string_view name, RECIPIENTS_TYPE type);
    // Addresses, or "name<address>", with ";" between them. Stops at one without its ">" and
    // returns 0.
    int AddMultipleRecipients(std::u16string_view list, RECIPIENTS_TYPE type);
    void RemRecipient(RECIPIENTS_TYPE type);
    int GetNumRecipients(RECIPIENTS_TYPE type) const;
    int GetRecipient(std::u16string& address, std::u16string& name, int index,
                     RECIPIENTS_TYPE type) const;

    void SetCharsPerLine(uint32_t count) { chars_per_line_ = count; }
    uint32_t GetCharsPerLine() const { return chars_per_line_; }

    // Leaves the message as it is, so it can be sent again.
    Text FormatMessageW() const;

 protected:
    virtual std::string prepare_header() const;
    virtual std::string prepare_body() const;

 private:
    static bool is_known(RECIPIENTS_TYPE type) { return type >= kMailTo && type <= kMailBcc; }

    // The same for each try, so that somebody who gets the mail twice can tell.
    const std::string id_;
    std::vector<CRecipient> recipients_[3];
    uint32_t chars_per_line_ = 76;
};

}  // namespace zn
