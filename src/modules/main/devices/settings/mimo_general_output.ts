/*
 * Supplies only a title and an icon to the shared endpoint form, and edits the reported fields
 * without additions.
 */
import { texts } from "@/i18n/manager";
import { type EndpointFields, EndpointForm } from "./endpoint_form";

/** An output of a module. */
export default class MimoGeneralOutput extends EndpointForm {
  override title() {
    return { label: texts.mimo.outAssignment, icon: "mimo-output" } as const;
  }

  override read(): EndpointFields {
    return this.reported;
  }
}
