import { DetailScreen } from "./detail_screen";
import { type EitherOptions, either } from "./either";

/** A detail screen with two options. */
export abstract class TwoSidedDetail extends DetailScreen<boolean | undefined> {
  abstract sides(): Omit<EitherOptions, "isRight" | "onChoose">;

  /** Without an earlier choice, neither option is chosen. */
  override start(isRight: boolean | undefined): boolean | undefined {
    return isRight;
  }

  override controls(isRight: boolean | undefined) {
    return either({ ...this.sides(), isRight, onChoose: (choice) => this.choose(choice) });
  }
}
