/*
 * Covers what the user is told when the host refuses, and what becomes of a selection and its
 * approval when messages are put into memory. The memory tests pass createMemory a request
 * function of their own, go through preview, select, confirm and save, and then read the store. An
 * approval holds only for the messages that were on the screen: it outlasts a plain refusal, but
 * not a change of those messages or a closed box.
 */
import { failureText } from "@renderer/comms/sharing/failure-text";
import { createMemory } from "@renderer/comms/sharing/memory";
import { i18n } from "@shared/i18n/translate";
import { expect, test } from "vitest";

test("the user reads words where the host answers with a code, and the host's own sentence otherwise", () => {
  const codes = ["disconnected", "sign-in-again", "access-denied", "offline", "draft-conflict", "new-code"];
  // Asks for a capital, a space and a full stop, so a code that was passed through as it is would
  // fail.
  for (const code of codes) expect(failureText(code, i18n.t)).toMatch(/^[A-Z].* .*\.$/);
  expect(failureText("Assign a client team first", i18n.t)).toBe("Assign a client team first");
});

test.each([
  ["disconnected", true, { text: "reconnect" }],
  ["Reconnect personal access to remember in Sefa", true, { text: "reconnect" }],
  ["storage", false, { text: "error", words: "storage" }],
  ["Remember at most 20 messages at a time.", false, { text: "error" }],
])("a memory refused with %j offers to reconnect: %s", async (refusal, needsReconnect, error) => {
  const memory = createMemory("c", () => Promise.reject(new Error(refusal)));
  memory.select("m", true);
  memory.confirm(true);
  await memory.save();
  // The refusal leaves the approval in place, so the user can save again without giving it a
  // second time.
  expect(memory.store.getState()).toMatchObject({ needsReconnect, error, confirmed: true });
});

test("messages that were edited since they were shown are shown anew, and asked about again", async () => {
  const record = (value: string) => ({ id: "m", at: "", value });
  const asked: unknown[] = [];
  let value = "old";
  const memory = createMemory("c", async (request) => {
    asked.push(request);
    const reply = { schema_version: 2 as const, operation: "memory_pushed" };
    if (request.kind === "memoryPreview") return { ...reply, records: [record(value)] };
    // Plays the host's part: the save carries the texts that were shown, and is refused when they
    // are no longer the current ones.
    const { seen } = request as { seen: string[] };
    if (seen[0] !== value) throw new Error("memory-changed");
    return { ...reply, count: 1 };
  });
  await memory.preview();
  memory.confirm(true);
  // Changes the message between the approval and the save. The save is refused, and memory itself
  // fetches a new preview and takes the approval back.
  value = "new";
  await memory.save();
  const changed = { records: [{ value: "new" }], confirmed: false, error: { text: "changed" }, notice: null };
  expect(memory.store.getState()).toMatchObject(changed);
  memory.confirm(true);
  await memory.save();
  expect(memory.store.getState()).toMatchObject({ notice: { text: "saved", count: 1 } });
  // The first preview, the refused save, the preview that followed it and the second save.
  expect(asked).toHaveLength(4);
});

test("messages that were taken out stay out when the box is opened again, where the approval is asked for anew", async () => {
  let ids = ["a", "b"];
  const memory = createMemory("c", async () => ({
    schema_version: 2 as const,
    operation: "memory_preview",
    records: ids.map((id) => ({ id, at: "", value: id })),
  }));
  await memory.preview();
  memory.select("a", false);
  memory.confirm(true);
  memory.close();
  ids = ["a", "b", "new"];
  await memory.preview();
  // "a" stays out because the user removed it, while "new", which nobody has decided on, is
  // selected like any message shown for the first time.
  expect(memory.store.getState()).toMatchObject({ selected: ["b", "new"], confirmed: false });
});
