/*
 * Checks how a content store takes in files, names and moves them on disk, and gives their bytes
 * back. The tests open their own stores through createFiles, send bytes or commands, and then
 * compare the snapshot, the file on disk and the revisions that were kept. Revisions tie the steps
 * together: a command states the revision it expects, so the numbers in a test follow from the
 * changes before it. The operation id that goes with an intake decides whether a repeated call
 * counts as the same call.
 */
import { existsSync } from "node:fs";
import type { FileIntake } from "@main/content/commands/files";
import type { ContentItem } from "@shared/content/types";
import { createPage, createStore } from "@test/support/content-store";
import { expect, test } from "vitest";

function createFiles(starter?: "travel") {
  const opened = createStore(starter);
  const { store } = opened;
  // Fails unless the whole store holds exactly one item, so a call also proves that the steps
  // before it made no second one.
  const only = (): ContentItem => {
    const { items } = store.snapshot();
    expect(items).toHaveLength(1);
    return items[0] as ContentItem;
  };
  // Calls that leave out the operation share "op" and so count as the same intake sent again. A
  // second, different file needs an operation id of its own.
  const ingest = (text: string | Buffer, name = "a.txt", subjectId: string | null = null, operation = "op") =>
    store.ingest(operation, name, Buffer.from(text), "asset", subjectId);
  return { ...opened, only, ingest };
}

test("an intake sent twice keeps one file, under a safe name", () => {
  const { store, ingest, only, file, refuses } = createFiles();
  ingest("text", " ../My trip\\plan (1).txt ");
  ingest("text", " ../My trip\\plan (1).txt ");
  const { id, path } = only();
  // Only the part after the last slash or backslash goes into the path, and its spaces and
  // brackets become underscores: "plan (1).txt " gives plan__1_.txt_, the last underscore being
  // the trailing space. The name shown to the user is merely trimmed.
  expect(path).toBe(`inbox/${id}/plan__1_.txt_`);
  expect(file(path)).toBe("text");
  expect(only()).toMatchObject({
    name: "../My trip\\plan (1).txt",
    state: "inbox",
    size: 4,
    fileState: "ready",
  });
  // The operation is known but the bytes differ, so this is no repetition and must not replace the
  // first file.
  refuses("conflict", () => ingest("other", " ../My trip\\plan (1).txt "));
  refuses("limit", () => ingest("text", " ", null, "op2"));
  refuses("invalid", () => ingest("text", "a", "nowhere", "op2"));
  // Nothing usable is left of "..", so the path ends in the plain word file. The subject "home"
  // puts the item under assets at once instead of in the inbox.
  ingest("dots", "..", "home", "op3");
  expect(store.snapshot().items.at(-1)?.path).toMatch(/^assets\/file\/[\w-]+\/1\/file$/);
});

test("a booking takes its confirmation as PDF only", () => {
  const { run, ingest, only, refuses } = createFiles("travel");
  const booking = { name: "Hotel", date: "2026-02-28", status: "planned" } as const;
  const { bookings } = run({ type: "save-booking", id: null, expectedRevision: 0, ...booking });
  const subjectId = String(bookings[0]?.id);
  // The content is judged, not the ending: plain text named a.pdf is refused. The next call
  // succeeds with other bytes under the same operation "op", so a refused intake does not use up
  // its operation id.
  refuses("invalid", () => ingest("text", "a.pdf", subjectId));
  ingest("%PDF-1.7", "a.pdf", subjectId);
  const { id, path } = only();
  expect(only()).toMatchObject({
    type: "confirmation",
    category: "confirmation",
    state: "placed",
    subjectId,
  });
  expect(path).toBe(`assets/confirmation/${id}/1/a.pdf`);
  // Moving the confirmation from the booking to a page makes it a plain file. Both the type and
  // the revision are part of the path, so it changes from confirmation/…/1 to file/…/2.
  run({ type: "place", id, expectedRevision: 1, subjectId: "home", category: "receipt" });
  expect(only()).toMatchObject({ type: "file", category: "receipt", path: `assets/file/${id}/2/a.pdf` });
});

