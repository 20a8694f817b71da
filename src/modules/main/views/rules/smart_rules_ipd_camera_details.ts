/*
 * Lets the user pick which PhotoPir cameras record a clip when a rule runs. The switches change
 * only the set #chosen, which starts from the actions that the rule already has; #accept alone
 * turns it into actions of the rule. Cancelling therefore leaves the rule untouched.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { acceptButtons, controlRow, emptyList, recordList } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { isOnByDefault } from "@/modules/main/rules/defaults";
import { goToEditor } from "@/modules/main/rules/leaving";
import { RuleStep, type StepOptions } from "@/modules/main/rules/rule_step";
import { codes } from "@/services/codes";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { cameraAction } from "@/services/rules/kinds/security_devices";
import { getDevice } from "@/services/rules/rule_parts";

const getCameras = () => devicesManager.getDevicesByTypes([codes.deviceTypes.PhotoPir]);

/** Some of the hub's cameras record a clip. */
export default class CameraAction extends RuleStep {
  /**
   * Holds the device objects themselves, so a camera is recognised by identity, not by its id.
   */
  readonly #chosen: Set<Device>;

  constructor(options: StepOptions) {
    super(options);
    const cameras = getCameras();
    this.#chosen = new Set(cameras.filter((camera) => this.rule.getActionOf(camera)));
    const [first] = cameras;
    // A preselection for a rule that has no camera action yet. It becomes part of the rule only if
    // the user accepts.
    if (!this.#chosen.size && first && isOnByDefault("SmartRulesTriggerRecordVideo")) {
      this.#chosen.add(first);
    }
  }

  override template(): Markup {
    const cameras = getCameras();
    return html`<div class="stack">
      ${
        cameras.length
          ? recordList(
              cameras,
              ({ id }) => id,
              (camera) =>
                controlRow({
                  icon: "icon-ic_rec_video",
                  title: camera.get("Name"),
                  subtitle: texts.takeVideo,
                  control: "switch",
                  checked: this.#chosen.has(camera),
                  onChange: (isOn) => {
                    if (isOn) this.#chosen.add(camera);
                    else this.#chosen.delete(camera);
                  },
                }),
            )
          : emptyList({ icon: "icon-ic_camera_detector", title: getText("rulesNoDevices") })
      }
      ${acceptButtons(getText("globalBtnAccept"), {
        cancel: () => goToEditor(this.rule),
        accept: () => this.#accept(),
      })}
    </div>`;
  }

  #accept(): void {
    const { rule } = this;
    const cameras = getCameras();
    // Going through the present list drops a chosen camera that is no longer among the devices.
    const chosen = cameras.filter((camera) => this.#chosen.has(camera));
    // An empty choice is refused and the screen stays open.
    if (!chosen.length) {
      showMessage(texts.rules.popups.selectDevice);
      return;
    }
    // Keeps actions without a device, those of devices not in this list, and those of cameras
    // still chosen. If a rule acts on a lamp and cameras A and B, and B and C are now chosen, the
    // lamp and B are kept, A goes and C is added below.
    const kept = rule.getActions().filter((action) => {
      const camera = getDevice(action);
      return !camera || !cameras.includes(camera) || chosen.includes(camera);
    });
    // Cameras that already have an action keep it as it is. One for which cameraAction gives
    // nothing adds nothing.
    const added = chosen
      .filter((camera) => !rule.getActionOf(camera))
      .flatMap((camera) => cameraAction(camera) ?? []);
    // The kept actions are a subset of the old ones, so a shorter list means that some were
    // removed. If nothing was added or removed, the rule isn't set again.
    if (added.length || kept.length < rule.getActions().length)
      rule.setActions([...kept, ...added]);
    goToEditor(rule);
  }
}
