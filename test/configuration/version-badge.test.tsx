// @vitest-environment happy-dom

import { BlueprintVersionBadge } from "@renderer/configuration/blueprint-version-badge";
import { blueprintVersionHistoryRows } from "@renderer/configuration/blueprint-version-history";
import { type BlueprintFacts, blueprintVersionText } from "@renderer/content/blueprint-version-text";
import type { BlueprintEvent, KnownBlueprintVersion } from "@shared/hosted/blueprint-version";
import { t } from "@shared/i18n/translate";
import { VERSION } from "@test/frame/fixtures";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test } from "vitest";

const SOURCE = VERSION.source.model;
const event = (changes: Partial<BlueprintEvent> = {}): BlueprintEvent => ({
  event: 1,
  companyVersion: 2,
  kind: "installation",
  sourceId: "travel-2.4",
  sourceLabel: "Travel 2.4",
  modelDigest: SOURCE.digest,
  blueprintDigest: SOURCE.digest,
  at: "2026-01-04T23:30:00Z",
  ...changes,
});
const version: KnownBlueprintVersion = {
  ...VERSION,
  historyCount: 80,
  history: [event(), event({ event: 2, kind: "source-upgrade", at: "no date at all" })],
};

test("history rows name each change and its day in UTC, and only of a verified version", () => {
  expect(blueprintVersionHistoryRows(version, t, SOURCE)).toEqual([
    "Travel 2.4 · Company v2 · Installed · Jan 4, 2026",
    "Travel 2.4 · Company v2 · Source upgrade · no date at",
  ]);
  expect(blueprintVersionHistoryRows(version, t, { ...SOURCE, digest: "other" })).toEqual([]);
});

async function open(facts: BlueprintFacts) {
  renderWithTexts(<BlueprintVersionBadge compact {...facts} />);
  const badge = screen.getByRole("button");
  const summary = badge.textContent;
  await act(async () => void fireEvent.click(badge));
  return { summary, details: screen.getByRole("dialog") };
}

test("the badge of a version pinned to another model tells what is known of the model", async () => {
  const modelSource = { ...SOURCE, digest: "f".repeat(64) };
  const { summary, details } = await open({ version, modelSource });
  expect(summary).toBe(`Model ${SOURCE.key} · Blueprint unverified`);
  expect(details.textContent).toContain(blueprintVersionText({ version, modelSource }, t));
  expect(details.textContent).toContain(`Digest: ${modelSource.digest}`);
  expect(screen.queryByText("Version history")).toBeNull();
});

test("the badge of a known version has its history behind it", async () => {
  const { summary } = await open({ version, modelSource: SOURCE, offline: true });
  expect(summary).toBe("Travel 2.4 · Update check unavailable");
  const history = screen.getByText("Version history").closest("details")!;
  history.open = true;
  await act(async () => void fireEvent(history, new Event("toggle")));
  expect(screen.getAllByRole("listitem")).toHaveLength(2);
  screen.getByText("Showing the latest 2 of 80 events.");
});
