/*
 * Draws a cloud thermostat as a ring with rows below it, and turns taps into commands. The shown
 * values come in three layers: what the device reports, over it what was requested and isn't
 * reported yet, and on top the taps that aren't sent yet. Taps on the temperature, mode and fan go
 * through `#change`, which keeps the differences and restarts a timer. `#send` then hands them to
 * the wish, which awaits them; leaving the screen or a pause runs it early. The state of the home
 * has a wish of its own and skips the timer.
 */
import { html, nothing } from "lit-html";
import { isEmpty, pick } from "underscore";
import { setPoint } from "@/common/set_point";
import {
  type Content,
  card,
  classes,
  classIcon,
  fitted,
  icon,
  list,
  listRow,
  renewed,
  spinner,
} from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { ControlScreen } from "@/modules/main/smart_home/control_screen";
import type { DeviceControl } from "@/modules/main/smart_home/device_wish";
import { onPause } from "@/platform/app_life";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { getConnectedNestHome } from "@/services/nest/nest_account_service";
import {
  type Bound,
  getAwaited,
  getModes,
  type NestChoice,
  type NestMode,
  type NestRequest,
  readChoice,
  step,
  toCommands,
  unitOf,
} from "@/services/nest/nest_control";
import { homeStateWish, sendNestCommands } from "@/services/nest/nest_thermostat_service";
import { runtimeService } from "@/services/phone/runtime_service";

const isCelsius = () => panelSettings.isCelsiusFormat();

/**
 * A request is over when none of its values is awaited any more.
 */
const isReached = (device: Device, asked: NestRequest) =>
  isEmpty(getAwaited(asked, readChoice(device, isCelsius())));

/** The thermostat may report the requested values one by one, so each is awaited by itself. */
const control: DeviceControl<NestRequest> = {
  report: () => undefined,
  news: isReached,
  isReached,
  // The commands were already made for the device in `#send`, so the device isn't needed here.
  send: (_device, { commands }) => sendNestCommands(commands),
};

const modeIcons: Record<NestMode, string> = {
  cool: "icon-ic_cool",
  heat: "icon-ic_heat",
  "heat-cool": "icon-ic_auto",
  off: "icon-ic_off",
};

/** Controls a cloud thermostat. The user's changes are collected for a moment and sent together. */
export default class NestThermostatControl extends ControlScreen<NestRequest> {
  override control = () => control;
  /** What the user has tapped since the last changes were sent. */
  #tapped: Partial<NestChoice> = {};
  /** The end of a range that the buttons change. */
  #bound: "low" | "high" | undefined;
  /** Set while changes wait to be sent. */
  #sending: ReturnType<typeof setTimeout> | undefined;

