/*
 * Builds sample pages from fixed data when the module loads and keeps them in one table, keyed by
 * the name used in the hash. `show` runs once at the end and again at each change of the hash: it
 * looks up the page, lets `frame` put the app's layout around it and renders the result into the
 * body. If no page fits, the table's keys become a list of links, so a page added to the table can
 * be reached without further wiring. Rows and tabs lead to other pages by hash links too, so they
 * need no click handlers.
 */
import { html, nothing, render, type TemplateResult } from "lit-html";
import {
  type ArmControl,
  type ArmStateOptions,
  badge,
  banner,
  button,
  type Content,
  card,
  controlRow,
  dialog,
  emptyList,
  field,
  headerBar,
  icon,
  iconButton,
  intro,
  list,
  listRow,
  passwordField,
  pinPad,
  progressBar,
  sectionHeader,
  segments,
  settingRows,
  sideMenu,
  slider,
  spinner,
  spinnerOverlay,
  type Tab,
  tabBar,
} from "./common/templates";
import { armControls, armState } from "./common/templates/arm_state";
import "./styles/index.css";

// Shows the shared templates in all their states, for developers: gallery.html lists the pages,
// gallery.html#home shows one.

interface Page {
  /**
   * Decides the layout: without a header, `frame` returns the content alone, and `className`,
   * `footer` and `menu` have no effect.
   */
  header?: Content;
  content: Content;
  /**
   * Set on the div directly around the content, inside the `main` element.
   */
  className?: string;
  footer?: Content;
  /**
   * Drawn in a container of its own beside the page, so it doesn't depend on a header.
   */
  popup?: Content;
  /**
   * Whether the side menu is open. The menu is in the markup of each page with a header, open or
   * not.
   */
  menu?: boolean;
}

/**
 * The controls of the samples in which the system can be armed. The offline sample shows them as
 * well.
 */
const armButtons: ArmControl[] = [
  { label: "Day Arm", icon: "icon-ic_dayarm" },
  { label: "Arm Away", icon: "icon-ic_armaway", main: true },
  { label: "Night Arm", icon: "icon-ic_nightarm" },
];
const disarmButton: ArmControl[] = [{ label: "Disarm", icon: "icon-ic_disarm", main: true }];
const alarmButtons: ArmControl[] = [
  { label: "Call", icon: "phone" },
  { label: "Disarm", icon: "icon-ic_disarm", main: true },
  { label: "Dismiss", icon: "sirens-off" },
];

/**
 * One template result serves all home pages. It only describes what to draw, so it can be used in
 * several places.
 */
const menuButton = iconButton("menu", "Menu");
/**
 * With the default `nothing`, lit-html draws nothing at the end of the header.
 */
const backHeader = (title: string, end: Content = nothing) =>
  headerBar({ title, start: iconButton("back", "Back"), end });

/**
 * Builds the tab bar with a raised state for the middle tab. "alarm" has an icon of its own,
 * "armed" shows the arming icon, and the remaining states show the disarm icon. `active` marks a
 * side tab only if it is "smart" or "video": `tabs("disarmed", "smart")` marks the first tab,
 * while `tabs("armed")` marks neither.
 */
const tabs = (middle: Tab["middle"] = "disarmed", active?: string) =>
  tabBar(
    [
      { label: "Smart Home", icon: "smart-home", href: "#lists", active: active === "smart" },
      middle === "alarm"
        ? { label: "Main", icon: "icon-intrusion_alert", href: "#home", middle }
        : {
            label: "Main",
            icon: middle === "armed" ? "icon-ic_armaway" : "icon-ic_disarm",
            href: "#home",
            middle,
          },
      { label: "Video", icon: "video", href: "#feedback", active: active === "video" },
    ],
    "Main areas",
  );

/**
 * The home pages' variant: Favorites takes the middle place, and no tab has a `middle` state or is
 * marked as active.
 */
const homeTabs = tabBar(
  [
    { label: "Smart Home", icon: "smart-home", href: "#lists" },
    { label: "Favorites", icon: "favorites", href: "#home" },
    { label: "Video", icon: "video", href: "#feedback" },
  ],
  "Main areas",
);

/**
 * Builds a home page around one state of the arm display. The bell counts 3 alerts in the state
 * "alarm" and 0 in the others. A notice is placed between the state and the controls, as the
 * "Service mode" banner in the `service` page shows. `controls` may be empty, as it is while
 * arming.
 */
