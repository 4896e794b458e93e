// Offers the languages of the recorder's skin in the settings.
#pragma once

namespace zn {

class ServerSettings;

constexpr char16_t kServerProfile[] = u"res\\znresprofile_std_svr.xml";

// Writes them into the language record. The chosen one stays, if the skin has it.
void publish_languages(ServerSettings& settings);

}  // namespace zn
