// @vitest-environment happy-dom

import { useFileIntake } from "@renderer/intake/file-intake";
import { BatchPanes } from "@renderer/intake/wizard/batch-panes";
import { createImportReview } from "@renderer/intake/wizard/import-review";
import { i18n } from "@shared/i18n/translate";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { recordReference } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

const savedItem = (id: string): IntakeItem => ({
  id,
  name: id,
  originalName: `${id}.pdf`,
  digest: "",
  size: 1,
  mime: "application/pdf",
  category: "other",
  status: "saved",
  saved: { reference: recordReference("file", id), indexState: "ready" },
  extraction: "ready",
  text: "",
  fields: [],
  destination: null,
  links: [],
  skipped: false,
  duplicate: null,
  reuse: false,
});

test("the failure of one document doesn't show under another", async () => {
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    intake: { candidates: async () => ({ ok: true, value: [] }) },
    zol: { saveFile: async () => ({ ok: false, error: "access-denied" }) },
  });
  const batch: IntakeBatch = {
    id: "batch",
    workspaceId: "ws",
    createdAt: 1,
    revision: 1,
    ai: true,
    active: false,
    paused: false,
    connection: "",
    items: [savedItem("invoice"), savedItem("ticket")],
  };
  useFileIntake.getState().open({ workspaceId: "ws", batchId: "batch" });
  const review = createImportReview(useFileIntake.getState().request!);
  renderWithTexts(<BatchPanes workspaceId="ws" review={review} batch={batch} busy={false} />);
  const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));

  const failure = () => screen.queryByText(i18n.t("zol.denied"));

  await press("Save original file");
  expect(failure()).toBeTruthy();
  await press("ticket");
  expect(failure()).toBeNull();
});
