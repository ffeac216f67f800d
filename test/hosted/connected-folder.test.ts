/*
 * Runs a host against a hosted service that the tests start themselves, and follows a folder's
 * pages as it is connected, disconnected, removed or bound to a personal space. openFolder builds
 * the common starting point and returns the bridge with two helpers, connect for the sign-in and
 * titles for what is on show. Content is asked for by an owner id, the folder's or
 * personal-content, and a connection changes which store answers for it. The steps within a test
 * build on each other, so their order matters.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { savePageCommand } from "@renderer/content/working-page";
import { parseReferenceURL } from "@shared/content/reference-links";
import { referenceURL } from "@shared/content/workspace-references";
import { createPage } from "@test/support/content-store";
import { startHost } from "@test/support/host";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";

/** A folder with a page of its own, beside a personal space that has one too. */
async function openFolder() {
  freshHome();
  const service = await startHostedService();
  // Can't come earlier, as the origin isn't known until the service runs.
  vi.stubEnv("ORU_DESKTOP_MORLEX_ORIGIN", service.origin);
  const { bridge, shell } = await startHost();
  const { content, hosted, workspace } = bridge;
  const { id } = await workspace.create("alpha", tempDir("alpha"));
  await workspace.setActive(id);
  for (const owner of [id, "personal-content"]) {
    await content.command(owner, { type: "initialize", starter: "blank" });
    await content.command(owner, createPage("mine", { title: "Mine" }));
  }

  /** Signs in as "Connect to this server" does. */
  async function connect(to?: string) {
    const started = await hosted.start(id, service.origin);
    if (!started.ok) throw new Error(started.error);
    // The approval comes between start and poll, so a single poll is enough to reach the connected
    // state.
    await service.approve(started.value.userCode, to);
    expect(await hosted.poll(id)).toMatchObject({ ok: true, value: { availability: "connected" } });
  }
  // Gives the error itself when the content can't be read, so one assertion can expect either a
  // list of titles or a code such as sign-in-again.
  async function titles(owner = id) {
    const shown = await content.get(owner);
    return shown.ok ? shown.value.pages.map(({ title }) => title) : shown.error;
  }
  return { ...bridge, shell, id, service, connect, titles };
}

test("a folder's own pages come back when it is disconnected, unless they were moved", async () => {
  const { id, hosted, connect, content, titles, workspace, service } = await openFolder();
  // Read before connecting, because the link below has to name the local store in which the page
  // lives at this point.
  const before = await content.get(id);
  if (!before.ok) throw new Error(before.error);
  const mine = {
    workspaceId: before.value.contentWorkspaceId ?? "",
    itemId: "mine",
    blockId: "",
    revision: 0,
  };
  const link = referenceURL({ authority: "workspace-content", targetKind: "page", ...mine });
  await content.command(id, createPage("links", { title: "Links", body: `[Mine](${link})` }));

  await connect();
  expect(await titles()).not.toContain("Mine");
  // The same sign-in swaps the personal space as well, though it was started for the folder.
  expect(await titles("personal-content")).not.toContain("Mine");
  await hosted.disconnect(id);
  expect(await titles()).toContain("Mine");
  expect(await titles("personal-content")).toContain("Mine");
  expect(await hosted.status(id)).toMatchObject({
    value: { availability: "disconnected", showsOwnContent: true },
  });
  expect(await hosted.catalog()).toEqual({ ok: true, value: [] });

  // Entering the same hosted workspace makes an entry for it, and leaves the folder alone.
  const begun = await hosted.begin();
  if (!begun.ok) throw new Error(begun.error);
  await service.approve(begun.value.userCode);
  expect(await hosted.finish(begun.value.attemptId)).toMatchObject({ value: { name: "Example Travel" } });
  expect((await workspace.list()).map(({ name }) => name).sort()).toEqual(["Example Travel", "alpha"]);
  expect(await titles()).toContain("Mine");

  // Connected again, the folder hides its own pages once more, and the inventory lists them for
  // the move.
  await connect();
  const inventory = await hosted.inventory(id);
  if (!inventory.ok) throw new Error(inventory.error);
  const { rows, sourceRevision } = inventory.value;
  const ids = rows.map((row) => row.id);
  // sourceRevision goes back as the inventory gave it, which ties the move to the state that was
  // listed. archive is what makes the next disconnect end differently from the first.
  const moved = await hosted.migrate(id, { ids, sourceRevision, visibility: "agency", archive: true });
  expect(moved).toMatchObject({ ok: true });
  expect(await titles()).toContain("Mine");
  const after = await content.get(id);
  const pages = after.ok ? after.value.pages : [];
  // Takes the address out of the brackets in "[Mine](…)"; the link is the whole body, so matching
  // up to the last bracket is enough.
  const movedLink = pages.find(({ title }) => title === "Links")?.body.match(/\((.+)\)/)?.[1] ?? "";
  // Compared with the id found by title and not with "mine", so the link has to follow the page
  // even if the move gave it a new id.
  expect(parseReferenceURL(movedLink)?.itemId).toBe(pages.find(({ title }) => title === "Mine")?.id);
  await hosted.disconnect(id);
  // After the first disconnect the local pages came back. Their store has been archived since, so
  // the folder shows none and asks for a sign-in.
  expect(await titles()).toBe("sign-in-again");
});

