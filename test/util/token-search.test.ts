import { matchesTokens } from "@shared/util/token-search";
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
])("%s finds %s", (query, name) => expect(matchesTokens(query, [name])).toBe(true));

test.each([
  ["rivera lima", "Rivera family · Kyoto"],
  ["がっこう", "かっこう"],
])("%s doesn't find %s", (query, name) => expect(matchesTokens(query, [name])).toBe(false));
