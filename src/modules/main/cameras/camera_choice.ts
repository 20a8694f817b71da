import { ChoiceScreen } from "@/common/forms/choice_screen";
import { editedDevice } from "@/services/devices/edit/edited_device";

/** One of several things for a camera, whose page keeps its edits meanwhile. */
export abstract class CameraChoice<Value> extends ChoiceScreen<Value> {
  override async onShow(): Promise<void> {
    editedDevice.keepWhile(this, { isNeeded: () => this.isFormEdited() });
  }

  /** The form that leads here has something to lose. */
  protected isFormEdited(): boolean {
    return false;
  }
}