test("a connected folder that is removed and opened again shows the same pages", async () => {
  const { id, connect, content, titles, workspace } = await openFolder();
  await connect();
  await content.command(id, createPage("shared", { title: "Shared" }));
  // The path is read while the folder is still active, since the removal comes next.
  const { path } = (await workspace.getActive()) ?? expect.unreachable();
  await workspace.remove(id);
  // The same path yields the same id, and with it the connected pages instead of an empty or local
  // store.
  expect(await workspace.create("alpha", path)).toMatchObject({ id, kind: "folder" });
  expect(await titles()).toContain("Shared");
});

test("a folder that is bound to the user's own space shares nothing", async () => {
  const { id, connect, intake, content, titles } = await openFolder();
  await connect("personal");
  await content.command(id, createPage("diary", { title: "Diary" }));
  expect(await titles("personal-content")).toContain("Diary");
  const offered = await intake.candidates(id, "Diary");
  // Diary was written through the folder's id, yet it is offered as private, because the
  // connection is bound to the personal space.
  expect(offered).toEqual({ ok: true, value: [{ kind: "private", pageId: "diary", title: "Diary" }] });
  expect(await intake.pageFiles(id, "")).toEqual({ ok: true, value: [] });
  // The personal space is searched beside whatever workspace is active.
  expect(await intake.privateSearch("personal-content", "ferry")).toEqual({ ok: true, value: [] });
});

test("what the personal space held before the sign-in moves to the one at the service, and only once", async () => {
  const { id, connect, content, hosted, titles, service, shell } = await openFolder();
  const own = "personal-content";
  // Below hangs under Mine, and the picture will hang under Below, so the move has a chain of
  // parents to keep.
  await content.command(own, createPage("below", { title: "Below", parentId: "mine" }));
  const picture = join(tempDir(), "ferry.png");
  writeFileSync(picture, "a picture");
  // Answers the next file dialog and no later one: import takes its file from there, not from an
  // argument.
  shell.dialogs.open.mockResolvedValueOnce([picture]);
  const imported = await content.import(own, "below");
  // expect.unreachable throws, so a failed import stops the test here instead of passing on a
  // missing id.
  const fileId = imported.ok ? imported.value.items[0]!.id : expect.unreachable();
  await connect();
  const kept = async () => {
    const reply = await hosted.personalOnDevice();
    return reply.ok ? reply.value.rows.map((row) => row.id) : reply.error;
  };
  // home is listed too but isn't among the ids moved below, which is why it is what remains at the
  // end.
  expect(await kept()).toEqual(["home", "mine", "below", fileId]);

  const shown = await content.get(own);
  const contentAuthorityId = shown.ok ? (shown.value.hosted?.contentAuthorityId ?? "") : "";
  const move = { ids: ["mine", "below", fileId], contentAuthorityId };
  // An authority other than that of the signed-in personal space is refused before anything
  // arrives there, as the unchanged titles show.
  const elsewhere = await hosted.movePersonal({ ...move, contentAuthorityId: "somebody-elses" });
  expect(elsewhere.ok).toBe(false);
  expect(await titles(own)).toEqual(["Workspace"]);

  // Its answer is lost on the way.
  await service.fault({ path: "/api/v1/oru/content/personal/rpc/migrationImport", mode: "drop-after" });
  expect(await hosted.movePersonal(move)).toMatchObject({ ok: false });
  // The device can't tell a lost answer from a lost request, so it still lists all three as
  // unmoved.
  expect(await kept()).toEqual(["home", ...move.ids]);
  // What arrived all the same is written on there, before the next try.
  const arrived = await content.get(own);
  const page = arrived.ok ? arrived.value.pages.find(({ title }) => title === "Mine") : undefined;
  // The new title is there to be lost: a retry that wrote the local copy again would bring Mine
  // back, or add it as a second page.
  const renamed = savePageCommand({ ...(page ?? expect.unreachable()), title: "Ours" });
  expect(await content.command(own, renamed)).toMatchObject({ ok: true });
  const done = { ok: true, value: null };
  // Both calls run at once and both report success, but together they leave one page each, with
  // the new title kept.
  expect(await Promise.all([hosted.movePersonal(move), hosted.movePersonal(move)])).toEqual([done, done]);
  expect(await titles(own)).toEqual(["Workspace", "Ours", "Below"]);
  expect(await kept()).toEqual(["home"]);
  expect(await hosted.pending(id)).toEqual({ ok: true, value: [] });
  const moved = await content.get(own);
  const { pages, items } = moved.ok ? moved.value : expect.unreachable();
  const below = pages.find(({ title }) => title === "Below");
  // The file's subject is compared with the id that Below has at the service, so the picture must
  // have followed its page.
  expect(items).toMatchObject([{ name: "ferry.png", subjectId: below?.id }]);

  await hosted.disconnect(id);
  const local = await content.get(own);
  // The originals aren't erased. Once disconnected, the local store answers again and holds both
  // pages in its trash, Below under the root of its parent.
  const inTrash = local.ok ? local.value.pages.filter((page) => page.trashRootId === "mine") : [];
  expect(inTrash.map((page) => page.id)).toEqual(["mine", "below"]);
});
