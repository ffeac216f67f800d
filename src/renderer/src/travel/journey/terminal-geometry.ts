import type { JourneyScene } from "@shared/records/journey";
import terminal from "./assets/jfk-t4.json";

const MARGIN = 24;
const WIDTH = 652;
const HEIGHT = 402;

const ring = terminal.outline.coordinates[0] ?? [];
const points = [...ring, ...terminal.gates.map(({ point }) => point)];
const longitudes = points.map(([longitude = 0]) => longitude);
const latitudes = points.map(([, latitude = 0]) => latitude);
const west = Math.min(...longitudes);
const east = Math.max(...longitudes);
const south = Math.min(...latitudes);
const north = Math.max(...latitudes);

/** Fills the box with the map, north up, however that stretches it. */
function projected([longitude = 0, latitude = 0]: number[]) {
  return {
    x: MARGIN + ((longitude - west) / (east - west)) * WIDTH,
    y: MARGIN + ((north - latitude) / (north - south)) * HEIGHT,
  };
}

const path = ring.map(projected).map(({ x, y }) => `${x.toFixed(1)} ${y.toFixed(1)}`);

/** The footprint of the building as the data of a path. */
export const FOOTPRINT = `M${path.join(" L")} Z`;

export const GATES = terminal.gates.map(({ ref, point }) => ({ ref, ...projected(point) }));

/** How exact the map is. */
export const MAP_SOURCE = terminal.source;

const plain = (name: string) => name.trim().toUpperCase();

export const gateCalled = (name: string | undefined) =>
  name === undefined ? undefined : GATES.find(({ ref }) => plain(ref) === plain(name));

/** The gate that all facts of a scene agree on. */
export function unambiguousGate({ facts }: Pick<JourneyScene, "facts">): string | undefined {
  const gates = new Set(facts.filter(({ key }) => key === "gate").map(({ value }) => plain(value)));
  return gates.size === 1 ? [...gates][0] : undefined;
}
