/*
 * Runs intake calls through the bridge of a started host and compares the replies, which carry
 * either a value or an error word. Both tests first need a workspace that is active and
 * initialised, which openWorkspace sees to. One test hands documents over as content and takes the
 * batch through start, read, preview and save. The other leaves the files to the mocked open
 * dialog, whose answer is set before the start that uses it.
 */
import { symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { startHost, type TestHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";
import { pdf } from "./documents";
import { HOME, upload } from "./open-intake";

/**
 * Creates, activates and initialises in that order, and returns the id that the later calls take.
 * A second call takes the active place from the first workspace, which is how the tests provoke
 * "disconnected".
 */
async function openWorkspace({ bridge }: TestHost, name: string): Promise<string> {
  const { id } = await bridge.workspace.create(name, tempDir(name));
  await bridge.workspace.setActive(id);
  await bridge.content.command(id, { type: "initialize", starter: "blank" });
  return id;
}

const refused = (error: string) => ({ ok: false, error });

test("the page hands in documents and hears of each step", async () => {
  freshHome();
  const host = await startHost();
  const { intake, content } = host.bridge;
  const id = await openWorkspace(host, "azores");
  const changed = vi.fn();
  const contentChanged = vi.fn();
  intake.onChanged(changed);
  content.onChanged(contentChanged);

  const files = [upload("ticket.pdf", pdf(["The ferry leaves Horta at nine in the morning."]))];
  const started = await intake.start(id, { files, destination: HOME, ai: false });
  // A start can succeed with null, as it does below when the dialog yields nothing, so the value
  // is checked as well as the flag.
  if (!started.ok || !started.value) throw new Error("not started");
  const batchId = started.value.id;
  // The start returns a batch that may still be at work, so it is polled until it rests before the
  // item is previewed and saved.
  await expect.poll(() => intake.read(id, batchId)).toMatchObject({ ok: true, value: { active: false } });
  expect(changed).toHaveBeenCalledWith(id);
  const read = await intake.read(id, batchId);
  if (!read.ok) throw new Error(read.error);
  const [item] = read.value.items;
  expect(await intake.preview(id, { id: batchId, itemId: item!.id })).toEqual({
    ok: true,
    value: { mime: "application/pdf", contentBase64: files[0]!.contentBase64 },
  });
  // Earlier steps may have reported changes too. Cleared here, the mock can only be called because
  // of the save or what follows from it.
  contentChanged.mockClear();
  expect(await intake.save(id, read.value)).toMatchObject({
    ok: true,
    value: { items: [{ status: "saved" }] },
  });
  expect(contentChanged).toHaveBeenCalledWith(id);
  expect(await intake.privateSearch(id, "horta")).toMatchObject({ ok: true, value: [expect.any(String)] });

  expect(await intake.candidates(id)).toMatchObject({
    ok: true,
    value: [{ kind: "private", pageId: "home" }],
  });
  const page = { type: "create-page", body: "", document: null } as const;
  await content.command(id, { ...page, id: "azores", parentId: null, title: "Azores" });
  await content.command(id, { ...page, id: "azores-notes", parentId: "azores", title: "Notes" });
  // This page shares its title with the one below "Azores". The candidates tell them apart by
  // adding the parent, while a page at the top has none to add.
  await content.command(id, { ...page, id: "own-notes", parentId: null, title: "Notes" });
  expect(await intake.candidates(id, "notes")).toMatchObject({
    ok: true,
    value: [{ title: "Notes · Azores" }, { title: "Notes" }],
  });
  expect(await intake.candidates(id, "a".repeat(201))).toEqual(refused("invalid"));
  expect(await intake.pageFiles(id, "a".repeat(300))).toEqual({ ok: true, value: [] });
  expect(await intake.documents(id, {})).toEqual(refused("disconnected"));
  expect(await intake.pause(id, "nobody")).toEqual(refused("unavailable"));
  await openWorkspace(host, "madeira");
  expect(await intake.pending(id)).toEqual(refused("disconnected"));
});

test("the user picks documents in a dialog of the system", async () => {
  freshHome();
  const host = await startHost();
  const { intake } = host.bridge;
  const { open } = host.shell.dialogs;
  const id = await openWorkspace(host, "azores");
  const folder = tempDir("documents");
  const [file, link] = [join(folder, "a.txt"), join(folder, "link.txt")];
  writeFileSync(file, "a");
  // The link leads to a readable file, so the "storage" refusal below comes from its being a link
  // and not from a missing target.
  symlinkSync(file, link);

  expect(await intake.start(id, {})).toEqual({ ok: true, value: null });
  const [extensions] = open.mock.lastCall![0].filters!;
  expect(extensions!.name).toBe("pdf / png / jpg / jpeg / webp / docx / txt / eml");
  expect(await intake.start(id, null as never)).toEqual(refused("invalid"));
  // Each queued answer serves one dialog, so every one is followed by its own start. The same path
  // 21 times is still too many.
  open.mockResolvedValueOnce(Array(21).fill(file));
  expect(await intake.start(id, {})).toEqual(refused("invalid"));
  open.mockResolvedValueOnce([link]);
  expect(await intake.start(id, {})).toEqual(refused("storage"));
  open.mockResolvedValueOnce([file]);
  expect(await intake.start(id, { ai: false })).toMatchObject({
    ok: true,
    value: { items: [{ name: "a.txt" }] },
  });
  // The workspace changes while the dialog is open, so the id that was active when the start began
  // no longer is when the path arrives.
  open.mockImplementationOnce(async () => {
    await openWorkspace(host, "madeira");
    return [file];
  });
  expect(await intake.start(id, {})).toEqual(refused("disconnected"));
});
