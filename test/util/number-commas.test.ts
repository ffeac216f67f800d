import { pastedNumber, plainNumber } from "@renderer/util/number-commas";
import { expect, it } from "vitest";

it.each([
  ["12,50", "12.50"],
  ["1,250", "1250"],
  ["1,250,000.75", "1250000.75"],
  ["1.250,50", "1250.50"],
  ["1.250.000,5", "1250000.5"],
  ["3.400.000", "3400000"],
  ["0,125", "0.125"],
  ["1,25,000.5", "125000.5"],
  ["1.25,50", undefined],
  ["1,2,3", undefined],
])("reads a pasted %s as %s", (text, number) => expect(plainNumber(text)).toBe(number));

it.each([
  ["₹ 1,25,000/-", "125000"],
  ["45,00 US-Dollar", "45.00"],
  ["EUR-45.00", "-45.00"],
  ["CHF 1’250.—", "1250"],
  ["Total ..... 1 250,50 €", "1250.50"],
  ["1.25E+05", "1.25E+05"],
  ["n/a", ""],
])("takes the number out of a pasted %s", (text, number) => expect(pastedNumber(text)).toBe(number));

it.each([
  "Deposit (30%) €375.00",
  "BTW 21% € 124,61",
  "12€50",
  "2 × 45,00",
  "20.01.2026",
  "45.00\n60.00",
  "5-",
  "(850.00)",
  "$(850.00)",
  "1½",
  "3万5千",
])("finds no amount in a pasted %s, and lets the field say so", (text) =>
  expect(pastedNumber(text)).toBe("--"),
);

it.each([
  ["2h", "minutes", "120"],
  ["1.5 Std.", "minutes", "90"],
  ["15 min", "hours", "0.25"],
  ["20m", "hours", "0.3333"],
  ["20s", "minutes", "0.33"],
  ["90 mn", "minutes", "90"],
  ["7.50 hours", "hours", "7.50"],
  ["2 months", "hours", "--"],
  ["128k", "tokens", "128000"],
  ["1.5M tokens", "tokens", "1500000"],
  ["4096 max", "tokens", "--"],
  ["2 bags", "Bag", "2"],
  ["2 gallons", "US gallon", "2"],
  ["2 loaves", "loaf", "2"],
  ["2 litres", "l", "2"],
  ["2 kilos", "kg", "2"],
  ["500 g", "kg", "--"],
  ["2 dozen", "egg", "--"],
  ["2 tbsp", "tsp", "--"],
  ["2 bottles", "box", "--"],
  ["5k", undefined, "5000"],
  ["500 kr", undefined, "500"],
  ["1.2万", undefined, "12000"],
  ["3百万元", undefined, "3000000"],
  ["2亿 tokens", "tokens", "200000000"],
])("takes a pasted %s in a field of %s for %s", (text, unit, number) =>
  expect(pastedNumber(text, false, unit)).toBe(number),
);
