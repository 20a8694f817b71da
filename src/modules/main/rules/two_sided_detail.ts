import { DetailScreen } from "./detail_screen";
import { type EitherOptions, either } from "./either";

/** A trigger or an action that is one of two things. */
export abstract class TwoSidedDetail extends DetailScreen<boolean | undefined> {
  abstract sides(): Omit<EitherOptions, "isRight" | "onChoose">;

  /** Neither, as long as nobody has chosen. */
  override start(isRight: boolean | undefined): boolean | undefined {
    return isRight;
  }

  override controls(isRight: boolean | undefined) {
    return either({ ...this.sides(), isRight, onChoose: (choice) => this.choose(choice) });
  }
}