  override onShow(): void {
    this.listenTo(externalPartyAccountsService, "change", this.renderSoon);
    this.listenTo(panelSettings, "change", this.renderSoon);
    // Changes made just before the screen is left are sent, too.
    this.whenRemoved(() => this.#send());
    // Timers stand still while a phone is put away or its browser is hidden.
    this.whenRemoved(onPause(() => this.#send()).remove);
    // The event also comes when the page is shown again. Usually nothing is waiting then, and
    // `#send` returns at once.
    document.addEventListener("visibilitychange", () => this.#send(), { signal: this.removal });
  }

  override content(): Content {
    const { device } = this;
    if (!device.get("IsOnline")) {
      const offline = html`${icon("icon-ic_lost_connection", "", "red_icon")}
        <strong>${texts.nestAccount.nestThermostatOffline}</strong>`;
      // Without `step` and without rows, an offline thermostat can't be changed.
      return card(setPoint({ range: this.#range, content: offline }));
    }
    return [card(this.#ring()), list(this.#rows())];
  }

  /** What was requested and isn't reported yet. */
  get #awaited(): Partial<NestChoice> {
    // Compared anew on each call, so each value drops out by itself once the device has reported
    // it.
    const { pending } = this.wish;
    return pending ? getAwaited(pending, readChoice(this.device, isCelsius())) : {};
  }

  get #choice(): NestChoice {
    // The order decides which value wins. If the device reports 21, 21.5 is awaited and the user
    // has tapped on to 22, the result is 22.
    return { ...readChoice(this.device, isCelsius()), ...this.#awaited, ...this.#tapped };
  }

  get #range(): [number, number] {
    const { min, max } = unitOf(isCelsius());
    return [min, max];
  }

  /** Without a connected home the state is "Home". */
  get #homeState() {
    return getConnectedNestHome()?.AwayState ?? "Home";
  }

  #ring(): Content {
    const { mode, target, low, high } = this.#choice;
    const { nestThermostatOff, nestAway, nestAuto } = texts.nestAccount;
    const [min, max] = this.#range;
    const word = (text: string) => html`<strong>${fitted(text.toLocaleUpperCase())}</strong>`;
    const range = this.#range;
    // Has to come before the lookup in `filled`, which has no entry for "off".
    if (mode === "off") return setPoint({ range, content: word(nestThermostatOff) });
    const current = this.device.getTemperatureLevel(isCelsius()) ?? undefined;
    const room = html`<span class="muted">
      ${current === undefined ? nothing : renewed(degrees(current))}
      ${this.device.get("HasLeaf") ? icon("icon-ic_energysaveheat", "Leaf") : nothing}
    </span>`;
    // Covers both "Away" and "AutoAway": the ring gets no `step`, so the temperature can't be
    // changed. The rows for mode and fan are only locked for "Away".
    if (this.#homeState !== "Home") {
      const isAuto = this.#homeState === "AutoAway";
      const content = [
        isAuto ? html`<span class="muted">${nestAuto.toLocaleUpperCase()}</span>` : nothing,
        word(nestAway),
        room,
      ];
      return setPoint({ range, current, content });
    }
    const isRange = mode === "heat-cool";
    // In a range, no end is selected at first. Then `bound` is undefined and the ring gets no
    // `step` until the user taps one of the two ends.
    const bound: Bound | undefined = isRange ? this.#bound : "target";
    // The filled part is where the thermostat doesn't need to act for heating up to the target, or
    // cooling down from the top: from the minimum to the target, from the target to the maximum,
    // or between the two ends.
    const filled = { heat: [min, target], cool: [target, max], "heat-cool": [low, high] } as const;
    return setPoint({
      range,
      filled: filled[mode],
      current,
      content: [
        this.#sending || this.wish.pending
          ? spinner(getText("loading"))
          : classIcon(modeIcons[mode]),
        isRange
          ? html`<div class="set-point-bounds">${this.#boundButton("low")}${this.#boundButton("high")}</div>`
          : html`<strong>${renewed(degrees(target))}</strong>`,
        room,
      ],
      step: bound && ((by) => this.#step(bound, by)),
    });
  }

  #boundButton(bound: "low" | "high"): Content {
    const isSelected = this.#bound === bound;
    return html`<button
      type="button"
      class=${classes("set-point-bound", { "is-selected": isSelected })}
      aria-pressed=${isSelected}
      @click=${() => {
        this.#bound = bound;
        this.render();
      }}
    >${renewed(degrees(this.#choice[bound]))}</button>`;
  }

  #rows(): Content[] {
    const { nestAccount } = texts;
    const { mode, isFanOn } = this.#choice;
    const home = getConnectedNestHome();
    const isAway = this.#homeState === "Away";
    const modes = getModes(this.device);
    const names: Record<NestMode, string> = {
      cool: nestAccount.nestThermostatCool,
      heat: nestAccount.nestThermostatHeat,
      "heat-cool": nestAccount.nestThermostatHeatCool,
      off: nestAccount.nestThermostatOff,
    };
    const rows: Content[] = [
      listRow({
        picture: classIcon(modeIcons[mode]),
        title: texts.mode,
        value: names[mode],
        signs: marks(modes.length, modes.indexOf(mode)),
        disabled: isAway,
        onTap: () => {
          // Goes round the modes: with three of them, the last one has index 2, and (2 + 1) % 3
          // leads back to 0. A mode that isn't in the list has index -1 and leads to the first
          // one. With an empty list the lookup finds nothing, which gives "off".
          const next = modes[(modes.indexOf(mode) + 1) % modes.length] ?? "off";
          // The user has to select an end again when a range comes back.
          this.#bound = undefined;
          this.#change({ ...this.#choice, mode: next });
        },
      }),
    ];
    if (home) rows.push(this.#homeRow(home.NestName));
    if (this.device.get("HasFan")) {
      rows.push(
        listRow({
          icon: "icon-ic_fanonly",
          title: texts.fan,
          value: isFanOn ? nestAccount.nestThermostatOn : nestAccount.nestThermostatOff,
          signs: marks(2, isFanOn ? 0 : 1),
          disabled: isAway || mode === "off",
          // Like the mode, the fan waits for the timer, so several quick taps end in one request.
          onTap: () => this.#change({ ...this.#choice, isFanOn: !isFanOn }),
        }),
      );
    }
    return rows;
  }

  /** A row that switches all thermostats of the home to "Home" or "Away". This is sent at once. */
  #homeRow(name: string): Content {
    const wish = homeStateWish();
    const isHome = this.#homeState === "Home";
    const { nestHome, nestAway } = texts.nestAccount;
    return listRow({
      icon: isHome ? "icon-sts_home" : "icon-sts_away_grey",
      title: name,
      subtitle: wish.pending && `${texts.setTo} ${wish.pending === "Home" ? nestHome : nestAway}`,
      value: isHome ? nestHome : nestAway,
      signs: marks(2, isHome ? 0 : 1),
      onTap: () => {
        // A tap only counts if the user has seen the state that is shown. If "Home" has just
        // become "Away", a tap meant to set "Away" would otherwise ask for "Home".
        if (wish.seen === wish.shown) void wish.ask(isHome ? "Away" : "Home");
      },
    });
  }

  #step(bound: Bound, by: 1 | -1): void {
    // There may be no next value, and then the tap does nothing and doesn't restart the timer.
    const next = step(this.#choice, bound, by, isCelsius());
    if (next) this.#change(next);
  }

  #change(choice: NestChoice): void {
    const shown = this.#choice;
    // Compared with what is shown, not with what is reported. If 22 is awaited while the device
    // still reports 21, going back to 21 is a change that has to be sent.
    const changes = pick(choice, (value, name) => value !== shown[name as keyof NestChoice]);
    // Later taps win over earlier ones, and changes to other values are kept.
    this.#tapped = { ...this.#tapped, ...changes };
    // Each change restarts the delay. With 1000 ms, taps at 0 and 600 ms go out together at 1600
    // ms.
    clearTimeout(this.#sending);
    // `||` also replaces a delay of 0 with a second.
    const delay = runtimeService.get("nestDeviceControlSendDelay") || 1000;
    this.#sending = setTimeout(() => this.#send(), delay);
    this.render();
  }

  #send(): void {
    // Several events can call this for the same changes. The timer's handle tells whether anything
    // is still waiting, so only the first call sends.
    if (!this.#sending) return;
    clearTimeout(this.#sending);
    this.#sending = undefined;
    // Looks the device up again, since it may be gone by now. The taps are then dropped, as they
    // are when the home is set to "Away".
    const held = devicesManager.getDeviceByPkId(this.device.id);
    const isWanted = this.#homeState !== "Away" && held;
    const tapped = this.#tapped;
    // Emptied before `#choice` is read in the next line, so `toCommands` gets the taps and,
    // separately, the state without them.
    this.#tapped = {};
    const commands = isWanted ? toCommands(held, tapped, isCelsius(), this.#choice) : [];
    if (commands.length) {
      const { pending } = this.wish;
      // The device may still report what an earlier request wanted. If 21.5 was requested and now
      // 22 is, 21.5 joins the old values, so that its late report isn't taken for a change made
      // elsewhere.
      const earlier = pending ? [...pending.before, pending.wanted] : [];
      const before = [readChoice(this.device, isCelsius()), ...earlier];
      // The new request also takes over what the earlier one still awaits, so those values stay on
      // the screen. Where both have a value, the newer tap wins.
      void this.wish.ask({ commands, wanted: { ...this.#awaited, ...tapped }, before });
    } else if (!this.isRemoved) this.render();
  }
}

/** Rounds down to whole degrees, in Celsius to half ones. */
const degrees = (value: number) =>
  `${isCelsius() ? Math.trunc(value * 2) / 2 : Math.trunc(value)}°`;

/** One dot for each state that taps switch through. */
const marks = (count: number, lit: number): Content =>
  count < 2
    ? nothing
    : html`<span class="marks" aria-hidden="true">
        ${Array.from({ length: count }, (_, index) => html`<i class=${classes("", { "is-lit": index === lit })}></i>`)}
      </span>`;