function home(state: ArmStateOptions, controls: ArmControl[], notice: Content = nothing): Page {
  return {
    header: headerBar({
      title: "Lake House",
      titleButton: {},
      start: menuButton,
      end: iconButton("bell", "Alerts", { count: state.state === "alarm" ? 3 : 0 }),
    }),
    className: "home",
    content: html`<div class="centred">
      ${armState(state)}${notice}${armControls(controls)}
    </div>`,
    footer: homeTabs,
  };
}

/**
 * The `dialog` and `spinner` pages spread this object and add a popup, so a change here shows in
 * three pages.
 */
const settings: Page = {
  header: backHeader("Settings"),
  content: [
    sectionHeader("Hub"),
    list([
      listRow({ icon: "home", title: "Places", value: "Lake House", href: "#lists" }),
      listRow({ icon: "users", title: "Users", subtitle: "4 people have access", href: "#lists" }),
      listRow({ icon: "refresh", title: "Exit delay", value: "45 sec.", href: "#lists" }),
      listRow({ icon: "tools", title: "Service mode", disabled: true }),
    ]),
    sectionHeader("Notifications", button("Edit", { kind: "quiet" })),
    list([
      controlRow({ control: "switch", title: "Arm and disarm", checked: true }),
      controlRow({
        control: "switch",
        title: "Low battery",
        subtitle: "Once a day while it lasts",
        checked: false,
      }),
      controlRow({ control: "switch", title: "Camera clips", checked: true, pending: true }),
    ]),
    sectionHeader("Temperature unit"),
    list([
      controlRow({ control: "radio", name: "unit", title: "Celsius", checked: true }),
      controlRow({ control: "radio", name: "unit", title: "Fahrenheit" }),
    ]),
    segments({
      label: "Floor",
      choices: ["Ground floor", "First floor", "Attic"].map((label) => ({ value: label, label })),
      chosen: "Ground floor",
      // The sample's data is fixed, so a choice isn't stored: `chosen` stays "Ground floor" in it.
      onChoose() {},
    }),
    sectionHeader("Rooms"),
    list([
      controlRow({ control: "checkbox", title: "Kitchen", checked: true }),
      controlRow({ control: "checkbox", title: "Hall" }),
      listRow({ title: "Remove this hub", icon: "logout", danger: true }),
    ]),
  ],
  footer: tabs("armed"),
};

/**
 * Its key in the table is `lists`, so links to this page use "#lists", not "#devices".
 */
const devices: Page = {
  header: backHeader("Devices", iconButton("add", "Add device")),
  content: [
    banner("2 devices need attention", { tone: "warning" }),
    sectionHeader("Ground floor"),
    list([
      listRow({
        icon: "icon-ic_door_window_sensor",
        title: "Front door",
        subtitle: "Open",
        value: badge("Low battery", "warning"),
        href: "#lists",
      }),
      listRow({
        icon: "icon-ic_motion_detector",
        title: "Living room",
        subtitle: "No motion since 08:12",
        href: "#lists",
      }),
      listRow({
        icon: "icon-ic_smoke_detector",
        title: "Kitchen smoke detector",
        subtitle: "Ready",
        href: "#lists",
      }),
      listRow({
        icon: "icon-ic_siren",
        title: "Siren",
        subtitle: "Not reachable",
        value: badge("Offline"),
        href: "#lists",
      }),
    ]),
    sectionHeader("Smart home"),
    list([
      controlRow({
        control: "switch",
        icon: "icon-ic_led_bulb",
        title: "Hall light",
        checked: true,
      }),
      listRow({ icon: "icon-ic_thermostat", title: "Thermostat", value: "21.5 °C", still: true }),
    ]),
  ],
  footer: tabs("disarmed", "smart"),
};

/**
 * Has no header and is therefore drawn without menu and tabs, which is why it brings its own
 * `main` element. `novalidate` keeps the browser from showing its own message for the incomplete
 * address "anna@" when the form is submitted, so only the sample errors are seen.
 */
const login: Page = {
  content: html`<main class="screen"><form class="stack" novalidate>
    ${intro("Welcome Home", "Please log in", "icon-ic_armaway")}
    ${banner("Email format is invalid", { tone: "alarm" })}
    ${field({ name: "email", label: "Email Address", type: "email", value: "anna@", error: "Email format is invalid" })}
    ${passwordField({ name: "password", label: "Password", value: "secret", showLabel: "Show password" })}
    ${button("Log in", { submit: true, wide: true })}
    ${button("Log in", { busy: true, wide: true })}
    ${button("Forgot Password", { kind: "quiet" })}
  </form></main>`,
};

/**
 * `show` recognises this page by identity to make the toast visible. The table must therefore hold
 * this very object: with a spread copy, the toast would stay hidden.
 */
