import { Model } from "@/base/model";
import { forHub } from "@/services/session/lifetime";

/** Values that device screens pass on to each other. */
interface EditorScratch {
  /** The address to which the control page of a module leads back. */
  fromPage: string | undefined;
  /** When the last garage-door command was sent. A door needs some time between two commands. */
  GDCCommandTimeStamp: number;
}

export const editorScratch = forHub(new Model<Partial<EditorScratch>>());
