/*
 * Draws a lamp's on/off picture, a brightness slider and a switch button, and passes the chosen
 * level to `wish`. The picture follows what the device reported, while slider and button follow
 * the finger first and then `wish.shown`. Sliding only redraws; a level is asked for on the
 * slider's change or a button tap.
 */
import { deviceFace } from "@/common/device_face";
import { levelSlider, levelText } from "@/common/level_slider";
import { texts } from "@/i18n/manager";
import { reportAction } from "@/services/phone/analytics";
import { ControlScreen, command, commands } from "./control_screen";
import { level } from "./device_controls";

const full = 99;
/**
 * A missing level counts as off.
 */
const isOn = (value = 0) => value > 0;

/** Sets how bright a lamp is. */
export default class DimmerControl extends ControlScreen<number> {
  override control = () => level;
  /** The slider's value while the finger holds it. */
  #held: number | undefined;

  override content() {
    const { device, wish } = this;
    const reported = level.report(device) ?? 0;
    const shown = this.#held ?? wish.shown ?? 0;
    // While held, 1 still counts as off: held at 1 the button offers to turn on, but a settled 1
    // offers to turn off.
    const isLit = shown > (this.#held === undefined ? 0 : 1);
    return [
      this.picture({
        title: this.nameIs,
        state: reported > 0 ? texts.on : texts.off,
        picture: deviceFace(device).icon,
        isActive: reported > 0,
        awaited: this.awaited(levelText),
      }),
      commands(
        levelSlider(texts.brightness, shown, (held) => this.#slide(held), {
          pending: wish.pending !== undefined,
          onChange: (chosen) => this.#ask(chosen),
          onCancel: () => this.#slide(),
        }),
        command(isLit ? texts.turnOff : texts.turnOn, {
          onTap: () => {
            // Ignores taps while seen and shown disagree about on or off: 0 against 99 stops here,
            // 40 against 70 goes on.
            if (isOn(wish.seen) !== isOn(wish.shown)) return;
            this.#ask(isLit ? 0 : full);
            reportAction("smartHome_toggleDimmer");
          },
        }),
      ),
    ];
  }

  #slide(held?: number): void {
    // Back at its first value, the slider triggers no change when it is released, so `#held` ends
    // here.
    this.#held = held === this.wish.shown ? undefined : held;
    this.render();
  }

  #ask(wanted: number): void {
    // Cleared first, or the old finger position would keep hiding `wish.shown`.
    this.#held = undefined;
    void this.wish.ask(wanted);
  }
}
