import { PubSubService } from "@/base/bus";
import { acceptButtons, icon } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { either } from "@/modules/main/rules/either";
import type { ZwaveMimoEndpoint } from "@/services/devices/kinds/zwave_mimo_endpoint";
import { navigationState } from "@/services/navigation/navigation_state";
import { ControlScreen, commands } from "./control_screen";
import { relay } from "./device_controls";
import { hasCannon, mayFire, moduleOf, tellWhenToFire } from "./modules";

/** Closes or opens an output of a module. Polls leave the choice alone until "OK". */
export default class OutputControl extends ControlScreen<boolean, ZwaveMimoEndpoint> {
  override control = () => relay;
  #choice: boolean | undefined;
  /** What was chosen when the user came. */
  readonly #found = this.wish.shown ?? false;

  override onShow(): void {
    navigationState.guardEdits(this, () => this.#choice !== this.#found);
  }

  override content() {
    const isClosed = relay.report(this.device);
    this.#choice ??= this.wish.shown ?? false;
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
          isRight: this.#choice,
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
    const { wish } = this;
    const wanted = this.#choice ?? false;
    if (wanted && this.#isOutOfTurn()) {
      tellWhenToFire();
      return;
    }
    if (wanted !== wish.shown) void wish.ask(wanted);
    PubSubService.publish("routeBack");
  }

  /** What allowed the smoke cannon to fire may have ended while the screen was open. */
  #isOutOfTurn(): boolean {
    const module = moduleOf(this.device);
    if (!module || !hasCannon(module) || mayFire(module)) return false;
    return module.getSmokeCannonEndpointsConfigurations().fire === this.device.get("Id");
  }
}
