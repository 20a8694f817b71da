/*
 * Shows one switch for push messages and one for the alarm sound. The view model holds what the
 * switches display: callbacks fill it after the screen appears, and a tap updates it first and
 * then passes the value on. The sound depends on the messages, so a change of the messages runs
 * through the change of the sound as well.
 */
import Backbone from "backbone";
import { type Markup, View } from "@/base/view";
import { settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import {
  isSettingsEnablePushNotifications,
  isSettingsPushNotificationsAlarmSound,
  setSettingsEnablePushNotifications,
  setSettingsPushNotificationsAlarmSound,
  stopMediaPlayer,
} from "@/lib/plugins_util";
import type { ScreenOptions } from "@/lib/screen_router";

/** The settings for push messages and for the sound of an alarm. The native shell stores both. */
export default class NotificationsSettings extends View<ScreenOptions> {
  /**
   * Both switches show as off until the callbacks in onShow have delivered the stored values.
   */
  override viewModel = new Backbone.Model({ hasMessages: false, hasSound: false });

  override onShow(): void {
    isSettingsEnablePushNotifications((hasMessages) => this.viewModel.set({ hasMessages }));
    isSettingsPushNotificationsAlarmSound((hasSound) => this.viewModel.set({ hasSound }));
  }

  override template(): Markup {
    const { hasMessages = false, hasSound = false } = this.viewModel.attributes;
    return settingRows([
      {
        label: texts.settings.enableNot,
        flag: { isOn: hasMessages, onChange: (isOn) => this.#changeMessages(isOn) },
      },
      {
        label: texts.settings.alarmNotSound,
        isDisabled: !hasMessages,
        flag: { isOn: hasMessages && hasSound, onChange: (isOn) => this.#changeSound(isOn) },
      },
    ]);
  }

  #changeMessages(hasMessages: boolean): void {
    this.viewModel.set({ hasMessages });
    setSettingsEnablePushNotifications(hasMessages);
    // The sound follows in both directions. If the user had switched off only the sound, switching
    // the messages off and on again turns it back on.
    this.#changeSound(hasMessages);
  }

  #changeSound(hasSound: boolean): void {
    this.viewModel.set({ hasSound });
    setSettingsPushNotificationsAlarmSound(hasSound);
    // A sound that is playing at this moment stops too, also when it was the messages that were
    // switched off.
    if (!hasSound) stopMediaPlayer();
  }
}