const feedback: Page = {
  header: backHeader("Feedback"),
  content: html`<div class="stack">
    ${banner("The hub runs on its battery.", { action: button("Details", { kind: "quiet" }) })}
    ${banner("Service mode", { tone: "warning" })}
    ${banner("Wrong code", { tone: "alarm" })}
    ${card(progressBar("Downloading updated version", 62))}
    ${card(html`${spinner("Loading")} Loading`)}
    <div>${badge("New", "ok")} ${badge("Low battery", "warning")} ${badge(3, "alarm")} ${badge("Offline")}</div>
    ${button("Save")} ${button("Test the signal", { kind: "secondary", icon: "refresh" })}
    ${button("Remove device", { kind: "danger" })} ${button("Not now", { kind: "quiet" })}
    ${button("Not allowed", { disabled: true })}
    ${emptyList({
      icon: "video",
      title: "No clips yet",
      text: "Clips appear here when a camera sees something.",
      action: button("Record a clip", { kind: "secondary" }),
    })}
  </div>`,
  footer: tabs("alarm", "video"),
};

/**
 * The keys are both the hash names and the titles in the list of pages, which follows the order of
 * insertion. Entries that spread another page make a shallow copy, so `menu` is the disarmed home
 * page with only the `menu` flag added, and the page it was copied from stays unchanged. The
 * German and Russian samples have long words that show how the templates cope with little room.
 */
const pages: Record<string, Page> = {
  home: home({ state: "disarmed", word: "Disarmed", detail: "Living room 21.5 °C" }, armButtons),
  away: home({ state: "away", word: "Armed Away", detail: "Living room 21.5 °C" }, disarmButton),
  day: home({ state: "day", word: "Day Arm" }, disarmButton),
  night: home({ state: "night", word: "Night Arm" }, disarmButton),
  arming: home(
    { state: "arming", word: "Arming …", countdown: { left: 32, total: 45, unit: "Sec." } },
    [],
  ),
  alarm: home({ state: "alarm", word: "Intrusion", detail: "Front door, 08:12" }, alarmButtons),
  offline: home(
    {
      state: "offline",
      word: "Can't connect to your hub",
      detail: "Check the hub and its connections or contact support.",
    },
    armButtons,
  ),
  service: home(
    { state: "disarmed", word: "Disarmed" },
    armButtons,
    banner("Service mode", { tone: "warning" }),
  ),
  menu: { ...home({ state: "disarmed", word: "Disarmed" }, armButtons), menu: true },
  settings,
  lists: devices,
  login,
  feedback,
  dialog: {
    ...settings,
    popup: dialog({
      title: "Logout",
      message: "You will be logged out.",
      buttons: [button("Cancel", { kind: "secondary" }), button("OK")],
    }),
  },
  spinner: { ...settings, popup: spinnerOverlay("Loading") },
  pin: {
    content: html`<main class="screen"><div class="centred">
      ${pinPad({
        title: "Enter your PIN",
        count: 2,
        start: { label: "Delete" },
        end: { label: "Forgot PIN?" },
      })}
    </div></main>`,
  },
  "pin-wrong": {
    content: html`<main class="screen"><div class="centred">
      ${pinPad({ title: "Wrong code", count: 4, error: true, end: { label: "Forgot PIN?" } })}
    </div></main>`,
  },
  german: {
    ...home({ state: "night", word: "Nachtmodus scharfgeschaltet", detail: "Wohnzimmer 21,5 °C" }, [
      { label: "Benachrichtigung senden", icon: "phone" },
      { label: "Unscharf schalten", icon: "icon-ic_disarm", main: true },
      { label: "Sirenen stummschalten", icon: "sirens-off" },
    ]),
    popup: dialog({
      title: "Änderungen nicht gespeichert",
      message: "Möchten Sie die Geräteeinstellungen wirklich verwerfen?",
      buttons: [
        button("Einstellungen speichern", { kind: "secondary" }),
        button("Änderungen verwerfen", { kind: "danger" }),
      ],
    }),
  },
  russian: {
    header: backHeader("Уведомления о постановке на охрану", iconButton("refresh", "Обновить")),
    content: list([
      listRow({
        icon: "bell",
        title: "Автоматическая постановка на охрану",
        value: "Понедельник, 23:30",
        href: "#russian",
      }),
      controlRow({ control: "switch", title: "Предупреждение о разряде батареи", checked: true }),
    ]),
    footer: tabBar([
      { label: "Умный дом", icon: "smart-home", href: "#russian" },
      { label: "Главный экран", icon: "icon-ic_nightarm", href: "#russian", middle: "armed" },
      { label: "Видеонаблюдение", icon: "video", href: "#russian", active: true },
    ]),
  },
};