test("a document is filed once, and known bytes only when they are to be used again", () => {
  const { store, run, only, refuses } = createFiles();
  run(createPage("a"));
  run(createPage("b"));
  const input = (fields: Partial<FileIntake> = {}): FileIntake => ({
    name: "Passport",
    originalName: "scan.pdf",
    text: null,
    mime: "application/pdf",
    bytes: Buffer.from("%PDF-scan"),
    pageId: "a",
    category: "contract",
    reuse: false,
    ...fields,
  });
  // The item comes back at revision 2 while its path still says 1, so the number in a path cannot
  // be taken for the current revision.
  const filed = store.fileIntake("op", input());
  expect(filed).toMatchObject({
    name: "Passport",
    originalName: "scan.pdf",
    category: "contract",
    revision: 2,
  });
  expect(filed.path).toBe(`assets/file/${filed.id}/1/scan.pdf`);
  expect(store.fileIntake("op", input())).toEqual(filed);
  refuses("conflict", () => store.fileIntake("op", input({ name: "Other" })));
  // A new operation with bytes that the store already has is refused while reuse is false, even
  // for another page.
  refuses("conflict", () => store.fileIntake("op2", input({ pageId: "b" })));

  // With reuse the known item gains page b as a related page and goes from revision 2 to 3. The
  // name sent along is dropped in favour of the first one.
  store.fileIntake("op2", input({ pageId: "b", name: "Ignored", reuse: true }));
  expect(only()).toMatchObject({ name: "Passport", subjectId: "a", relatedPageIds: ["b"], revision: 3 });
  expect(store.original(filed.id)).toMatchObject({
    name: "Passport",
    contentBase64: Buffer.from("%PDF-scan").toString("base64"),
  });

  const { id } = filed;
  run({ type: "place", id, expectedRevision: 3, subjectId: "b" });
  // After going to b and back to a, the item must not keep b, nor a itself, among its related
  // pages.
  run({ type: "place", id, expectedRevision: 4, subjectId: "a" });
  expect(only()).toMatchObject({ subjectId: "a", relatedPageIds: [] });
});

test("a placed file moves with each change, and one edited outside stays where it is", () => {
  const { run, ingest, only, path, file, editOutside, store } = createFiles();
  ingest("text", "a.txt", "home");
  const { id, path: first } = only();
  run({ type: "rename-file", id, expectedRevision: 1, name: " Plan " });
  const renamed = only();
  expect(renamed).toMatchObject({ name: "Plan", revision: 2, path: `assets/file/${id}/2/a.txt` });
  expect([existsSync(path(first)), file(renamed.path)]).toEqual([false, "text"]);
  expect(store.openPath(id)).toBe(path(renamed.path));

  run({ type: "trash-file", id, expectedRevision: 2 });
  // Trashing raised the revision from 2 to 3, so this command and the next name the right one.
  // They are refused because the file is in the trash, not because they are stale.
  expect(() => run({ type: "trash-file", id, expectedRevision: 3 })).toThrow("conflict");
  expect(() => run({ type: "rename-file", id, expectedRevision: 3, name: "x" })).toThrow("invalid");
  expect(() => store.original(id)).toThrow("missing");
  run({ type: "restore-file", id, expectedRevision: 3 });
  editOutside(only().path, "mine");
  // Restoring made revision 4, so the number is right and the conflict comes from the bytes
  // changed on disk. The rename must leave those bytes alone.
  expect(() => run({ type: "rename-file", id, expectedRevision: 4, name: "x" })).toThrow("conflict");
  expect(file(only().path)).toBe("mine");
  // Its bytes are kept once, and found under every revision.
  expect(store.history(id)).toMatchObject([{ revision: 4, format: "file" }]);
  // Reading a revision gives the bytes that the store kept, "text", although the file on disk now
  // says "mine". Revision 5 was never made and fails.
  expect([1, 4].map((revision) => store.read(id, revision).body)).toEqual(["text", "text"]);
  expect(() => store.read(id, 5)).toThrow("storage");
});

test("texts and pictures can be read, other files only be opened", () => {
  const { store, ingest, refuses } = createFiles();
  const png = Buffer.from("89504e470d0a1a0a00", "hex");
  // A row holds a name, the bytes and what reading must give. Both ending and content count for
  // texts: a.MD is read, while plain text named a.pdf is not, nor is the byte 0xff, which is not
  // valid UTF-8. For pictures the content wins, so PNG bytes named c.txt still come back as an
  // image.
  const files: [string, string | Buffer, object][] = [
    ["a.MD", "čaj", { body: "čaj" }],
    ["a.pdf", "text", { body: null }],
    ["a.txt", Buffer.from([0xff]), { body: null }],
    ["b.txt", "x".repeat(100_001), { body: null }],
    ["c.txt", png, { body: null, imageDataUrl: `data:image/png;base64,${png.toString("base64")}` }],
    ["a.webp", "RIFF0000WEBP", { imageDataUrl: expect.stringMatching(/^data:image\/webp;/) }],
  ];
  for (const [index, [name, bytes, expected]] of files.entries()) {
    ingest(bytes, name, null, `op${index}`);
    const item = store.snapshot().items.at(-1) as ContentItem;
    expect(store.read(item.id)).toMatchObject({ format: "file", diskDigest: item.digest, ...expected });
  }
  // The home page has no revision 2, so this is a failed lookup, while 0 can never be a revision
  // and is refused as input. An unknown id makes read throw but gives an empty history.
  refuses("storage", () => store.read("home", 2));
  refuses("invalid", () => store.read("home", 0));
  refuses("missing", () => store.read("nothing"));
  expect(store.history("nothing")).toEqual([]);
});
