import { expect, it } from "vitest";
import { approvalOf, createReview } from "./review";

/** As it was, as it is drafted, as the user has left it, and with both. */
const NOTES = [
  [
    "Pickup at 9 a.m. Allergic to nuts.",
    "Pickup at 9 a.m. Allergic to nuts and eggs.",
    "Pickup at 10 a.m. Allergic to nuts.",
    "Pickup at 10 a.m. Allergic to nuts and eggs.",
  ],
  [
    "Blood type B. Vegan.",
    "Blood type B. Vegan, no nuts.",
    "Blood type A. Vegan.",
    "Blood type A. Vegan, no nuts.",
  ],
  ["12 Main St. Has a dog.", "12 Main St. Has a cat.", "14 Main St. Has a dog.", "14 Main St. Has a cat."],
  [
    "Vegan.",
    "Vegan.\n12. Januar: Flug\nTel. 12\nIll.",
    "Vegan.\n12. Januar: Hotel\nTel. 34\nIll.",
    "Vegan.\n12. Januar: Hotel\nTel. 34\n12. Januar: Flug\nTel. 12\nIll.",
  ],
  ["Vegan.", "Vegan. No nuts.", "Vegan. No nuts. Ill.", "Vegan. No nuts. Ill."],
  ["Kim pays.", "Dr. Kim pays.", "Dr. Lee rests. Kim pays.", "Dr. Lee rests. Dr. Kim pays."],
  ["", "3. Mai: Flug", "3. Mai: Hotel", "3. Mai: Hotel\n\n3. Mai: Flug"],
  ["", "Has a dog.", "Is 40. Has a dog.", "Is 40. Has a dog."],
  [
    "Comes at 9 from the hotel.",
    "Comes at 9 from the old hotel.",
    "Comes at 10 from the hotel.",
    "Comes at 10 from the old hotel.",
  ],
  ["Call +351 292 12.", "Call +351 292 13.", "Call +351 291 12.", "Call +351 291 12.\nCall +351 292 13."],
  ["Is 40. Ill.", "Is 40. Ill today.", "Is 40.\nIll.", "Is 40.\nIll today."],
  [
    "Taxi (e.g. Ben) pays, a lot,\nalways",
    "Taxi (e.g. Ben) pays, a lot,\nnever",
    "A taxi (e.g. Ben) pays, a lot,\nalways",
    "A taxi (e.g. Ben) pays, a lot,\nnever",
  ],
  ["1. Fly.\n1. Rest.", "Go: Fly.\n1. Rest.", "1. Fly.\n1. Rest far.", "Go: Fly.\n1. Rest far."],
  [
    "Likes trains. Has a dog.",
    "Mag Züge. Hat einen Hund.",
    "Likes trains. Has a dog. Is 40.",
    "Mag Züge. Hat einen Hund. Is 40.",
  ],
  ["Ill. Kim pays.", "Ill. Old Kim pays.", "Ill. Vegan. Kim pays.", "Ill. Vegan. Old Kim pays."],
  ["Comes at 9.", "Comes at 9 sharp.", "Comes at 10.", "Comes at 10 sharp."],
  [
    "taxi 90 €, ferry 90 €",
    "Taxi EUR 90, ferry EUR 90",
    "taxi 90 €, ferry 95 €",
    "taxi 90 €, ferry 95 €\nTaxi EUR 90, ferry EUR 90",
  ],
  ["ferry 600 €", "Bikes 600 €\nFerry 600 €", "ferry 40 €", "Bikes 600 €\nFerry 40 €"],
  [
    "Deposit 600 paid",
    "Deposit 500 paid, 600 open",
    "Deposit 650 paid",
    "Deposit 650 paid\nDeposit 500 paid, 600 open",
  ],
  [
    "Hotel Adria, deposit 600",
    "Hotel: Adria, deposit: EUR 600",
    "Hotel Bristol, deposit 650, 2 kids",
    "Hotel: Bristol, deposit: EUR 650, 2 kids",
  ],
  [
    "1. Mai: Flug\n2. Mai: Hotel",
    "Sa, 1. Mai: Flug\nSo, 2. Mai: Hotel",
    "2. Mai: Flug\n3. Mai: Hotel",
    "Sa, 2. Mai: Flug\nSo, 3. Mai: Hotel",
  ],
  ["pax 4", "4 pax", "pax 5", "pax 5\n4 pax"],
  ["ana.b@mail.test", "ana@b.test", "ana.c@mail.test", "ana.c@mail.test\nana@b.test"],
  ["Fly at 9\nRest", "1. Fly at 9\n2. Rest", "Fly at 10\nRest", "1. Fly at 10\n2. Rest"],
  [
    "1. Fly\n   1. Bags\n2. Eat",
    "1. Fly\n   1. Bags\n   2. Seats\n2. Eat",
    "1. Fly\n   1. Bags\n2. Rest\n3. Eat",
    "1. Fly\n   1. Bags\n   2. Seats\n2. Rest\n3. Eat",
  ],
  [
    "1. Fly\n2. Ask Ana",
    "1. Visa\n2. Fly\n3. Ask Ana",
    "1. Fly\nOK 2. Ask Ana",
    "1. Visa\n2. Fly\nOK 2. Ask Ana",
  ],
  [
    "3. Mai: Flug\n5. Mai: Hotel",
    "3. Mai: Flug",
    "3. Mai: Flug\n6. Mai: Hotel",
    "3. Mai: Flug\n6. Mai: Hotel",
  ],
  [
    "Taxi booked. Room 12.",
    "Lunch at Rosa.",
    "Taxi booked.\nRoom 14 now.",
    "Taxi booked.\nRoom 14 now.\nLunch at Rosa.",
  ],
  ["Taxi 20 €, ferry 25 €", "Taxi 20 €", "Taxi 21 €, ferry 25 €", "Taxi 21 €"],
  ["Hotel A / Hotel B\nVegan", "Hotel A\nVegan", "Hotel B\nVegan", "Hotel B\nHotel A\nVegan"],
  ["Asks why?, ill", "Asks why?, very ill", "She asks why?, ill", "She asks why?, very ill"],
  ["Taxi, bus, ferry.", "Taxi, bus.", "Taxi, bus, tram, ferry.", "Taxi, bus, tram."],
  [
    "Vegan, call after 6 p.m.",
    "Vegan, call after 7 p.m.",
    "Vegan, call after 6 p.m., has a dog",
    "Vegan, call after 7 p.m., has a dog",
  ],
  [
    "Vegan, call after 6 p.m.",
    "Vegan, call after 18:00",
    "Vegan, call after 6 p.m., has a dog",
    "Vegan, call after 18:00, has a dog",
  ],
  [
    "Ana: vegan, window seat\nTom: no nuts, window seat",
    "Ana: vegan, window seat",
    "Ana: vegan, aisle seat\nTom: no nuts, window seat",
    "Ana: vegan, aisle seat",
  ],
  [
    "Ruth - window seat",
    "Ruth - window seat - vegan",
    "Ruth - window seat, Tom - aisle seat",
    "Ruth - window seat - vegan, Tom - aisle seat",
  ],
  [
    "Ruth - window seat",
    "Ruth - window seat, Tom - aisle seat",
    "Ruth - window seat - vegan, no nuts",
    "Ruth - window seat - vegan, no nuts, Tom - aisle seat",
  ],
  [
    "Lee - aisle seat - window seat",
    "Lee - aisle seat\nRuth - aisle seat",
    "Lee - aisle seat - window seat - vegan",
    "Lee - aisle seat - vegan\nRuth - aisle seat",
  ],
  ["Vegan, has a dog", "Vegan", "Vegan, call after 6 p.m., has a dog", "Vegan, call after 6 p.m."],
  ...["/", "|", "·", "-", "–", "+"].map((sign) => [
    `Taxi 20 € ${sign} ferry 25 €`,
    "Taxi 20 €",
    `Taxi 21 € ${sign} ferry 25 €`,
    "Taxi 21 €",
  ]),
  [
    "Guests: Ana, Ben",
    "Guests: Ana, Ben, Mrs. Silva",
    "Guests: Ana, Ben, Dr. Lee",
    "Guests: Ana, Ben, Dr. Lee, Mrs. Silva",
  ],
  [
    "Tom: vegan\nKim: tel. 044 12\nAna: ill",
    "Ana: ill, no nuts, room 12\nKim: tel. 044 12\nTom: vegan, aisle seat, late",
    "Tom: vegan, eats fish\nKim: tel. 044 12, born 3 May\nAna: ill\nThat is all.",
    "Ana: ill, no nuts, room 12\nKim: tel. 044 12, born 3 May\nTom: vegan, eats fish, aisle seat, late\nThat is all.",
  ],
  [
    "Ana: vegan.\nTom: late.\nHotel Mar",
    "Ana: vegan. Room 12.\nTom: late.\nHotel Mar. Paid.",
    "Ana: vegan.\nTom: late. Room 14. Paid.\nHotel Mar",
    "Ana: vegan. Room 12.\nTom: late. Room 14. Paid.\nHotel Mar. Paid.",
  ],
  [
    "Zoé\nvegan\nill\nlate",
    "Zoé\nill\nlate\nvegan",
    "Plan\nZoé\nvegan\nill\nlate\n\nRita\nno nuts",
    "Plan\nZoé\nill\nlate\nvegan\n\nRita\nno nuts",
  ],
  [
    "ana vegan, ben fish, tom 2 kids",
    "Ana: vegan\nBen: eats fish\nTom: two kids",
    "ana vegan, ben fish, tom 2 kids, kim dog",
    "ana vegan, ben fish, tom 2 kids, kim dog\nAna: vegan\nBen: eats fish\nTom: two kids",
  ],
  [
    "We take the other\nhotel, which costs\n20 euros more.",
    "We take the old hotel,\nwhich costs 20 euros more.",
    "We take the other\nhotel, which costs\n20 euros more. Call us.",
    "We take the old hotel,\nwhich costs 20 euros more. Call us.",
  ],
  ["Ana\nBen", "Ana: vegan\nBen", "Ana: no nuts\nBen", "Ana: no nuts\nAna: vegan\nBen"],
  ["Bag\n  Map", "Bag\n  Map, old", "Bag\n  Map\nHat", "Bag\n  Map, old\nHat"],
  ["Free\n- Ask Ben", "Free\n- No milk", "Free\n- Lunch at Rosa", "Free\n- Lunch at Rosa\n- No milk"],
  ["Socks\nHats\nMaps", "Socks.\nHats.\nMaps.", "Socks\nMaps", "Socks.\nMaps."],
  [" ", "Vegan.", "Has a dog.", "Has a dog.\n\nVegan."],
  ["Ana:\nvegan", "Ana:\nvegan\nill", "Ana:\nvegan\n\nTom:\nlate", "Ana:\nvegan\nill\n\nTom:\nlate"],
  ["Ana\nBen", "- Ana\n- Ben", "Ana, vegan\nBen", "- Ana, vegan\n- Ben"],
  [
    "Bus at 9. Tea at 3. Back at 6.",
    "Bus at 9.\nTea at 3.\nBack at 6.",
    "Bus at 9. Tea at 4. Back at 6. Dinner at 8.",
    "Bus at 9.\nTea at 4.\nBack at 6. Dinner at 8.",
  ],
  [
    "Zoé: two suitcases",
    "Zoé: two suitcases, passport C4812",
    "Zoé: two suitcases; Mr Kim: afraid of boats\n",
    "Zoé: two suitcases, passport C4812; Mr Kim: afraid of boats",
  ],
  [
    "Ana (vegan, late check-in)",
    "Ana (vegan, late check-in, brings a dog)",
    "Ana (vegan, no nuts)",
    "Ana (vegan, no nuts, brings a dog)",
  ],
  ["Ana (vegan)", "Ana (vegan, late)", "Ana (no nuts)", "Ana (no nuts, late)"],
  ["Size M; shoes 42", "Size M; shoes 43", "Size M; boots 42", "Size M; boots 43"],
  [
    "Tom: late, Apt. 4B; Leo: 7",
    "Tom: late, Apt. 4B, ill; Leo: 7",
    "Tom: late, vegan; Leo: 7",
    "Tom: late, vegan, ill; Leo: 7",
  ],
  ["Ana: no nuts; vegan", "Ana: vegan", "Ana: no nuts; aisle seat", "Ana: aisle seat"],
  [
    "Ana : ill ; Tom : late",
    "Ana : ill, 7 ; Tom : late",
    "Ana : well ; Tom : late",
    "Ana : well, 7 ; Tom : late",
  ],
  ["Likes wine; no nuts.", "Likes wine; no nuts; late.", "Likes wine", "Likes wine; late"],
  ["Ana: ill; Tom: late", "Ana: ill\nTom: late", "Ana: ill; Tom: 2 kids", "Ana: ill\nTom: 2 kids"],
  ["Bus 9; back 5", "Bus 9", "back 5", "back 5\nBus 9"],
  ["TP 12 / TP 14", "TP 12 / TP 15", "TP 13 / TP 14", "TP 13 / TP 15"],
  ["Hotel: Mar (7 nights)", "Hotel: Cais (7 nights)", "Hotel: Mar (8 nights)", "Hotel: Cais (8 nights)"],
  ["Call Ana; she is ill", "Tel. 044 12", "Call Ana; she is well", "Call Ana; she is well\nTel. 044 12"],
  ["Boat: 480 CHF", "Boat: 240 CHF, hotel 480", "Boat: 510 CHF", "Boat: 510 CHF\nBoat: 240 CHF, hotel 480"],
  [
    "All 12 come by bus",
    "12 June: all come by bus",
    "All 14 come by bus",
    "All 14 come by bus\n12 June: all come by bus",
  ],
  ["Mar 12, 480 CHF", "Mar 12, CHF 480", "Mar 12, 510 CHF", "Mar 12, 510 CHF\nMar 12, CHF 480"],
  ["1. Fly\n2. Eat\n3. Rest", "2. Eat\n3. Rest", "1. Fly\n3. Rest", "3. Rest"],
  ["- Fly\n- Eat\n- Rest", "1. Fly\n2. Eat\n3. Rest", "- Fly\n- Rest", "1. Fly\n3. Rest"],
  ["1. Fly\n2. Eat\n3. Rest", "- [ ] Fly\n- [ ] Eat\n- [ ] Rest", "1. Fly\n3. Rest", "- [ ] Fly\n- [ ] Rest"],
  ["Car\n  Map", "Car", "Car\n  Map\n  Hat", "Car\n  Hat"],
  [
    "早上9点接机。对坚果过敏。",
    "早上9点接机。对坚果和鸡蛋过敏。",
    "早上10点接机。对坚果过敏。",
    "早上10点接机。对坚果和鸡蛋过敏。",
  ],
  [
    "李明：怕坐船",
    "李明：怕坐船；王芳：吃素，对海鲜过敏",
    "李明：怕坐船，吃鱼",
    "李明：怕坐船，吃鱼；王芳：吃素，对海鲜过敏",
  ],
  [
    "Eva: Tel. +49 171 555",
    "Eva: Tel. +49 171 555, aisle seat",
    "Eva: Tel. +49 171 555. Vegan",
    "Eva: Tel. +49 171 555, aisle seat. Vegan",
  ],
  [
    "Léo : ch. 12",
    "Léo : ch. 12, visa 12/2027",
    "Léo : ch. 12 / Zoé : végane",
    "Léo : ch. 12, visa 12/2027 / Zoé : végane",
  ],
  ["Tom: late; Ana: ill", "Ana: ill; Tom: late", "Tim: late; Ana: ill", "Tim: late; Ana: ill"],
  [
    "Tom: late, 2 kids; Ana: ill",
    "Ana: ill; Eva: late, 2 kids",
    "Tom: late, 2 kids; Ana: ill; Kim: vegan",
    "Ana: ill; Kim: vegan; Eva: late, 2 kids",
  ],
  [
    "Ana: room 12",
    "Ana: room 12, no nuts",
    "Ana: window seat; Tom: room 14",
    "Ana: window seat, no nuts; Tom: room 14",
  ],
  [
    "Leo: 3 bags; Lee: 2 bags; Kim: well",
    "Leo: 3 bags; Lee: 2 bags, no nuts; Kim: well",
    "Lee: 2 bags; Leo: 3 bags; Kim: well",
    "Lee: 2 bags, no nuts; Leo: 3 bags; Kim: well",
  ],
  [
    "Leo: born 1984\n\nZoé: tel. 12 90, call after 6 p.m.",
    "Leo: born 1984, visa until 12/2027\n\nZoé: call after 6 p.m.",
    "Leo: born 1984\n\nTom: aisle seat\n\nZoé: tel. 12 90, call after 6 p.m.",
    "Leo: born 1984, visa until 12/2027\n\nTom: aisle seat\n\nZoé: call after 6 p.m.",
  ],
  [
    "Ana is vegan.",
    "Ana is vegan, allergic to nuts.",
    "Ana is vegan. Tom is late.",
    "Ana is vegan, allergic to nuts. Tom is late.",
  ],
  [
    "Ana: ill, Tom: late",
    "Ana: ill, Tom: late, no nuts",
    "Ana: ill",
    "Ana: ill\nAna: ill, Tom: late, no nuts",
  ],
  [
    "王芳吃素；李明迟到，12号房",
    "王芳吃素；李明迟到，12号房，对海鲜过敏",
    "李明迟到；王芳吃素",
    "李明迟到，对海鲜过敏；王芳吃素",
  ],
  [
    "Ana:\nTel. 044 55\nroom 14",
    "Ana:\nTel. 044 55\nroom 14\nno nuts",
    "Ana:\nTel. 044 55\nlate\n\nTom:\npassport C48\nroom 12",
    "Ana:\nTel. 044 55\nlate\nno nuts\n\nTom:\npassport C48\nroom 12",
  ],
    "Blood type A+, ill",
];

it("joins a note that the user has written on, each time that it is drafted anew", async () => {
  const { changes, draft, refresh, service, row } = await createReview();
  const reference = service.reference("client", "client-rivera");
  const write = (notes: string) => service.record("client", "client-rivera", { notes });
  const joined: unknown[] = [];
  for (const [old = "", drafted = "", written = ""] of NOTES) {
    await write(old);
    const first = await draft([
      { kind: "record", id: "1", action: "update", reference, values: { notes: drafted } },
    ]);
    await write(written);
    const again = await refresh(await refresh(first));
    await changes.apply("ws", approvalOf(again));
    joined.push((await row(reference))?.values.notes);
  }
  expect(joined).toEqual(NOTES.map(([, , , result]) => result));
});
