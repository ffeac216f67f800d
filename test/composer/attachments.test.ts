// @vitest-environment happy-dom
import { type AttachmentSource, stageAttachmentBatch } from "@renderer/composer/attachments/attach-files";
import { attachImageFile } from "@renderer/composer/attachments/attach-pasted";
import { useAttachments } from "@renderer/composer/attachments/attachment-store";
import { composePrompt } from "@renderer/composer/compose-prompt";
import { useAppStore } from "@renderer/store/app-store";
import { splitAttachedFiles } from "@shared/chat/untrusted-data";
import type { AttachmentContent } from "@shared/files/attachment-rules";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { beforeEach, expect, test, vi } from "vitest";

const note = (name: string): AttachmentContent => ({ kind: "text", name, content: "" });
/**
 * Unless told otherwise, reading yields a text attachment named after its path, so `names` can be
 * compared with paths.
 */
const source = (path: string, read: AttachmentSource["read"] = async () => note(path)) => ({
  label: path,
  path,
  read,
});
const names = () => useAttachments.getState().attachments.map(({ name }) => name);
const activate = (id: string) =>
  useAppStore.setState({ activeWorkspace: { id } as WorkspaceRecord, customModelsEdited: true });

beforeEach(() => {
  vi.stubGlobal("oruDesktop", { ui: { setEditorDirty() {} } });
  activate("one");
  // The store is shared by the tests, so attachments, error and pending reads go back to their
  // initial values.
  useAttachments.setState(useAttachments.getInitialState());
});

test("a failed file gives a line and stops no other, and a path is listed once", async () => {
  await stageAttachmentBatch([
    source("gone", () =>
      Promise.reject(new Error("Error invoking remote method 'file:x': Error: No such file")),
    ),
    source("a"),
    source("mute", () => Promise.reject(new Error())),
    source("a"),
  ]);
  expect(names()).toEqual(["a"]);
  expect(useAttachments.getState().error).toBe("gone: No such file\nmute: Could not attach file");
});

test("a batch is dropped whole when the workspace changes under it", async () => {
  let fail = (_error: Error) => {};
  const slow = new Promise<never>((_resolve, reject) => {
    fail = reject;
  });
  const batch = stageAttachmentBatch([source("slow", () => slow), source("b")]);
  // An empty batch that comes and goes must not touch the count of the one still being read.
  await stageAttachmentBatch([]);
  expect(useAttachments.getState().pendingReads).toBe(1);
  // The batch was begun in "one". When its last read ends in "two", neither the readable "b" nor
  // the error of "slow" may appear there, yet the pending count still has to return to 0.
  activate("two");
  fail(new Error("late"));
  await batch;
  expect(useAttachments.getState()).toEqual({ attachments: [], error: null, pendingReads: 0 });
});

// The general name "image.png" and a missing name are replaced, while a real one is kept.
// "image/jpg" is turned into the registered "image/jpeg", and "aGk=" is "hi" in Base64.
test.each([
  ["image.png", "image/png", "pasted-image.png", "image/png"],
  ["", "image/jpg", "pasted-image.jpg", "image/jpeg"],
  ["cat.webp", "image/webp", "cat.webp", "image/webp"],
])("the pasted %j of type %s is %s", async (given, type, name, mimeType) => {
  await attachImageFile(new File(["hi"], given, { type }));
  expect(useAttachments.getState().attachments).toMatchObject([{ name, image: { mimeType, data: "aGk=" } }]);
});

// 25 MB is 25 × 1024 × 1024 = 26,214,400 bytes, so the second file is one byte too large. The
// first is tiny and fails by its type alone.
test.each([
  ["image/bmp", 1, "Unsupported image type (image/bmp). Use PNG, JPEG, GIF, or WebP."],
  ["image/png", 26_214_401, "Attachment is too large (max 25 MB)"],
])("a pasted %s of %i bytes is refused", async (type, size, error) => {
  await attachImageFile(new File([new Uint8Array(size)], "x", { type }));
  expect(useAttachments.getState()).toMatchObject({ attachments: [], error });
});

test("a pasted image doesn't follow the user into another workspace", async () => {
  const reading = attachImageFile(new File(["hi"], "a.png", { type: "image/png" }));
  // The file is still being read at this point, so the workspace has to be compared again after
  // the read, not just before it.
  activate("two");
  await reading;
  expect(names()).toEqual([]);
});

test("the agent is told which of two files of one name is which", () => {
  const attachments = ["/app/index.js", "/site/index.js", "/site/a.js"].map((path) => ({
    ...note(path.split("/").at(-1)!),
    path,
  }));
  const { prompt } = composePrompt({ text: "Compare", attachments });
  // Only names that clash get their folder: the two index.js become "app/index.js" and
  // "site/index.js", and a.js stays short. Splitting the prompt again shows that the names survive
  // the way there and back.
  expect(splitAttachedFiles(prompt)).toEqual({
    text: "Compare",
    fileNames: ["app/index.js", "site/index.js", "a.js"],
  });
});
