// Offers the languages of the recorder's skin in the settings.
#pragma once

namespace zn {

class ServerSettings;

constexpr char16_t kServerProfile[] = u"res\\znresprofile_std_svr.xml";

// Writes the skin's languages into the language record. The chosen language stays if the skin has
// it.
void publish_languages(ServerSettings& settings);

}  // namespace zn
