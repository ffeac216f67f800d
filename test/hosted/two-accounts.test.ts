/*
 * Checks that two accounts on one machine keep their private content apart. The first test works
 * on the registry and switches the active workspace by hand; the second goes through the bridge of
 * a whole host, with import, migration, search, backlinks and file dialogs. Page titles tell whose
 * content is whose. Both rest on the same rule: a private space belongs to the account behind it,
 * not to whoever signed in last.
 */
import type { InlineItem } from "@shared/content/page-document";
import { personalSpaceOf } from "@shared/content/personal-space";
import { type LocalReference, shownInline } from "@shared/content/workspace-references";
import { blockOf } from "@shared/markdown/markdown-blocks";
import { openRegistry } from "@test/support/content-registry";
import { createPage } from "@test/support/content-store";
import { startHost } from "@test/support/host";
import { openConnections, signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { upload } from "../intake/open-intake";

test("who signs out of the personal space leaves the next account its own, and finds theirs again", async () => {
  const service = await startHostedService();
  const { hosted } = openConnections();
  const { registry } = openRegistry("ada", "ben");
  const window = { active: "ada" };
  // The registry gets a function and not a value, so changing window.active later switches the
  // workspace without configuring anything again.
  registry.configureHosted(hosted, () => window.active);
  // The store is asked for on each use, because which one "personal-content" means changes with
  // sign-ins and with the active workspace.
  const personal = () => registry.store("personal-content");
  const titles = async () => (await (await personal()).snapshot()).pages.map(({ title }) => title);
  const write = async (title: string) => (await personal()).command(createPage(title, { title }));

  await signIn(hosted, service, "ada");
  await signIn(hosted, service, "personal-content", "personal");
  await write("adas");
  await hosted.disconnect("personal-content");
  // After the sign-out the space rejects; it neither shows the old pages nor passes for an empty
  // one.
  await expect(titles()).rejects.toThrow("sign-in-again");

  await signIn(hosted, service, "ben", undefined, "user-ben");
  window.active = "ben";
  // Nobody is signed in to the personal space now, so the same name leads to the space of the
  // active workspace's account.
  expect(await titles()).not.toContain("adas");
  await write("bens");
  // The personal connection stays bound to its first account through the sign-out, so the other
  // account is turned away.
  await expect(signIn(hosted, service, "personal-content", "personal", "user-ben")).rejects.toThrow(
    "other-account",
  );

  await signIn(hosted, service, "personal-content", "personal");
  // The active workspace is still "ben", yet the first account's pages are back: a signed-in
  // personal space goes before that of the active workspace.
  expect(await titles()).toContain("adas");
  expect(await titles()).not.toContain("bens");
});

/**
 * Bridge calls report failure in their reply. Turning that into an exception stops the test at the
 * step that failed, and leaves the value typed.
 */
function unwrap<Value>(reply: { ok: true; value: Value } | { ok: false; error: string }): Value {
  if (!reply.ok) throw new Error(reply.error);
  return reply.value;
}

test("what is private in a workspace goes to its own account, whoever has signed in to the personal space", async () => {
  freshHome();
  const service = await startHostedService();
  const { bridge, shell } = await startHost();
  const { content, hosted, intake, workspace } = bridge;
  const { id } = await workspace.create("agency", tempDir("agency"));
  await workspace.setActive(id);
  unwrap(await content.command(id, { type: "initialize", starter: "blank" }));
  // Written while the workspace is still local, so that there is a page to move into the private
  // space later.
  unwrap(await content.command(id, createPage("plan", { title: "Bens plan" })));
  // Whatever follows the connection id goes to the approval unchanged: where to sign in and, if
  // given, as which account.
  async function connect(connectionId: string, ...answer: [place?: string, account?: "user-ben"]) {
    const { userCode } = unwrap(await hosted.start(connectionId, service.origin));
    await service.approve(userCode, ...answer);
    unwrap(await hosted.poll(connectionId));
  }
  await connect("personal-content", "personal");
  // This is the case under test: the workspace belongs to user-ben, while the personal space was
  // joined by the default account.
  await connect(id, undefined, "user-ben");
  // References name the content's own workspace id, which differs from the id that create
  // returned, so it is read from the content.
  const { contentWorkspaceId } = unwrap(await content.get(id));
  const home: LocalReference = {
    authority: "workspace-content",
    workspaceId: contentWorkspaceId!,
    itemId: "home",
    targetKind: "page",
    blockId: "",
    revision: 0,
  };
  // The diary in the personal space mentions the workspace's home page. That gives the backlink
  // check below one private link to show or to hide.
  const mention: InlineItem = { type: "reference", props: shownInline(home, "Home") };
  const document = [{ ...blockOf("paragraph", [mention]), id: "secret" }];
  unwrap(await content.command("personal-content", createPage("diary", { title: "Adas diary", document })));

  const places = unwrap(await intake.candidates(id, "")).filter(({ kind }) => kind === "private");
  // A match on an array also checks its length, so exactly one private destination is offered.
  expect(places).toMatchObject([{ pageId: "home" }]);
  const files = [upload("passport.txt", "Ben's")];
  const started = unwrap(await intake.start(id, { files, destination: places[0], ai: false }))!;
  const read = async () => unwrap(await intake.read(id, started.id));
  await expect.poll(read, { timeout: 60_000 }).toMatchObject({ active: false });
  // The import is read again for saving, so that save gets its finished state and not the one from
  // the start.
  expect(unwrap(await intake.save(id, await read())).items).toMatchObject([{ status: "saved" }]);
  const { sourceRevision } = unwrap(await hosted.inventory(id));
  const move = { ids: ["plan"], visibility: "personal" as const, archive: false, sourceRevision };
  unwrap(await hosted.migrate(id, move));

  const holdings = async (spaceId: string) => {
    const { pages, items } = unwrap(await content.get(spaceId));
    // The first page of a space is left out, so the list holds just the pages added by the test,
    // followed by the file names.
    return [...pages.slice(1).map(({ title }) => title), ...items.map(({ name }) => name)];
  };
  expect(await holdings("personal-content")).toEqual(["Adas diary"]);
  // The moved page and the imported file both landed with the workspace's account, and the
  // personal space above kept its single diary.
  expect(await holdings(personalSpaceOf(id))).toEqual(["Bens plan", "passport.txt"]);
  const find = async (query: string) =>
    unwrap(await content.searchReferences({ workspaceId: id, scope: "all", query })).map(
      ({ label }) => label,
    );
  // Searched from the workspace with scope "all", the diary stays unseen while the workspace
  // account's own private page is found.
  expect([await find("adas"), await find("bens")]).toEqual([[], ["Bens plan"]]);
  const linksTo = async (viewer: string) => unwrap(await content.backlinks(home, viewer)).items.length;
  // Same target, two viewers: the diary's link counts for the space that holds it and for no one
  // else.
  expect([await linksTo("personal-content"), await linksTo(id)]).toEqual([1, 0]);

  // Both are in use; neither takes the place of the other while a dialog is open.
  shell.dialogs.save.mockImplementationOnce(async () => {
    // While the save dialog waits, the other private space is used. Opening the file must still
    // finish on the space it began with.
    await content.get("personal-content");
    return `${tempDir()}/passport.txt`;
  });
  const [file] = unwrap(await content.get(personalSpaceOf(id))).items;
  expect(await content.open(personalSpaceOf(id), file!.id)).toMatchObject({ ok: true });

  // The folder shows its own pages again, beside those that "Personal" shows.
  unwrap(await hosted.disconnect(id));
  // With the workspace signed out, its account no longer decides which private space goes with it,
  // and search reaches the personal one.
  expect(await find("adas")).toContain("Adas diary");
});
