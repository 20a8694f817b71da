/*
 * Shows and edits what `sdCards` holds for one camera. The page draws one of four states: reading,
 * unreachable, card missing, or the settings. Edits made here and on the two choice screens go
 * into `sdCards`, whose "change" event redraws the page; nothing but the accept button sends them
 * to the camera. Formatting goes to the camera at once and is followed by a new read.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import {
  acceptButtons,
  button,
  type Content,
  card,
  emptyList,
  progressBar,
  settingRows,
  waiting,
} from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { ask } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import type { SdCard } from "@/platform/plugin_actions";
import { recordModes, sdCardIsMissing, sdCards, sensitivities } from "@/services/cameras/sd_card";
import type { Device } from "@/services/devices/device";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { unreachable } from "./unreachable";

interface Options extends ScreenOptions {
  model: Device;
}

const routeBack = () => PubSubService.publish("routeBack");

/** The settings of an HD camera's SD card: what the camera records on it, and when. */
export default class IpCameraSdCardSettings extends View<Options> {
  readonly #camera = this.options.model;
  #isReading = false;

  override onShow(): void {
    // Late answers of the camera and choices made on other screens both arrive through this event.
    this.listenTo(sdCards, "change", this.renderSoon);
    editedDevice.keepWhile(this, { hasOwnEdits: sdCards.isEdited });
    // The camera's page has read the card already, unless the app was opened at this address.
    if (!sdCards.held.card) void this.#read();
  }

  /**
   * The flag has to be set before the first render and cleared before the second, since the
   * template looks at it first. If the read leaves no card behind, the second render shows the
   * retry button.
   */
  async #read(): Promise<void> {
    this.#isReading = true;
    this.render();
    await sdCards.read(this.#camera);
    this.#isReading = false;
    if (!this.isRemoved) this.render();
  }

  override template(): Markup {
    const sdCard = sdCards.held.card;
    // This comes before the look at the card, because an older card may still be held during a new
    // read, for example after formatting. Its settings must not be editable then.
    if (this.#isReading) return html`${waiting()}`;
    if (!sdCard) return html`${unreachable("sd-card", () => this.#read())}`;
    // A missing card still gets the format button, but no rows and nothing to save.
    return sdCardIsMissing(sdCard.sdCardStatus)
      ? html`${this.#missing()}`
      : html`<div class="stack">
          ${settingRows(this.#rows(sdCard))} ${this.#capacity(sdCard)}
          ${this.#formatButton()}
          ${acceptButtons(texts.popupOk, { cancel: routeBack, accept: () => this.#save(sdCard) })}
        </div>`;
  }

  #missing(): Content {
    return emptyList({
      icon: "sd-card-alert",
      title: texts.ipCameraManagerSection.IpCamerasManagerSDCardStatusMissingScreenMessage,
      action: this.#formatButton(),
    });
  }

  #rows({ recordMode, motionSensitivity, recordAudioEnabled }: SdCard) {
    const section = texts.ipCameraManagerSection;
    // The sensitivity matters for recording on motion, so its row is hidden for `none` and
    // `always`. Sound is hidden for `none` alone.
    const { always, none } = recordModes;
    return [
      {
        label: section.IpCamerasManagerSDCardRecordingMode,
        value: describeMode(recordMode),
        href: "#controls/ipCameraSDCard/recordingMode",
      },
      {
        label: section.IpCamerasManagerSDCardMotionSensitivityMode,
        value: describeSensitivity(motionSensitivity),
        href: "#controls/ipCameraSDCard/sensitivityMode",
        isShown: recordMode !== none && recordMode !== always,
      },
      {
        label: section.IpCamerasManagerSDCardRecordSound,
        flag: {
          isOn: recordAudioEnabled,
          onChange: (isOn: boolean) => sdCards.edit({ recordAudioEnabled: isOn }),
        },
        isShown: recordMode !== none,
      },
    ];
  }

  #capacity({ sdCardOccupiedSpace, sdCardTotalSpace }: SdCard): Content {
    const label = getText(["ipCameraManagerSection", "IpCamerasManagerSDCardCapacity"], {
      usedSpace: sdCardOccupiedSpace,
      totalSpace: sdCardTotalSpace,
    });
    // Without a known total the share is 0, which avoids a division by zero. With 500 of 2000
    // used, the share is 0.25 and the bar gets 25.
    const share = sdCardTotalSpace > 0 ? sdCardOccupiedSpace / sdCardTotalSpace : 0;
    return card(progressBar(label, Math.round(share * 100)));
  }

  #formatButton(): Content {
    const { IpCamerasManagerSDCardFormat } = texts.ipCameraManagerSection;
    return button(IpCamerasManagerSDCardFormat, { kind: "danger", onTap: () => this.#format() });
  }

  async #format(): Promise<void> {
    const isSure = await ask(texts.ipCameraManagerSection.popups.IpCameraSDCardFormatConfirmation);
    // The order matters: nothing is formatted without consent, and the card is read again only
    // after a successful format and while the page is still open.
    if (isSure && (await sdCards.format(this.#camera)) && !this.isRemoved) await this.#read();
  }

  async #save(sdCard: SdCard): Promise<void> {
    // `sdCard` is the card that was drawn along with the button. The way back is taken from this
    // page before the saving starts.
    await sdCards.save(this.#camera, sdCard, fromHere().goBack);
  }
}

/**
 * Also labels the entries of the recording mode screen, so both pages use the same words. A code
 * that isn't in the table gives `undefined`, and the row then has no value.
 */
export function describeMode(mode: number): string | undefined {
  const section = texts.ipCameraManagerSection;
  return {
    [recordModes.none]: texts.settings.disableNot,
    [recordModes.always]: section.IpCamerasManagerSDCardRecordingModeAlways,
    [recordModes.onMotion]: section.IpCamerasManagerSDCardRecordingMotionDetection,
  }[mode];
}

/**
 * Works like `describeMode`, and is shared with the sensitivity screen.
 */
export function describeSensitivity(code: number): string | undefined {
  const section = texts.ipCameraManagerSection;
  return {
    [sensitivities.low]: section.IpCamerasManagerSDCardMotionSensitivityLow,
    [sensitivities.medium]: section.IpCamerasManagerSDCardMotionSensitivityMiddle,
    [sensitivities.high]: section.IpCamerasManagerSDCardMotionSensitivityHigh,
  }[code];
}
