import { withNewerTexts } from "@renderer/records/operations/brief-states";
import { expect, test } from "vitest";

test.each([
  ["renamed", { History: "", Wishes: "Tea" }, { History: "Lima", Wishes: "Tea\nNo fish" }],
  ["put in another order", { Wishes: "Tea", Background: "" }, { Wishes: "Tea\nNo fish", Background: "Lima" }],
  ["removed", { Background: "Since 2019" }, { Background: "Lima\nSince 2019\nNo fish" }],
])("no typed line of a brief is lost when its headings were %s meanwhile", (_change, newer, merged) => {
  const sections = (texts: Record<string, string>) =>
    Object.entries(texts).map(([label, text]) => ({ label, text }));
  const opened = sections({ Background: "", Wishes: "Tea" });
  const typed = sections({ Background: "Lima", Wishes: "Tea\nNo fish" });
  expect(withNewerTexts(opened, typed, sections(newer))).toEqual(sections(merged));
});
