import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { button, type Content, field, type IconName, settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import { devicesManager } from "@/services/devices/devices_manager";
import type { DeviceDraft } from "@/services/devices/edit/edited_device";
import { ZwaveMimoEndpoint } from "@/services/devices/kinds/zwave_mimo_endpoint";
import { appState } from "@/services/navigation/app_state";
import { Draft } from "@/services/navigation/draft";
import { updateAgent } from "@/services/polling/update_agent";
import { isDone } from "@/services/requests/refusal_table";

export interface EndpointFields {
  name: string;
  /** Whether the endpoint can be controlled from the app. */
  isControlled: boolean;
}

export interface EndpointOptions extends ScreenOptions {
  endpoint: ZwaveMimoEndpoint;
  /** The draft of the module, to whose page this one leads back. */
  root: DeviceDraft;
}

const goBack = () => PubSubService.publish("routeBack");

/**
 * The form for an input or output of a module: its name, and whether it is used. It is saved at
 * once, not with the module's page.
 */
export abstract class EndpointForm<
  Fields extends EndpointFields = EndpointFields,
> extends View<EndpointOptions> {
  #draft: Draft<Fields> | undefined;
  /**
   * Kept here since a save continues after the user has left the page, when the view's options are
   * deleted already.
   */
  readonly #opened = this.options.endpoint;

  /** The endpoint's present model, since a poll may have replaced the old one. */
  get endpoint(): ZwaveMimoEndpoint {
    const held = devicesManager.getDeviceByPkId(this.#opened.id);
    return held instanceof ZwaveMimoEndpoint ? held : this.#opened;
  }

  /** The settings that every endpoint has, as a poll last reported them. */
  get reported(): EndpointFields {
    const { endpoint } = this;
    return { name: endpoint.get("Name") ?? "", isControlled: endpoint.isControlEnabled() };
  }

  abstract read(): Fields;
  abstract title(): { label: string; icon: IconName };

  get draft(): Draft<Fields> {
    this.#draft ??= new Draft(this.read());
    return this.#draft;
  }

  /** Further settings, which are shown while the endpoint is used. */
  rest(): Content {
    return nothing;
  }

  /** Returns whether the further settings can be saved, and tells the user if not. */
  checkRest(): boolean {
    return true;
  }

  /**
   * Saves the further settings. Resolves to false if something is wrong: the user has been told by
   * then.
   */
  async saveRest(): Promise<boolean> {
    return true;
  }

  override onShow(): void {
    const { draft } = this;
    draft.editedBy(this);
    this.options.root.editedBy(this, { isInside: true, hasOwnEdits: () => draft.isUnsaved });
    this.listenTo(appState, "updatedDevices:completed", this.#followPoll);
  }

  #followPoll(): void {
    this.draft.follow(this.reported as Partial<Fields>);
  }

  override template(): Markup {
    const { name, isControlled } = this.draft.value;
    const onChange = (isOn: boolean) => this.change({ isControlled: isOn });
    return html`<form class="stack" novalidate @submit=${this.#accept}>
      ${settingRows([{ ...this.title(), flag: { isOn: isControlled, onChange } }])}
      ${field({
        name: "name",
        label: texts.devicesSection.name,
        value: name,
        required: true,
        maxLength: 40,
        onInput: (text) => this.change({ name: text }),
      })}
      ${isControlled ? this.rest() : nothing}
      <div class="btn-container-bottom">
        ${button(getText("cancel"), { kind: "secondary", onTap: goBack })}
        ${button(getText("globalBtnAccept"), { submit: true })}
      </div>
    </form>`;
  }

  protected change(fields: Partial<EndpointFields>): void {
    this.draft.change(fields as Partial<Fields>);
  }

  #accept = async (event: Event): Promise<void> => {
    event.preventDefault();
    const here = fromHere();
    if (await this.draft.whileSaved(() => this.#save())) here.goBack();
  };

  async #save(): Promise<boolean> {
    // Before the wait, so that the user is told on this page.
    if (this.draft.value.isControlled && !this.checkRest()) return false;
    if (!(await updateAgent.catchUp())) return false;
    // If the user has left the page, it hasn't followed the polls since.
    this.#followPoll();
    const { name, isControlled } = this.draft.value;
    if (isControlled && !(await this.saveRest())) return false;
    if (!isDone(await this.endpoint.setControlEnabled(isControlled), {})) return false;
    const { invalidDevice } = texts.devicesSection.popups;
    const outcome = await deviceRequestManager.setDeviceName(this.endpoint, name);
    if (!isDone(outcome, { DuplicateDeviceName: invalidDevice })) return false;
    devicesManager.updateDeviceName(this.endpoint.id, name);
    return true;
  }
}
