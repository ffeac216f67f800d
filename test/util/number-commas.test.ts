import { plainNumber } from "@renderer/util/number-commas";
import { expect, it } from "vitest";

it.each([
  ["12,50", "12.50"],
  ["1,250", "1250"],
  ["1,250,000.75", "1250000.75"],
  ["1.250,50", "1250.50"],
  ["1.250.000,5", "1250000.5"],
  ["3.400.000", "3400000"],
  ["1.25,50", undefined],
  ["1,2,3", undefined],
])("reads a pasted %s as %s", (text, number) => expect(plainNumber(text)).toBe(number));
