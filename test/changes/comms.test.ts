import type { CommsInput } from "@shared/changes/comms-drafts";
import { type LocalReference, zolContentReference } from "@shared/content/workspace-references";
import { createStore } from "@test/support/content-store";
import { expect, it } from "vitest";
import { createReview } from "./review";

const message: CommsInput = { recipients: ["ana@example.com"], subject: "Kyoto", body: "Hello", sources: [] };

const homePage = (workspaceId: string): LocalReference => ({
  authority: "workspace-content",
  workspaceId,
  itemId: "home",
  targetKind: "page",
  blockId: "",
  revision: 0,
});

it("keeps a message until the user finds it ready, and asks again after every edit", async () => {
  const { changes } = await createReview();
  const { id } = await changes.commsSave("ws", { ...message, recipients: [] });
  const save = (expectedRevision: number, fields: Partial<CommsInput> = {}) =>
    changes.commsSave("ws", { ...message, id, expectedRevision, ...fields });
  const ready = (revision: number) => changes.commsReady("ws", { id, revision });

  await expect(ready(1)).rejects.toMatchObject({ message: "conflict" });
  await save(1, { body: "  \n" });
  await expect(ready(2)).rejects.toMatchObject({ message: "conflict" });
  await save(2);
  await expect(save(2)).rejects.toMatchObject({ message: "conflict" });
  await expect(ready(2)).rejects.toMatchObject({ message: "conflict" });
  expect(await ready(3)).toMatchObject({ status: "ready", revision: 3, ready: { revision: 3 } });
  await expect(ready(3)).rejects.toMatchObject({ message: "conflict" });
  expect(await save(3)).not.toHaveProperty("ready");
  expect(await changes.commsList("ws")).toMatchObject([{ id, revision: 4, status: "draft" }]);
});

it("keeps a message without marks that a review could only spell out, and with all that belongs to a word or sign", async () => {
  const { changes } = await createReview();
  const save = async (body: string) =>
    (await changes.commsSave("ws", { ...message, body }, "assistant")).body;
  expect(await save("המחיר \u200f1,200 \u200f₪, ยินดี\u200bต้อนรับ")).toBe("המחיר 1,200 ₪, ยินดีต้อนรับ");
  const seen = "می\u200cخواهم श्रीमान्\u200c 👨\u200d👩\u200d👧 🇵🇹 ✔\u{fe0e}";
  expect(await save(seen)).toBe(seen);
});

it("cites only what exists and belongs to the workspace", async () => {
  const { changes, content, open, service } = await createReview();
  const own = homePage(content.store.snapshot().contentWorkspaceId!);
  const client = zolContentReference(service.reference("client", "client-rivera"));
  const { id } = await changes.commsSave("ws", { ...message, sources: [own, client] });

  const foreign = createStore();
  const cases = [
    [homePage("elsewhere"), "scope-changed"],
    [zolContentReference(service.reference("client", "nobody")), "invalid"],
    [{ ...own, label: "Home" }, "invalid"],
  ] as const;
  for (const [source, code] of cases) {
    const saving = changes.commsSave("ws", { ...message, sources: [source] });
    await expect(saving, JSON.stringify(source)).rejects.toMatchObject({ message: code });
  }
  expect(await changes.commsList("ws")).toHaveLength(1);

  const moved = open({ stores: { store: () => foreign.store } });
  expect(await moved.commsList("ws")).toEqual([]);
  const saving = moved.commsSave("ws", { ...message, id, expectedRevision: 1 });
  await expect(saving).rejects.toMatchObject({ message: "missing" });
});
