// The handlers of the control requests, a file for each group. request_table.cpp has checked login
// and right, and read the body, before it calls one; only log_in comes before the login, and reads
// its body itself. A handler answers and returns true, or returns false to have the request
// refused.
#pragma once

#include "server/engine/requests/request.h"
#include "services/packets/account_bodies.h"
#include "services/packets/device_bodies.h"
#include "services/packets/log_query.h"
#include "services/packets/store_bodies.h"

namespace zn::requests {

// login.cpp
bool log_in(Request& request, PacketView body);
bool switch_login_id(Request& request, const PKB_SWITCH_LOGIN_ID_REQ& body);
bool set_ask_flags(Request& request, const PKB_ASK_FLAGS_REQ& body);

// accounts.cpp
bool get_user_rights(Request& request, const PKB_USER_PMS_REQ& body);
bool get_account(Request& request, const uint32_t& file);
bool set_account(Request& request, const PKB_SET_ACCOUNT_REQ& body);

// setup.cpp: each type of record has rights of its own.
bool load_setup(Request& request, const uint32_t& type);
bool save_setup(Request& request, const PKB_SET_CFG_REQ& body);
bool load_setup_panel(Request& request, const uint32_t& type);

// status.cpp
bool get_server_info(Request& request);
bool get_server_version(Request& request);
bool get_system_info(Request& request);
bool get_camera_states(Request& request);
bool get_alarm_inputs(Request& request);
bool get_alarm_outputs(Request& request);
bool get_serial_ports(Request& request);
bool get_disk_health(Request& request);
bool is_port_used(Request& request, const uint32_t& port);
bool get_remote_count(Request& request);
bool get_server_list(Request& request);

// system.cpp
bool get_log(Request& request, const LogQuery& body);
bool get_date_time_zone(Request& request);
bool set_date_time(Request& request, const PKB_SET_DATE_TIME_REQ& body);
bool set_time_zone(Request& request, const uint32_t& index);
bool reboot(Request& request);

// store.cpp
bool get_timeline(Request& request, const PKB_RANGE_REQ& body);
bool get_recorded_days(Request& request, const PKB_REC_DAY_REQ& body);
bool get_recorded_period(Request& request);
bool is_anything_recorded(Request& request, const PKB_RANGE_REQ& body);
bool update_recorded_time(Request& request, const PKB_UPDATE_RECORDED_REQ& body);
bool get_backup_size(Request& request, const PKB_BACKUP_SIZE_REQ& body);
bool get_store_figures(Request& request);
bool get_overwriting(Request& request);
bool get_drives(Request& request);
bool set_drives(Request& request, const PKB_SET_STG_REQ& body);
bool toggle_instant_recording(Request& request, const PKB_INST_REC_REQ& body);

// backup.cpp
bool get_backup_devices(Request& request);
bool start_backup_elsewhere(Request& request, const PKB_START_BACKUP_REQ& body);
bool start_backup_here(Request& request, const PKB_REMOTE_BACKUP_REQ& body);

// devices.cpp
bool turn_camera(Request& request, const PKB_PTZ_REQ& body);
bool find_transactions(Request& request, const PKB_POS_TRS_REQ& body);
bool get_receipt(Request& request, const PKB_POS_TRS_ITEM_REQ& body);
bool show_on_spot_output(Request& request, const PKB_SPOT_FULL_EVENT_REQ& body);
bool show_on_spot_monitor(Request& request, const PKB_SPOT_DISP_CAM_REQ& body);
bool note_top_application(Request& request, const uint16_t& application);
bool note_selected_camera(Request& request, const int32_t& camera);
bool note_division(Request& request, const uint16_t& division);
bool note_application_status(Request& request, const uint16_t& status);
bool show_on_board(Request& request, const PKB_CAM_VIP_REQ& body);
bool stop_showing_on_board(Request& request);
bool adjust_picture(Request& request, const PKB_VID_ADJ_REQ& body);

}  // namespace zn::requests
