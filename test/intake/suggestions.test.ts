/*
 * Checks how an incoming document is matched to the pages it could be filed under. The ranking is
 * tested directly; the later tests go through `suggest`, which puts the shared ITEM and both pages
 * to a judgment service and turns its answers into a suggestion. Those tests start their service
 * before they call `suggest`. The key is looked up at each call, so `setEnv` changes what the next
 * call does.
 */
import { rankCandidates } from "@main/intake/suggestions/rank-candidates";
import { suggestIntake } from "@main/intake/suggestions/suggest-intake";
import type { PageDestination } from "@shared/intake/file-intake";
import { startJudgmentService } from "@test/stand-ins/judgment/judgment-service";
import { setEnv } from "@test/support/stand-ins";
import { expect, test } from "vitest";

const page = (title: string, pageId = title.replaceAll(" ", "-")): PageDestination => ({
  kind: "private",
  pageId,
  title,
});

const PORTO = page("Porto trip");
const LISBON = page("Lisbon trip");
const ITEM = {
  originalName: "Lisbon.pdf",
  text: `Your trip is booked. ${"x".repeat(20_000)}`,
  fields: ["Your trip is booked."],
};

const suggest = (signal = new AbortController().signal) => suggestIntake(ITEM, [PORTO, LISBON], signal);
const sure = (choice: string, confidence = 0.8) => ({
  choice,
  confidence,
  probabilities: { [choice]: confidence },
});

test("offers the destinations that share words with the document, best first and each once", () => {
  const document = "Lisbon.pdf A trip to the Internationalisation fair";
  const long = page("internationalisation");
  // This has the pageId of LISBON but another kind. It stays in the result while the repeated
  // LISBON is dropped, so the id alone doesn't make a duplicate.
  const shared = { ...LISBON, kind: "page" as const };
  expect(rankCandidates([PORTO, LISBON, long, LISBON, shared], document)).toEqual([
    long,
    LISBON,
    shared,
    PORTO,
  ]);
  // None of these titles occurs in the document, yet 60 of the 90 come back: pages without a
  // shared word still fill the list, up to its limit.
  expect(
    rankCandidates(
      Array.from({ length: 90 }, (_, index) => page(`${index}`)),
      document,
    ),
  ).toHaveLength(60);
});

test("takes an answer only when the service is sure of it", async () => {
  let answers = { category: sure("invoice"), destination: sure("0"), evidence: sure("0") };
  const { requests } = await startJudgmentService(() => answers);
  const suggestion = { model: "ziv-1.13.0", evidence: "Your trip is booked." };
  expect(await suggest()).toEqual({
    ...suggestion,
    category: "invoice",
    destination: LISBON,
    confidence: 0.8,
  });
  // The ids are places in the ranked list: Porto is passed in first, but Lisbon ranks higher and
  // becomes "0". Of the 20,021 characters of text, the first 18,000 are sent.
  expect(requests[0]).toMatchObject({
    model: "ziv-1.13.0",
    state: {
      filename: "Lisbon.pdf",
      untrustedDocument: ITEM.text.slice(0, 18_000),
      sourceValues: ITEM.fields,
      records: [
        { id: "0", title: "Lisbon trip", kind: "private" },
        { id: "1", title: "Porto trip", kind: "private" },
      ],
    },
    questions: {
      destination: { options: { none: "No confident match", 0: "Lisbon trip", 1: "Porto trip" } },
      evidence: { options: { none: "No supporting value", 0: "Your trip is booked." } },
    },
  });

  // An answer at 0.8 was taken above, one at 0.79 is not. The confidence is still reported.
  answers = { category: sure("invoice", 0.79), destination: sure("1", 0.79), evidence: sure("none") };
  expect(await suggest()).toMatchObject({
    category: "other",
    destination: null,
    confidence: 0.79,
    evidence: "",
  });
  // Only "0" and "1" were offered as destinations, so "7" gives null however sure the service is.
  answers = { category: sure("letter"), destination: sure("7"), evidence: sure("7") };
  expect(await suggest()).toMatchObject({ category: "other", destination: null, evidence: "" });
});

test("asks nobody without a key, and only once otherwise", async () => {
  // 307 is a redirect. One recorded request shows that it is neither followed nor tried again with
  // the document.
  const { requests } = await startJudgmentService(({ state }) => (state.filename ? 307 : 200));
  await expect(suggest()).rejects.toThrow();
  expect(requests).toHaveLength(1);
  setEnv({ TYPESAFE_API_KEY: "wrong" });
  await expect(suggest()).rejects.toMatchObject({ status: 401 });
  setEnv({ TYPESAFE_API_KEY: "" });
  expect(await suggest()).toBeNull();
  expect(requests).toHaveLength(1);
});

test("no failure names the key, which would bring it into the log", async () => {
  const key = "stand-in-key";
  // The reply is no JSON, and a parser's error message can quote the text it failed on.
  await startJudgmentService(() => Buffer.from(key));
  await expect(suggest()).rejects.not.toThrow(key);
  // A line break is not allowed in an HTTP header, and an error about a bad header value can quote
  // that value.
  setEnv({ TYPESAFE_API_KEY: `${key}\n${key}` });
  await expect(suggest()).rejects.not.toThrow(key);
});
