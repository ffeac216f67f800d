/*
 * Checks the terminal map's outline and gate positions, and the lookup that turns a gate's written
 * name or a journey's facts into one gate.
 */
import { FOOTPRINT, GATES, gateCalled, unambiguousGate } from "@renderer/travel/journey/terminal-geometry";
import type { JourneyFact } from "@shared/records/journey";
import { expect, test } from "vitest";

test("the map of the terminal fills its box, north up", () => {
  expect(FOOTPRINT).toMatch(/^M532\.6 145\.5 L\d+\.\d \d+\.\d L.* Z$/);
  // Spaces and case are ignored in the lookup, and each coordinate must lie within 0.05 of the
  // value given.
  expect(gateCalled(" b18a ")).toMatchObject({
    ref: "B18A",
    x: expect.closeTo(38.1, 1),
    y: expect.closeTo(150.7, 1),
  });
  for (const { x, y } of GATES) {
    expect(x).toBeGreaterThanOrEqual(24);
    expect(x).toBeLessThanOrEqual(676);
    expect(y).toBeGreaterThanOrEqual(24);
    expect(y).toBeLessThanOrEqual(426);
  }
  expect([gateCalled("C1"), gateCalled(undefined)]).toEqual([undefined, undefined]);
});

test("a gate is marked only when all facts agree on it", () => {
  const gate = (...values: string[]) =>
    unambiguousGate({ facts: values.map((value) => ({ key: "gate", value }) as JourneyFact) });
  expect([gate("b18a", "  B18A "), gate("B20", "B22"), gate()]).toEqual(["B18A", undefined, undefined]);
  // A fact with another key is ignored, even if its value names a gate.
  expect(unambiguousGate({ facts: [{ key: "terminal", value: "B20" } as JourneyFact] })).toBeUndefined();
});
