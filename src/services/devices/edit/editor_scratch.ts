import { Model } from "@/base/model";
import { forHub } from "@/services/session/lifetime";

/** What device screens note for each other. An absent flag is false. */
interface EditorScratch {
  /** Where the control page of a module leads back to. */
  fromPage: string | undefined;
  /** When the last garage-door command was sent: doors need time between two. */
  GDCCommandTimeStamp: number;
}

export const editorScratch = forHub(new Model<Partial<EditorScratch>>());
