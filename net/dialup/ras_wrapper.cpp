#include "net/dialup/ras_wrapper.h"

#include "common/sync/threads.h"
#include "platform/dialup/dialup.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

constexpr char16_t kEntry[] = u"T Network";
constexpr uint32_t kProtocolIp = 4;
constexpr uint32_t kFramingPpp = 1;
constexpr uint32_t kEntryOptions = 0x4E18;

struct Progress {
    uint32_t state;
    const char16_t* text;
};

constexpr Progress kProgress[] = {
    {0, u"Opening the port..."},
    {1, u"Port has been opened successfully"},
    {2, u"Connecting to the device..."},
    {3, u"The device has connected successfully."},
    {4, u"All devices in the device chain have successfully connected."},
    {5, u"Verifying the user name and password..."},
    {6, u"An authentication event has occurred."},
    {7, u"Requested another validation attempt with a new user."},
    {8, u"Server has requested a callback number."},
    {9, u"The client has requested to change the password"},
    {10, u"Registering your computer on the network..."},
    {11, u"The link-speed calculation phase is starting..."},
    {12, u"An authentication request is being acknowledged."},
    {13, u"Reauthentication (after callback) is starting. "},
    {14, u"The client has successfully completed authentication."},
    {15, u"The line is about to disconnect for callback."},
    {16, u"Delaying to give the modem time to reset for callback."},
    {17, u"Waiting for an incoming call from server."},
    {18, u"Projection result information is available."},
    {19, u"User authentication is being initiated or retried."},
    {20, u"Client has been called back and is about to resume authentication."},
    {21, u"Logging on to the network..."},
    {22, u"Subentry has been connected"},
    {23, u"Subentry has been disconnected"},
    {0x1000, u"Terminal state supported by RASPHONE.EXE."},
    {0x1001, u"Retry authentication state supported by RASPHONE.EXE."},
    {0x1002, u"Callback state supported by RASPHONE.EXE."},
    {0x1003, u"Change password state supported by RASPHONE.EXE."},
    {platform::kDialConnected, u"Connect to remote server successfully!\n Please wait..."},
    {platform::kDialDisconnected, u"Disconnected"},
};

}  // namespace

CRasWrapper::~CRasWrapper() {
    if (dialled_) platform::hang_up(kEntry);
}

void CRasWrapper::CtrlYield() {
    platform::MSG message;
    if (platform::take_message(message)) platform::dispatch_message(message);
}

int CRasWrapper::Connect(ZnStringW phone, ZnStringW user, ZnStringW password) {
    stop_ = false;
    GetModemName();
    phone_ = phone;
    user_ = user;
    password_ = password;
    if (!CreateDialUpEntry()) return 0;
    if (IsConnected(kEntry)) {
        dialled_ = false;
        platform::hang_up(kEntry);
        return 0;
    }
    return DialUpNetwork();
}

void CRasWrapper::DisConnect() {
    stop_ = true;
    dialled_ = false;
    platform::hang_up(kEntry);
}

int CRasWrapper::IsConnected(ZnStringW entry) {
    return platform::dial_state(entry.str()).state == platform::kDialConnected;
}

int CRasWrapper::GetModemName() {
    const auto devices = platform::dial_devices();
    if (!devices) {
        status_ = u"Fail to get modem count!";
        return 0;
    }
    for (const platform::DialDevice& device : *devices) {
        if (ZnStringW(device.type).compare_nocase(u"MODEM") != 0) continue;
        modem_ = device.name;
        status_ = u"Success to get Modem name!";
        return 1;
    }
    status_ = u"There is no modem installed in your computer!";
    return 0;
}

ZnStringW CRasWrapper::GetCurrentModemName() {
    const auto entry = platform::find_dial_entry(kEntry);
    return entry ? entry->device : std::u16string();
}

int CRasWrapper::CreateDialUpEntry() {
    // An entry without a device was made while the PC had no modem, so it is made anew.
    const auto known = platform::find_dial_entry(kEntry);
    if (known && !known->device.empty()) return 1;
    const platform::DialEntry entry{kEntry,      phone_.str(), u"modem",     modem_.str(),
                                    kProtocolIp, kFramingPpp,  kEntryOptions};
    if (platform::save_dial_entry(entry)) return 1;
    status_ = u"Fail to Set T Network Entry!";
    return 0;
}

int CRasWrapper::DialUpNetwork() {
    const auto entry = platform::find_dial_entry(kEntry);
    if (!entry || !platform::dial(*entry, phone_.str(), user_.str(), password_.str())) return 0;
    dialled_ = false;
    for (;;) {
        CtrlYield();
        if (stop_) {
            // DisConnect may have hung up before the dialling began.
            platform::hang_up(kEntry);
            return 0;
        }
        const platform::DialState line = platform::dial_state(kEntry);
        for (const Progress& step : kProgress) {
            if (step.state == line.state) status_ = step.text;
        }
        thr_sleep_ms(100);
        if (line.error != 0) {
            status_ = line.error_text.empty() ? u"Fail to get error string" : line.error_text;
            if (line.extended_error) {
                status_.append_format(u" Extended Error Code: %d", line.extended_error);
            }
            platform::hang_up(kEntry);
            return 0;
        }
        if (line.state == platform::kDialConnected) return dialled_ = true;
        if (line.state == platform::kDialDisconnected) return 0;
    }
}

}  // namespace zn
