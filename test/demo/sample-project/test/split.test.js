/*
 * Checks `split` with an amount that divides evenly and with one that doesn't.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { split } from "../src/split.js";

test("splits evenly", () => {
  assert.deepEqual(split(9000, 3), [3000, 3000, 3000]);
});

test("loses no cent", () => {
  assert.deepEqual(split(10000, 3), [3334, 3333, 3333]);
});
