import { Model } from "@/base/model";

/** What device screens note for each other. An absent flag is false. */
interface EditorScratch {
  /** Where the control page of a module leads back to. */
  fromPage: string | undefined;
  /** When the last garage-door command was sent: doors need time between two. */
  GDCCommandTimeStamp: number;
}

/** Nothing of it outlives the session or the hub. */
export const editorScratch = new Model<Partial<EditorScratch>>();
