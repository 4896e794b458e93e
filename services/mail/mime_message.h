// A mail of several parts: its text, and files that are attached.
#pragma once

#include "services/mail/mail_message.h"

namespace zn {

class MIMEMessage : public MailMessage {
 public:
    enum PartType { kText, kAttachment };

    // The content is the text, or the path of a file that is read when the mail is sent; blanks at
    // its ends are dropped. Texts go to the front, attachments to the end.
    int AddMIMEPart(std::u16string_view content, PartType type);
    int RemMIMEPart();

 protected:
    std::string prepare_header() const override;
    std::string prepare_body() const override;

 private:
    struct CMIMEPart {
        PartType type;
        std::u16string content;
    };
    std::vector<CMIMEPart> parts_;
};

}  // namespace zn
