import { split } from "./split.js";

/** What each person gets back (above zero) or still owes (below zero). */
export function balances({ people, expenses }) {
  const totals = new Map(people.map((person) => [person, 0]));
  const add = (person, cents) => totals.set(person, totals.get(person) + cents);

  for (const { paidBy, cents, sharedBy = people } of expenses) {
    add(paidBy, cents);
    for (const [index, share] of split(cents, sharedBy.length).entries()) add(sharedBy[index], -share);
  }
  return totals;
}
