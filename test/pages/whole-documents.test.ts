// @vitest-environment happy-dom
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { createPageEditor } from "@renderer/pages/editor/create-page-editor";
import { pageMarkdown } from "@renderer/pages/editor/page-markdown";
import type { Translate } from "@shared/i18n/translate";
import { expect, test } from "vitest";

const t = ((key: string) => key) as Translate;

test.each(["meeting-notes", "technical-note", "travel-report"])("%s come back sign by sign", (name) => {
  const body = readFileSync(join(import.meta.dirname, "documents", `${name}.txt`), "utf8");
  const page = { document: null, body, lineEnd: "\n", placeholder: "", language: "en" };
  expect(pageMarkdown(createPageEditor(page, t))).toBe(body);
});
