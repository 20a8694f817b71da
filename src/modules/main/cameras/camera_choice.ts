import { ChoiceScreen } from "@/common/forms/choice_screen";
import { editedDevice } from "@/services/devices/edit/edited_device";

/** A list of choices for a camera. Meanwhile the edits on the camera's page are kept. */
export abstract class CameraChoice<Value> extends ChoiceScreen<Value> {
  override async onShow(): Promise<void> {
    editedDevice.keepWhile(this, { isNeeded: () => this.isFormEdited() });
  }

  /** Whether the form that leads here has entries that could get lost. */
  protected isFormEdited(): boolean {
    return false;
  }
}