/**
 * Builds a row as it looks while a list is being edited, with a delete mark in front and a drag
 * handle at the end. Whatever is passed as `after` comes before the handle: Ben's row shows the
 * Delete button first and then the handle.
 */
const editedRow = (title: string, after: Content = nothing) =>
  listRow({
    title,
    icon: "account",
    before: html`<button type="button" class="row-mark" aria-label="Delete">${icon("icon-ic_delete")}</button>`,
    after: html`${after}<button type="button" class="row-drag" aria-label="Drag">${icon("drag")}</button>`,
  });

// Must stay below `editedRow`: a function held in a `const` can't be called before its declaration
// has run. Since this key is added last, the page also comes last in the list. Its setting rows
// cover a link with a value, a pending switch, a bare value and a disabled action.
pages.edited = {
  header: backHeader(
    "Emergency Contacts",
    html`<button type="button" class="btn-header">Done</button>`,
  ),
  content: html`<div class="stack">
    ${list([
      editedRow("Anna Berg"),
      editedRow("Ben", html`<button type="button" class="row-delete">Delete</button>`),
      editedRow("A neighbour with a long name of her own"),
    ])}
    ${settingRows([
      { label: "Arm modes", value: "Day, Night", href: "#edited" },
      { label: "Chime", flag: { isOn: true, isPending: true, onChange() {} } },
      { label: "Model", value: "HD-2" },
      { label: "Network Update", isDisabled: true, onTap() {} },
    ])}
    ${card(slider({ label: "Level", value: 60 }))}
  </div>`,
  footer: tabs(),
};

/**
 * Shared by all pages that have a header. It must be built before the first call of `show` at the
 * end of the module, because `frame` reads it.
 */
const menu = sideMenu({
  label: "Menu",
  tiles: [
    { label: "Emergency Contacts", icon: "contacts" },
    { label: "Support", icon: "support" },
  ],
  entries: [
    listRow({ icon: "devices", title: "Devices", href: "#lists", chevron: false }),
    listRow({ icon: "history", title: "History", href: "#lists", chevron: false }),
    listRow({ icon: "rules", title: "Smart Rules", href: "#lists", chevron: false }),
    listRow({ icon: "users", title: "Users", href: "#lists", chevron: false }),
    listRow({ icon: "settings", title: "Settings", href: "#settings", chevron: false }),
  ],
  lastEntries: [
    listRow({ icon: "plan", title: "Service package:", subtitle: "Family", chevron: false }),
    listRow({ icon: "logout", title: "Logout", subtitle: "anna@example.com" }),
  ],
});

/**
 * Puts the menu, header, content and footer into the app's page layout. The page's `menu` flag is
 * renamed to `isMenuOpen` because under its own name it would hide the side menu of the module,
 * which the markup needs. The flag only adds a class to the wrapper.
 */
function frame({ header, content, className, footer, menu: isMenuOpen }: Page): TemplateResult {
  if (!header) return html`${content}`;
  return html`<div class="page-wrapper ${isMenuOpen ? "menu-animated-in" : ""}">
    <aside class="js-menu"><div>${menu}</div></aside>
    <div class="js-main-container">
      <header class="js-header">${header}</header>
      <main class="js-content"><div class=${className ?? ""}>${content}</div></main>
      <footer class="js-footer">${footer}</footer>
    </div>
  </div>`;
}

/**
 * Takes the hash without its "#" as the key: "#away" shows `pages.away`, while an empty hash or a
 * name without a page leads to the list. Each call renders into the same container, so lit-html
 * replaces what the call before has drawn. The toast is part of the markup of every page, and only
 * its class decides whether it is hidden.
 */
function show(): void {
  const page = pages[location.hash.slice(1)];
  render(
    page
      ? html`<div class="views-container">${frame(page)}</div>
          <div class="popups-container"><div>${page.popup}</div></div>
          <div class="general-toast-element ${page === feedback ? "" : "is-hidden"}" role="status">
            Fast response request sent
          </div>`
      : html`<main class="screen">
          ${list(Object.keys(pages).map((name) => listRow({ title: name, href: `#${name}` })))}
        </main>`,
    document.body,
  );
}

// Links to another sample change only the hash, so the document isn't loaded again and this event
// is what triggers the next drawing.
addEventListener("hashchange", show);
// Draws the page for the hash the document was opened with, for which no `hashchange` is fired.
// The call stays at the end since it reads constants declared above.
show();
