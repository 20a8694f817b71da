import type { ViewClass } from "@/base/view";

/** A screen's module exports its class as its default. */
export type LoadScreen = () => Promise<{ default: ViewClass }>;

/** The screens that are there, by the path of their module. Each is a file that loads when needed. */
const screens = {
  application_dashboard: () => import("./arming/application_dashboard"),
  "common/email_confirmation": () => import("@/common/account/email_confirmation"),
  "common/eula_and_privacy_notice": () => import("@/common/account/eula_and_privacy_notice"),
  controls: () => import("./devices/list/controls"),
  debug: () => import("./debug/debug"),
  detail: () => import("./devices/list/detail"),
  "devices/change_network_status": () => import("./devices/settings/change_network_status"),
  "devices/connected_to_panel": () => import("./devices/settings/connected_to_panel"),
  "devices/device_arm_mode": () => import("./devices/settings/device_arm_mode"),
  "devices/device_security_mode": () => import("./devices/settings/device_security_mode"),
  "devices/device_view": () => import("./devices/settings/device_view"),
  "devices/lock_sensor_led_indication": () =>
    import("./devices/settings/lock_sensor_led_indication"),
  "devices/lock_sensor_locked_position": () =>
    import("./devices/settings/lock_sensor_locked_position"),
  "devices/lock_sensor_reporting_interval": () =>
    import("./devices/settings/lock_sensor_reporting_interval"),
  "devices/mimo_general_input": () => import("./devices/settings/mimo_general_input"),
  "devices/mimo_general_output": () => import("./devices/settings/mimo_general_output"),
  "devices/mimo_input_output": () => import("./devices/settings/mimo_input_output"),
  "devices/passcode_length": () => import("./devices/settings/passcode_length"),
  "devices/repeater_main_channel": () => import("./devices/settings/repeater_main_channel"),
  default_hubs_list_view: () => import("./settings/set_default_hub_list"),
  "devices/create_devices_list": () => import("./devices/adding/create_devices_list"),
  "devices/create_universal_transmitter_view": () =>
    import("./devices/adding/create_universal_transmitter_view"),
  "devices/select_device_owner_view": () => import("./devices/adding/select_device_owner_view"),
  "devices/set_universal_transmitter_type": () =>
    import("./devices/adding/set_universal_transmitter_type"),
  "devices/repeater_serial": () => import("./devices/adding/repeater_serial"),
  "login/apn/apnCountry": () => import("@/modules/login/mobile_data/apn_country"),
  "login/apn/apnOperator": () => import("@/modules/login/mobile_data/apn_operator"),
  "login/apn/apnSettings": () => import("@/modules/login/mobile_data/apn_settings"),
  "login/ftr/ftr_tutorial": () => import("@/modules/login/registration/ftr_tutorial"),
  "devices/select_panel": () => import("./devices/adding/select_panel"),
  "events/events_list": () => import("./history/events_list"),
  datepicker: () => import("./history/datepicker"),
  events_filter: () => import("./history/events_filter"),
  ipdplayer: () => import("./video/ipdplayer"),
  video_filter: () => import("./video/video_filter"),
  "emergencyContacts/edit_contact": () => import("./contacts/edit_contact"),
  "emergencyContacts/emergency_list": () => import("./contacts/emergency_list"),
  info_center: () => import("./info_center/info_center"),
  controlerrors_filter: () => import("./info_center/controlerrors_filter"),
  "ipCamera/ip_camera_cloud_date": () => import("./video/ip_camera_cloud_date"),
  "ipCamera/find_camera": () => import("./cameras/find_camera"),
  "ipCamera/ip_camera_add_manual": () => import("./cameras/ip_camera_add_manual"),
  "ipCamera/ip_camera_add_method": () => import("./cameras/ip_camera_add_method"),
  "ipCamera/ip_camera_sd_card_recording_mode": () =>
    import("./cameras/ip_camera_sd_card_recording_mode"),
  "ipCamera/ip_camera_sd_card_sensitivity_mode": () =>
    import("./cameras/ip_camera_sd_card_sensitivity_mode"),
  "ipCamera/ip_camera_sd_card_settings": () => import("./cameras/ip_camera_sd_card_settings"),
  "ipCamera/wifi/find_wifi": () => import("./cameras/find_wifi"),
  "ipCamera/wifi/wifi_network_band": () => import("./cameras/wifi_network_band"),
  "ipCamera/wifi/wifi_network_encryption": () => import("./cameras/wifi_network_encryption"),
  "ipCamera/wifi/wifi_network_settings": () => import("./cameras/wifi_network_settings"),
  "ipCamera/ip_camera_manager_player": () => import("./video/ip_camera_manager_player"),
  favorites: () => import("./favorites/favorites"),
  "shortcuts/shortcuts_detail": () => import("./favorites/shortcuts_detail"),
  "shortcuts/shortcuts_list": () => import("./favorites/shortcuts_list"),
  "gallery/sd_card_recordings": () => import("./video/sd_card_recordings"),
  "gallery/video_events_list": () => import("./video/video_events_list"),
  video: () => import("./video/video"),
  "fullscreen/about": () => import("@/modules/fullscreen/about"),
  "rules/action_armmodes": () => import("./rules/action_armmodes"),
  "rules/action_devices": () => import("./rules/action_devices"),
  "rules/bulb_colours": () => import("./rules/bulb_colours"),
  "rules/choose_action_type": () => import("./rules/choose_action_type"),
  "rules/older_schedule": () => import("./rules/older_schedule"),
  "rules/select_rule_trigger": () => import("./rules/select_rule_trigger"),
  "rules/smart_rules": () => import("./rules/smart_rules"),
  "rules/smart_rules_add_name": () => import("./rules/smart_rules_add_name"),
  "rules/smart_rules_details": () => import("./rules/smart_rules_details"),
  "rules/smart_rules_ipd_camera_details": () => import("./rules/smart_rules_ipd_camera_details"),
  "rules/smart_rules_lock_device_detail": () => import("./rules/smart_rules_lock_device_detail"),
  "rules/smart_rules_select_action_device": () =>
    import("./rules/smart_rules_select_action_device"),
  "rules/smart_rules_select_device": () => import("./rules/smart_rules_select_device"),
  "rules/smart_rules_siren_detail": () => import("./rules/smart_rules_siren_detail"),
  "rules/smart_rules_temperature_device_detail": () =>
    import("./rules/smart_rules_temperature_device_detail"),
  "rules/smart_rules_text_message_detail": () => import("./rules/smart_rules_text_message_detail"),
  "rules/trigger_armmodes": () => import("./rules/trigger_armmodes"),
  "rules/trigger_devices": () => import("./rules/trigger_devices"),
  "rules/trigger_schedule": () => import("./rules/trigger_schedule"),
  "rules/weekdays_list": () => import("./rules/weekdays_list"),
  "rules/zwave_rules_dimmer_detail": () => import("./rules/zwave_rules_dimmer_detail"),
  "rules/zwave_rules_dimmer_duration_detail": () =>
    import("./rules/zwave_rules_dimmer_duration_detail"),
  "rules/zwave_rules_doorlock_detail": () => import("./rules/zwave_rules_doorlock_detail"),
  "rules/zwave_rules_garage_door_controller_detail": () =>
    import("./rules/zwave_rules_garage_door_controller_detail"),
  "rules/zwave_rules_ledbulb_detail": () => import("./rules/zwave_rules_ledbulb_detail"),
  "rules/zwave_rules_locksensor_detail": () => import("./rules/zwave_rules_locksensor_detail"),
  "rules/zwave_rules_mimo_output_detail": () => import("./rules/zwave_rules_mimo_output_detail"),
  "rules/zwave_rules_switch_detail": () => import("./rules/zwave_rules_switch_detail"),
  "rules/zwave_rules_switch_duration_detail": () =>
    import("./rules/zwave_rules_switch_duration_detail"),
  "rules/zwave_rules_switch_random_detail": () =>
    import("./rules/zwave_rules_switch_random_detail"),
  "rules/zwave_rules_thermostat_detail": () => import("./rules/zwave_rules_thermostat_detail"),
  installer_devices: () => import("./installation/installer_devices"),
  "nest/nest_thermostat_control": () => import("./nest/nest_thermostat_control"),
  "settings/nest_settings": () => import("./nest/nest_settings"),
  "settings/installation_report": () => import("./installation/installation_report"),
  "settings/apn_country_list": () => import("@/common/forms/apn_country_list"),
  "settings/apn_operator_list": () => import("@/common/forms/apn_operator_list"),
  "settings/apn_settings": () => import("./settings/apn_settings"),
  "settings/app_language": () => import("./settings/app_language"),
  "settings/changeTimeZone": () => import("./settings/change_time_zone"),
  "settings/countries": () => import("./settings/countries"),
  "settings/general_settings": () => import("./settings/general_settings"),
  "settings/language": () => import("./settings/language"),
  "settings/language_and_region": () => import("./settings/language_and_region"),
  service_mode: () => import("./service_mode/service_mode"),
  service_package_view: () => import("./plan/service_package_view"),
  "service_package/select_package_detail": () => import("./plan/select_package_detail"),
  "service_package/service_package_payment_form_step_one": () =>
    import("./plan/service_package_payment_form_step_one"),
  "service_package/service_package_payment_form_step_two": () =>
    import("./plan/service_package_payment_form_step_two"),
  start_service_mode: () => import("./service_mode/start_service_mode"),
  "settings/logs_time_select": () => import("./settings/logs_time_select"),
  "settings/notifications_settings": () => import("./settings/notifications_settings"),
  "settings/pincode_settings": () => import("./settings/pincode_settings"),
  "settings/places_settings": () => import("./settings/places_settings"),
  "settings/set_current_hub_view": () => import("./settings/set_current_hub_view"),
  "settings/set_default_hub_list": () => import("./settings/set_default_hub_list"),
  "settings/settings_exit_delay": () => import("./settings/settings_exit_delay"),
  zwave_dimmer_detail: () => import("./smart_home/zwave_dimmer_detail"),
  zwave_doorlock_detail: () => import("./smart_home/zwave_doorlock_detail"),
  zwave_switch_detail: () => import("./smart_home/zwave_switch_detail"),
  zwave_garage_door_controller_detail: () =>
    import("./smart_home/zwave_garage_door_controller_detail"),
  zwave_glass_break_detector_detail: () => import("./smart_home/zwave_glass_break_detector_detail"),
  zwave_lock_sensor_detail: () => import("./smart_home/zwave_lock_sensor_detail"),
  "mimo/zwave_mimo_detail": () => import("./smart_home/zwave_mimo_detail"),
  "mimo/zwave_mimo_output_detail": () => import("./smart_home/zwave_mimo_output_detail"),
  zwave_ledbulb_detail: () => import("./smart_home/zwave_ledbulb_detail"),
  zwave_thermostate_detail: () => import("./smart_home/zwave_thermostate_detail"),
  "zwave_ir_zxt120/zwave_ir_zxt120_settings": () => import("./smart_home/infrared/settings"),
  "zwave_ir_zxt120/zwave_ir_zxt120_set_code": () => import("./smart_home/infrared/set_code"),
  "zwave_ir_zxt120/zwave_ir_zxt120_learning_modes": () =>
    import("./smart_home/infrared/learning_modes"),
  "zwave_ir_zxt120/zwave_ir_zxt120_learning_temperatures": () =>
    import("./smart_home/infrared/learning_temperatures"),
  "zwave_ir_zxt120/zwave_ir_zxt120_learning_steps": () =>
    import("./smart_home/infrared/learning_steps"),
  zwaves: () => import("./smart_home/zwaves"),
  zwaves_multi_channel: () => import("./smart_home/zwaves_multi_channel"),
  "users/add_existing_user": () => import("./users/add_existing_user"),
  "users/add_new_user": () => import("./users/add_new_user"),
  "users/add_user": () => import("./users/add_user"),
  "users/approve_delete_user": () => import("./users/approve_delete_user"),
  "users/change_password": () => import("./users/change_password"),
  "users/contacts": () => import("./users/contacts"),
  "users/notificationOptions": () => import("./users/notification_options"),
  "users/notification_language": () => import("./users/notification_language"),
  "users/passcode_and_tags": () => import("./users/passcode_and_tags"),
  "users/passcode_view": () => import("./users/passcode_view"),
  "users/tag_list_view": () => import("./users/tag_list_view"),
  "users/user_level": () => import("./users/user_level"),
  "users/users_list": () => import("./users/users_list"),
  "settings/settings_protection_level": () => import("./settings/settings_protection_level"),
  "settings/temperature_settings": () => import("./settings/temperature_settings"),
  "settings/timeZone": () => import("./settings/time_zone"),
  "settings/zwave": () => import("./settings/zwave"),
  "settings/zwave_network_update_failed_devices": () =>
    import("./settings/zwave_network_update_failed_devices"),
  temperature_list: () => import("./arming/temperature_list"),
} satisfies Record<string, LoadScreen>;

type Screens = typeof screens;

/** What a screen is made with. Of one that is still to come nothing is known. */
export type OptionsOf<Name extends ScreenName> = Name extends keyof Screens
  ? Omit<
      NonNullable<ConstructorParameters<Awaited<ReturnType<Screens[Name]>>["default"]>[0]>,
      "params"
    >
  : object;

export type ScreenName = keyof typeof screens;

export async function loadScreen(name: ScreenName): Promise<ViewClass> {
  return (await (screens as Record<ScreenName, LoadScreen>)[name]()).default;
}
