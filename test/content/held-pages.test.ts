/*
 * Checks that a window gets just the pages it lacks and still sees the whole notebook. A host is
 * started with several notebooks, and openWindow gives a client whose channel is wrapped to count
 * the pages in its answers. Results are compared with those of a fresh window, which has to be
 * sent everything. The last test makes sure that a caller can change an answer without changing
 * what the window holds.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { notebookMembers } from "@preload/notebooks";
import type { ContentCommand } from "@shared/content/content-command";
import type { SentSnapshot } from "@shared/content/sent-snapshot";
import type { ContentSnapshot } from "@shared/content/types";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { createPage } from "@test/support/content-store";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

async function openNotebooks(count: number) {
  freshHome();
  const { bridge, shell } = await startHost();

  /** As a window that holds nothing yet; `sent` tells how many pages came with each answer. */
  function openWindow() {
    const { invoke } = shell.openPage();
    const sent: number[] = [];
    const content = notebookMembers(async (channel, args) => {
      const reply = (await invoke(channel, args)) as IpcResult<SentSnapshot>;
      // The lacking pages come as one text with a line for each. Splitting an empty text gives one
      // empty string, so the filter is needed to count 0 and not 1.
      if (reply.ok) sent.push(reply.value.lacking.split("\n").filter(Boolean).length);
      return reply;
    });
    return { content, sent };
  }

  async function openNotebook(name: string) {
    const folder = join(tempDir("project"), name);
    mkdirSync(folder, { recursive: true });
    const { id } = await bridge.workspace.create(name, folder);
    await bridge.content.command(id, { type: "initialize", starter: "blank" });
    // Sent over the bridge and not through a window, so no window holds these pages yet. With the
    // home page a notebook starts with three.
    for (const title of ["one", "two"]) await bridge.content.command(id, createPage(title, { body: name }));
    return { id, folder };
  }

  const notebooks = [];
  for (let index = 0; index < count; index++) notebooks.push(await openNotebook(`notebook-${index}`));
  return { notebooks, openWindow };
}

function snapshotIn(reply: IpcResult<ContentSnapshot>): ContentSnapshot {
  if (!reply.ok) throw new Error(reply.error);
  return reply.value;
}

test("a window is sent only the pages that it lacks, and has always what a new one would see", async () => {
  const { notebooks, openWindow } = await openNotebooks(6);
  const { content, sent } = openWindow();
  const colleague = openWindow().content;
  const [first, second] = notebooks as [(typeof notebooks)[0], (typeof notebooks)[0]];
  // Compares with a new window, then empties the counts, so a call sees just its own answer. The
  // list of one number also proves that a single request was made.
  async function sees(id: string, pagesSent: number) {
    expect(await content.get(id)).toEqual(await openWindow().content.get(id));
    expect(sent.splice(0)).toEqual([pagesSent]);
  }
  const save = (title: string, expectedRevision: number, id = "one"): ContentCommand => ({
    type: "save-page",
    id,
    expectedRevision,
    title,
    body: title,
    blocks: [],
  });

  await sees(first.id, 3);
  await sees(first.id, 0);
  // The change comes from another window, so the first one learns of it on its next request and is
  // sent that one page.
  await colleague.command(first.id, save("Theirs", 1));
  await sees(first.id, 1);
  expect(snapshotIn(await content.command(first.id, save("Mine", 2))).pages[1]).toMatchObject({
    body: "Mine",
  });
  expect(sent.splice(0)).toEqual([1]);
  await sees(first.id, 0);
  writeFileSync(join(first.folder, "workspace-content", "pages", "one", "page.json"), "changed outside");
  await colleague.command(first.id, createPage("three"));
  // Two pages differ from what the window holds: "one", whose file was changed outside, and the
  // new "three".
  await sees(first.id, 2);

  // Each answer leaves out what the window held when it asked, not what it holds by now.
  const saving = content.command(first.id, save("Again", 1, "two"));
  // All three requests leave before any reply is in. The save went first, so both readings must
  // already show "Again" for page two.
  const answers = [content.get(first.id), saving, content.get(first.id)];
  const seen = (await Promise.all(answers)).map((reply) => snapshotIn(reply).pages.map(({ body }) => body));
  const after = ["", "Mine", "Again", ""];
  expect(seen).toEqual([after, after, after]);
  // The counts of these overlapping answers are dropped, so that the next check starts from an
  // empty list.
  sent.length = 0;

  await sees(second.id, 3);
  // Looking at a second notebook does not push out the first, of which nothing has to be sent
  // again.
  await sees(first.id, 0);
  for (const { id } of notebooks.slice(2)) await sees(id, 3);
  // After the four further notebooks the window no longer holds the first one, so all its pages
  // come again: home, one, two and three.
  await sees(first.id, 4);
});

test("whoever asks for a notebook may change what they get", async () => {
  const { notebooks, openWindow } = await openNotebooks(1);
  const { content } = openWindow();
  const id = notebooks[0]!.id;
  // A deep copy, so that the changes below cannot reach the value used for comparison.
  const before = structuredClone(snapshotIn(await content.get(id)));
  const mine = snapshotIn(await content.get(id));
  for (const page of mine.pages) {
    page.title = "Mine";
    page.body += " and mine";
    page.tags.push("mine");
    page.document = [];
  }
  expect(mine.pages[1]).toMatchObject({ title: "Mine", body: "notebook-0 and mine", document: [] });
  // The changed members must also survive being written as JSON, just like those of an ordinary
  // object.
  expect(JSON.parse(JSON.stringify(mine.pages[1]))).toEqual({ ...mine.pages[1] });
  mine.pages.length = 0;
  // Neither the changed pages nor the emptied list may show up in the next answer.
  expect(await content.get(id)).toEqual({ ok: true, value: before });
});
