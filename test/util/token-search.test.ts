import { foundIn, matchesTokens } from "@shared/util/token-search";
import { expect, test } from "vitest";

test.each([
  ["malaga", "Málaga"],
  ["Núñez", "nunez"],
  ["lodz", "Łódź"],
  ["strasse", "Große Straße"],
  ["istanbul isik", "Işık Hotel, İstanbul"],
  ["παροσ", "Πάρος"],
  ["артем", "Артём"],
  ["احمد", "أحمد"],
  ["d'angelo", "D’Angelo"],
  ["okafor partners", "Okafor & Partners"],
  ["kyoto rivera", "Rivera family · Kyoto"],
  ["saint-tropez", "Saint Tropez"],
  ["京都", "京都旅行"],
  ["lx 105", "LX-105"],
  ["lx-105", "LX 105"],
  ["14.30", "Transfer at 14:30"],
  ["1.250", "Boat 1,250 EUR"],
  ["1,250", "Boat 1 250 EUR"],
  ["sonnet 4.5", "claude-sonnet-4-5"],
  ["984-111-222", "+51 984 111 222"],
  ["j.smith", "Dr. J. Smith"],
  ["$1,250+", "From US$1,250+"],
  ["möglichkeit", "Mög\u00adlich\u00adkeit"],
])("%s finds %s", (query, name) => expect(matchesTokens(query, [name])).toBe(true));

test.each([
  ["rivera lima", "Rivera family · Kyoto"],
  ["がっこう", "かっこう"],
  ["14:30", "Check-in 14:00, dinner 19:30"],
  ["1,250", "1,100 EUR, deposit 250"],
  ["booking.com", "The booking will come"],
  ["a|b", "b"],
])("%s doesn't find %s", (query, name) => expect(matchesTokens(query, [name])).toBe(false));

test("what has the query as it was typed comes first, and ids say nothing about short numbers", () => {
  const talks = ["Talk 2, old", "New talk", "Old talk 12", "Old talk", "Old talk 21", "Old talk 2"];
  const found = (query: string) =>
    foundIn(
      talks,
      query,
      (name) => [name],
      () => ["2027-01-02"],
    );
  expect(found("old talk 2")).toEqual(["Old talk 2", "Old talk 21", "Talk 2, old", "Old talk 12"]);
  expect(found("2027-01")).toEqual(talks);
});
