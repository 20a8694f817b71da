/*
 * Offers a switch for each camera and turns the chosen ones into actions of the rule. The choice
 * lives in a set of ids, which starts with the cameras already in the rule, and the rule itself
 * changes only on accept. Then the camera actions are brought into line with the set, while the
 * other actions stay.
 */
import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { codes } from "@/codes";
import { acceptButtons, controlRow, emptyList, recordList } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { devicesManager } from "@/services/devices/devices_manager";
import { cameraAction } from "@/services/rules/kinds/security_devices";
import { getDevice } from "@/services/rules/rule_parts";
import type { Id } from "@/wire/reply";
import { isOnByDefault } from "./defaults";
import { goToEditor } from "./leaving";
import { RuleStep, type StepOptions } from "./rule_step";

const getCameras = () => devicesManager.getDevicesByTypes([codes.deviceTypes.PhotoPir]);

/** Lets the user choose the cameras that record a clip. */
export default class CameraAction extends RuleStep {
  /** The ids of the cameras, since a full poll replaces the models. */
  readonly #chosen: Set<Id>;

  constructor(options: StepOptions) {
    super(options);
    const cameras = getCameras();
    const inRule = cameras.filter((camera) => this.rule.getActionOf(camera));
    this.#chosen = new Set(inRule.map(({ id }) => id));
    const [first] = cameras;
    // The first camera is preselected only if the rule has no camera action yet and the default
    // asks for it.
    if (!this.#chosen.size && first && isOnByDefault("SmartRulesTriggerRecordVideo")) {
      this.#chosen.add(first.id);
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
                  checked: this.#chosen.has(camera.id),
                  onChange: (isOn) => {
                    if (isOn) this.#chosen.add(camera.id);
                    else this.#chosen.delete(camera.id);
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

  protected override pending(): Id[] {
    // Sorted, since a set keeps the order of insertion: switching the first of two cameras off and
    // on again would otherwise turn the same choice into a different list.
    return [...this.#chosen].toSorted();
  }

  #accept(): void {
    const { rule } = this;
    const cameras = getCameras();
    const chosen = cameras.filter(({ id }) => this.#chosen.has(id));
    if (!chosen.length) {
      showMessage(texts.rules.popups.selectDevice);
      return;
    }
    const kept = rule.getActions().filter((action) => {
      const camera = getDevice(action);
      // Keeps actions without a device, those of other devices and those of chosen cameras. With a
      // siren and cameras A and B in the rule and B and C chosen, the siren and B stay, A goes and
      // C is added at the end.
      return !camera || !cameras.includes(camera) || chosen.includes(camera);
    });
    const added = chosen
      .filter((camera) => !rule.getActionOf(camera))
      .flatMap((camera) => cameraAction.make(camera) ?? []);
    // `kept` is a part of the present actions, so a shorter list means that something was removed.
    // An unchanged choice leaves the rule untouched.
    if (added.length || kept.length < rule.getActions().length)
      rule.setActions([...kept, ...added]);
    goToEditor(rule);
  }
}
