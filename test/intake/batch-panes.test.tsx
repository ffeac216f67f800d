// @vitest-environment happy-dom

import { useFileIntake } from "@renderer/intake/file-intake";
import { BatchPanes } from "@renderer/intake/wizard/batch-panes";
import { createImportReview } from "@renderer/intake/wizard/import-review";
import { i18n } from "@shared/i18n/translate";
import { recordReference } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { intakeBatch, intakeItem } from "./sample-batch";

const savedItem = (id: string) =>
  intakeItem(id, {
    name: id,
    status: "saved",
    saved: { reference: recordReference("file", id), indexState: "ready" },
  });

test("the failure of one document doesn't show under another", async () => {
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    intake: { candidates: async () => ({ ok: true, value: [] }) },
    zol: { saveFile: async () => ({ ok: false, error: "access-denied" }) },
  });
  const batch = intakeBatch([savedItem("invoice"), savedItem("ticket")]);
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

test("a document that moves to one of its related records names it once", async () => {
  const place = (id: string) => ({
    kind: "shared" as const,
    reference: recordReference("trip", id),
    revision: "1",
    title: id,
  });
  const [kyoto, tokyo, lima] = ["kyoto", "tokyo", "lima"].map(place);
  vi.stubGlobal("oruDesktop", { intake: { candidates: async () => ({ ok: true, value: [] }) } });
  const batch = intakeBatch([intakeItem("ticket", { destination: kyoto!, links: [tokyo!, lima!] })]);
  useFileIntake.getState().open({ workspaceId: "ws", batchId: "batch" });
  const review = createImportReview(useFileIntake.getState().request!);
  const edit = vi.spyOn(review, "edit");
  renderWithTexts(<BatchPanes workspaceId="ws" review={review} batch={batch} busy={false} />);
  fireEvent.change(screen.getByLabelText("File under"), { target: { value: "shared:trip:tokyo" } });
  expect(edit).toHaveBeenCalledWith("ticket", expect.objectContaining({ destination: tokyo, links: [lima] }));
});
