import { PubSubService } from "@/base/bus";
import { acceptButtons, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { either } from "@/modules/main/rules/either";
import type { ZwaveMimoEndpoint } from "@/services/devices/kinds/zwave_mimo_endpoint";
import { navigationState } from "@/services/navigation/navigation_state";
import { updateAgent } from "@/services/polling/update_agent";
import { ControlScreen, commands } from "./control_screen";
import { relay } from "./device_controls";
import { hasCannon, mayFire, moduleOf, tellWhenToFire } from "./modules";

/**
 * Closes or opens an output of a module with "OK". Until then polls don't change the user's choice.
 */
export default class OutputControl extends ControlScreen<boolean, ZwaveMimoEndpoint> {
  override control = () => relay;
  /** Undefined until the user chooses. Until then the output's own state is marked. */
  #choice: boolean | undefined;

  override onShow(): void {
    navigationState.guardEdits(this, () => this.#isChanged);
  }

  get #wanted(): boolean | undefined {
    return this.#choice ?? this.#present;
  }

  /** Undefined after a pause, until the output's state is known again. */
  get #present(): boolean | undefined {
    return updateAgent.isBehind() ? this.wish.pending : this.wish.shown;
  }

  get #isChanged(): boolean {
    return this.#wanted !== this.#present;
  }

  override content() {
    const isClosed = relay.report(this.device);
    const word = (closed: boolean) =>
      closed ? texts.closed : texts.devicesSection.garageDoorController.statusOpened;
    return [
      this.picture({
        state: word(isClosed === true),
        picture: icon(isClosed ? "icon-ic_contact_closed" : "icon-ic_contact_open"),
        isActive: isClosed,
        awaited: this.awaited((closes) => (closes ? texts.close : texts.open)),
      }),
      commands(
        either({
          label: texts.smokeCannon.output,
          left: { label: texts.open, icon: "icon-ic_contact_open" },
          right: { label: texts.close, icon: "icon-ic_contact_closed" },
          isRight: this.#wanted,
          onChoose: (isClosing) => {
            this.#choice = isClosing;
            this.render();
          },
        }),
      ),
      acceptButtons(getText("globalBtnAccept"), {
        cancel: () => PubSubService.publish("routeBack"),
        accept: () => this.#accept(),
      }),
    ];
  }

  #accept(): void {
    const wanted = this.#wanted;
    if (wanted !== undefined && this.#isChanged) {
      if (wanted && this.#isFiringForbidden()) {
        tellWhenToFire();
        return;
      }
      void this.wish.ask(wanted);
    }
    PubSubService.publish("routeBack");
  }

  /**
   * Whether the output would start the smoke although that isn't allowed any more: the alarm may
   * have ended while the screen was open.
   */
  #isFiringForbidden(): boolean {
    const module = moduleOf(this.device);
    if (!module || !hasCannon(module) || mayFire(module)) return false;
    return module.getSmokeCannonEndpointsConfigurations().fire === this.device.get("Id");
  }
}
