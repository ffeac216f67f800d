/*
 * Prints what each person gets or owes in the trip file named on the command line.
 */
import { readFileSync } from "node:fs";
import { balances } from "./balances.js";

const trip = JSON.parse(readFileSync(process.argv[2], "utf8"));
const money = new Intl.NumberFormat("en", { style: "currency", currency: trip.currency });

for (const [person, cents] of balances(trip)) {
  console.log(`${person} ${cents < 0 ? "owes" : "gets"} ${money.format(Math.abs(cents) / 100)}`);
}
