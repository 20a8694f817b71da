import type { ViewClass } from "@/base/view";

/** A screen's module exports its class as its default. */
export type LoadScreen = () => Promise<{ default: ViewClass }>;

/** The screens that are there, by the path of their module. Each is a file that loads when needed. */
const screens = {
  application_dashboard: () => import("./views/application_dashboard"),
  "common/email_confirmation": () => import("@/common/views/email_confirmation"),
  "common/eula_and_privacy_notice": () => import("@/common/views/eula_and_privacy_notice"),
  controls: () => import("./views/controls"),
  debug: () => import("./views/debug"),
  detail: () => import("./views/detail"),
  "devices/change_network_status": () => import("./views/devices/change_network_status"),
  "devices/connected_to_panel": () => import("./views/devices/connected_to_panel"),
  "devices/device_arm_mode": () => import("./views/devices/device_arm_mode"),
  "devices/device_security_mode": () => import("./views/devices/device_security_mode"),
  "devices/device_view": () => import("./views/devices/device_view"),
  "devices/lock_sensor_led_indication": () => import("./views/devices/lock_sensor_led_indication"),
  "devices/lock_sensor_locked_position": () =>
    import("./views/devices/lock_sensor_locked_position"),
  "devices/lock_sensor_reporting_interval": () =>
    import("./views/devices/lock_sensor_reporting_interval"),
  "devices/mimo_general_input": () => import("./views/devices/mimo_general_input"),
  "devices/mimo_general_output": () => import("./views/devices/mimo_general_output"),
  "devices/mimo_input_output": () => import("./views/devices/mimo_input_output"),
  "devices/passcode_length": () => import("./views/devices/passcode_length"),
  "devices/repeater_main_channel": () => import("./views/devices/repeater_main_channel"),
  default_hubs_list_view: () => import("./views/settings/set_default_hub_list"),
  "devices/create_devices_list": () => import("./views/devices/create_devices_list"),
  "devices/create_universal_transmitter_view": () =>
    import("./views/devices/create_universal_transmitter_view"),
  "devices/select_device_owner_view": () => import("./views/devices/select_device_owner_view"),
  "devices/set_universal_transmitter_type": () =>
    import("./views/devices/set_universal_transmitter_type"),
  "devices/repeater_serial": () => import("./views/devices/repeater_serial"),
  "login/apn/apnCountry": () => import("@/modules/login/views/apn/apnCountry"),
  "login/apn/apnOperator": () => import("@/modules/login/views/apn/apnOperator"),
  "login/apn/apnSettings": () => import("@/modules/login/views/apn/apnSettings"),
  "login/ftr/ftr_tutorial": () => import("@/modules/login/views/ftr/ftr_tutorial"),
  "devices/select_panel": () => import("./views/devices/select_panel"),
  "events/events_list": () => import("./views/events/events_list"),
  datepicker: () => import("./views/datepicker"),
  events_filter: () => import("./views/events_filter"),
  ipdplayer: () => import("./views/ipdplayer"),
  video_filter: () => import("./views/video_filter"),
  "emergencyContacts/edit_contact": () => import("./views/emergencyContacts/edit_contact"),
  "emergencyContacts/emergency_list": () => import("./views/emergencyContacts/emergency_list"),
  info_center: () => import("./views/info_center"),
  controlerrors_filter: () => import("./views/controlerrors_filter"),
  "ipCamera/ip_camera_cloud_date": () => import("./views/ipCamera/ip_camera_cloud_date"),
  "ipCamera/find_camera": () => import("./views/ipCamera/find_camera"),
  "ipCamera/ip_camera_add_manual": () => import("./views/ipCamera/ip_camera_add_manual"),
  "ipCamera/ip_camera_add_method": () => import("./views/ipCamera/ip_camera_add_method"),
  "ipCamera/ip_camera_sd_card_recording_mode": () =>
    import("./views/ipCamera/ip_camera_sd_card_recording_mode"),
  "ipCamera/ip_camera_sd_card_sensitivity_mode": () =>
    import("./views/ipCamera/ip_camera_sd_card_sensitivity_mode"),
  "ipCamera/ip_camera_sd_card_settings": () =>
    import("./views/ipCamera/ip_camera_sd_card_settings"),
  "ipCamera/wifi/find_wifi": () => import("./views/ipCamera/wifi/find_wifi"),
  "ipCamera/wifi/wifi_network_band": () => import("./views/ipCamera/wifi/wifi_network_band"),
  "ipCamera/wifi/wifi_network_encryption": () =>
    import("./views/ipCamera/wifi/wifi_network_encryption"),
  "ipCamera/wifi/wifi_network_settings": () =>
    import("./views/ipCamera/wifi/wifi_network_settings"),
  "ipCamera/ip_camera_manager_player": () => import("./views/ipCamera/ip_camera_manager_player"),
  favorites: () => import("./views/favorites"),
  "shortcuts/shortcuts_detail": () => import("./views/shortcuts/shortcuts_detail"),
  "shortcuts/shortcuts_list": () => import("./views/shortcuts/shortcuts_list"),
  "gallery/sd_card_recordings": () => import("./views/gallery/sd_card_recordings"),
  "gallery/video_events_list": () => import("./views/gallery/video_events_list"),
  video: () => import("./views/video"),
  "fullscreen/about": () => import("@/modules/fullscreen/views/about"),
  "rules/action_armmodes": () => import("./views/rules/action_armmodes"),
  "rules/action_devices": () => import("./views/rules/action_devices"),
  "rules/bulb_colours": () => import("./views/rules/bulb_colours"),
  "rules/choose_action_type": () => import("./views/rules/choose_action_type"),
  "rules/older_schedule": () => import("./views/rules/older_schedule"),
  "rules/select_rule_trigger": () => import("./views/rules/select_rule_trigger"),
  "rules/smart_rules": () => import("./views/rules/smart_rules"),
  "rules/smart_rules_add_name": () => import("./views/rules/smart_rules_add_name"),
  "rules/smart_rules_details": () => import("./views/rules/smart_rules_details"),
  "rules/smart_rules_ipd_camera_details": () =>
    import("./views/rules/smart_rules_ipd_camera_details"),
  "rules/smart_rules_lock_device_detail": () =>
    import("./views/rules/smart_rules_lock_device_detail"),
  "rules/smart_rules_select_action_device": () =>
    import("./views/rules/smart_rules_select_action_device"),
  "rules/smart_rules_select_device": () => import("./views/rules/smart_rules_select_device"),
  "rules/smart_rules_siren_detail": () => import("./views/rules/smart_rules_siren_detail"),
  "rules/smart_rules_temperature_device_detail": () =>
    import("./views/rules/smart_rules_temperature_device_detail"),
  "rules/smart_rules_text_message_detail": () =>
    import("./views/rules/smart_rules_text_message_detail"),
  "rules/trigger_armmodes": () => import("./views/rules/trigger_armmodes"),
  "rules/trigger_devices": () => import("./views/rules/trigger_devices"),
  "rules/trigger_schedule": () => import("./views/rules/trigger_schedule"),
  "rules/weekdays_list": () => import("./views/rules/weekdays_list"),
  "rules/zwave_rules_dimmer_detail": () => import("./views/rules/zwave_rules_dimmer_detail"),
  "rules/zwave_rules_dimmer_duration_detail": () =>
    import("./views/rules/zwave_rules_dimmer_duration_detail"),
  "rules/zwave_rules_doorlock_detail": () => import("./views/rules/zwave_rules_doorlock_detail"),
  "rules/zwave_rules_garage_door_controller_detail": () =>
    import("./views/rules/zwave_rules_garage_door_controller_detail"),
  "rules/zwave_rules_ledbulb_detail": () => import("./views/rules/zwave_rules_ledbulb_detail"),
  "rules/zwave_rules_locksensor_detail": () =>
    import("./views/rules/zwave_rules_locksensor_detail"),
  "rules/zwave_rules_mimo_output_detail": () =>
    import("./views/rules/zwave_rules_mimo_output_detail"),
  "rules/zwave_rules_switch_detail": () => import("./views/rules/zwave_rules_switch_detail"),
  "rules/zwave_rules_switch_duration_detail": () =>
    import("./views/rules/zwave_rules_switch_duration_detail"),
  "rules/zwave_rules_switch_random_detail": () =>
    import("./views/rules/zwave_rules_switch_random_detail"),
  "rules/zwave_rules_thermostat_detail": () =>
    import("./views/rules/zwave_rules_thermostat_detail"),
  installer_devices: () => import("./views/installer_devices"),
  "nest/nest_thermostat_control": () => import("./views/nest/nest_thermostat_control"),
  "settings/nest_settings": () => import("./views/settings/nest_settings"),
  "settings/installation_report": () => import("./views/settings/installation_report"),
  "settings/apn_country_list": () => import("@/common/views/apn_country_list"),
  "settings/apn_operator_list": () => import("@/common/views/apn_operator_list"),
  "settings/apn_settings": () => import("./views/settings/apn_settings"),
  "settings/app_language": () => import("./views/settings/app_language"),
  "settings/changeTimeZone": () => import("./views/settings/changeTimeZone"),
  "settings/countries": () => import("./views/settings/countries"),
  "settings/general_settings": () => import("./views/settings/general_settings"),
  "settings/language": () => import("./views/settings/language"),
  "settings/language_and_region": () => import("./views/settings/language_and_region"),
  service_mode: () => import("./views/service_mode"),
  service_package_view: () => import("./views/service_package_view"),
  "service_package/select_package_detail": () =>
    import("./views/service_package/select_package_detail"),
  "service_package/service_package_payment_form_step_one": () =>
    import("./views/service_package/service_package_payment_form_step_one"),
  "service_package/service_package_payment_form_step_two": () =>
    import("./views/service_package/service_package_payment_form_step_two"),
  start_service_mode: () => import("./views/start_service_mode"),
  "settings/logs_time_select": () => import("./views/settings/logs_time_select"),
  "settings/notifications_settings": () => import("./views/settings/notifications_settings"),
  "settings/pincode_settings": () => import("./views/settings/pincode_settings"),
  "settings/places_settings": () => import("./views/settings/places_settings"),
  "settings/set_current_hub_view": () => import("./views/settings/set_current_hub_view"),
  "settings/set_default_hub_list": () => import("./views/settings/set_default_hub_list"),
  "settings/settings_exit_delay": () => import("./views/settings/settings_exit_delay"),
  zwave_dimmer_detail: () => import("./views/zwave_dimmer_detail"),
  zwave_doorlock_detail: () => import("./views/zwave_doorlock_detail"),
  zwave_switch_detail: () => import("./views/zwave_switch_detail"),
  zwave_garage_door_controller_detail: () => import("./views/zwave_garage_door_controller_detail"),
  zwave_glass_break_detector_detail: () => import("./views/zwave_glass_break_detector_detail"),
  zwave_lock_sensor_detail: () => import("./views/zwave_lock_sensor_detail"),
  "mimo/zwave_mimo_detail": () => import("./views/mimo/zwave_mimo_detail"),
  "mimo/zwave_mimo_output_detail": () => import("./views/mimo/zwave_mimo_output_detail"),
  zwave_ledbulb_detail: () => import("./views/zwave_ledbulb_detail"),
  zwave_thermostate_detail: () => import("./views/zwave_thermostate_detail"),
  "zwave_ir_zxt120/zwave_ir_zxt120_settings": () =>
    import("./views/zwave_ir_zxt120/zwave_ir_zxt120_settings"),
  "zwave_ir_zxt120/zwave_ir_zxt120_set_code": () =>
    import("./views/zwave_ir_zxt120/zwave_ir_zxt120_set_code"),
  "zwave_ir_zxt120/zwave_ir_zxt120_learning_modes": () =>
    import("./views/zwave_ir_zxt120/zwave_ir_zxt120_learning_modes"),
  "zwave_ir_zxt120/zwave_ir_zxt120_learning_temperatures": () =>
    import("./views/zwave_ir_zxt120/zwave_ir_zxt120_learning_temperatures"),
  "zwave_ir_zxt120/zwave_ir_zxt120_learning_steps": () =>
    import("./views/zwave_ir_zxt120/zwave_ir_zxt120_learning_steps"),
  zwaves: () => import("./views/zwaves"),
  zwaves_multi_channel: () => import("./views/zwaves_multi_channel"),
  "users/add_existing_user": () => import("./views/users/add_existing_user"),
  "users/add_new_user": () => import("./views/users/add_new_user"),
  "users/add_user": () => import("./views/users/add_user"),
  "users/approve_delete_user": () => import("./views/users/approve_delete_user"),
  "users/change_password": () => import("./views/users/change_password"),
  "users/contacts": () => import("./views/users/contacts"),
  "users/notificationOptions": () => import("./views/users/notificationOptions"),
  "users/notification_language": () => import("./views/users/notification_language"),
  "users/passcode_and_tags": () => import("./views/users/passcode_and_tags"),
  "users/passcode_view": () => import("./views/users/passcode_view"),
  "users/tag_list_view": () => import("./views/users/tag_list_view"),
  "users/user_level": () => import("./views/users/user_level"),
  "users/users_list": () => import("./views/users/users_list"),
  "settings/settings_protection_level": () => import("./views/settings/settings_protection_level"),
  "settings/temperature_settings": () => import("./views/settings/temperature_settings"),
  "settings/timeZone": () => import("./views/settings/timeZone"),
  "settings/zwave": () => import("./views/settings/zwave"),
  "settings/zwave_network_update_failed_devices": () =>
    import("./views/settings/zwave_network_update_failed_devices"),
  temperature_list: () => import("./views/temperature_list"),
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
