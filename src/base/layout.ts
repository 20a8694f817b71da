import { Region } from "./region";
import { View, type ViewOptions } from "./view";

interface RegionSpec {
  selector: string;
  regionType?: typeof Region;
}

/** A view with named regions. The views in the regions stay when the layout redraws itself. */
export abstract class Layout<
  Name extends string = string,
  Options extends ViewOptions = ViewOptions,
> extends View<Options> {
  readonly regions = {} as Record<Name, Region>;

  /**
   * Returns a selector for each region, by the region's name. A region with a class of its own also
   * has a `regionType`.
   */
  abstract regionSpecs(): Record<Name, string | RegionSpec>;

  addRegion(spec: string | RegionSpec, name: Name): Region {
    const { regionType: RegionType = Region } = typeof spec === "string" ? {} : spec;
    this.regions[name] = new RegionType();
    return this.regions[name];
  }

  reattachRegions(): void {
    for (const [name, spec] of Object.entries(this.regionSpecs()) as [
      Name,
      string | RegionSpec,
    ][]) {
      const region = this.regions[name] ?? this.addRegion(spec, name);
      region.setElement(this.find(typeof spec === "string" ? spec : spec.selector));
    }
  }

  override render(): this {
    super.render();
    this.reattachRegions();
    return this;
  }

  override remove(): void {
    super.remove();
    for (const region of Object.values<Region>(this.regions)) region.remove();
  }
}
