/*
 * Runs a started host against a hosted service and checks what happens to a travel practice's
 * pages when records and notes are added. Each test opens its own practice, which signs in to the
 * service or connects a local workspace, and then works through the bridge: `zol` for records and
 * notes, `content` for pages. Pages are read anew after each step, because the commands must name
 * current revisions. The cases cover a parent page in the trash, a workspace that is full, and
 * parents that come into being with the first note.
 */
import { travelRole } from "@shared/content/travel-templates";
import type { ContentPage } from "@shared/content/types";
import { createPage } from "@test/support/content-store";
import { startHost } from "@test/support/host";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";

/** A workspace with the records of a travel practice. Its pages lie in its folder, or at the service. */
async function openPractice(isHosted: boolean) {
  freshHome();
  const service = await startHostedService({ autoApprove: true });
  // The environment is set before the host starts, so the service's origin is in place whenever
  // the host reads it.
  vi.stubEnv("ORU_DESKTOP_MORLEX_ORIGIN", service.origin);
  const { bridge, shell } = await startHost();
  const { content, zol, hosted } = bridge;

  async function signIn(): Promise<string> {
    const begun = await hosted.begin({ intent: "sign-in" });
    if (!begun.ok) throw new Error(begun.error);
    // Throwing is what makes waitFor try again, every 300 ms for up to 15 seconds. A successful
    // reply without a value means that the sign-in is still pending. A failed reply is retried as
    // well, so a lasting failure shows up as "not signed in yet".
    return vi.waitFor(
      async () => {
        const finished = await hosted.finish(begun.value.attemptId);
        if (!finished.ok || !finished.value) throw new Error("not signed in yet");
        return finished.value.workspaceId;
      },
      { timeout: 15_000, interval: 300 },
    );
  }

  async function connect(): Promise<string> {
    const { id } = await bridge.workspace.create("Practice", tempDir());
    // The answer to the file dialog is queued before connecting, which gets the credential file by
    // way of that dialog. It serves one dialog and is then used up.
    shell.dialogs.open.mockResolvedValueOnce([service.credentialFile]);
    await zol.connect(id);
    return id;
  }

  const id = isHosted ? await signIn() : await connect();
  const model = await zol.model(id);
  if (!model.ok) throw new Error(model.error);
  // The digest is read once, and each client is created against this same model.
  const { modelDigest } = model.value;

  async function pages(): Promise<ContentPage[]> {
    const reply = await content.get(id);
    if (!reply.ok) throw new Error(reply.error);
    return reply.value.pages;
  }

  return {
    content,
    zol,
    service,
    id,
    pages,
    // The request id follows from the name, so adding the same name again repeats the same request
    // and doesn't start a new one.
    addClient: (name: string) =>
      zol.create(id, {
        requestId: `request-${name}`,
        entity: "client",
        modelDigest,
        values: { name, lead_surname: name, kind: "household" },
      }),
    // The command lists the page and its direct children with their revisions. Both are read right
    // here, so the caller's page may be out of date: nothing but its id is used.
    async change(type: "trash-page" | "restore-page", page: ContentPage) {
      const affected = (await pages()).filter((each) => each.id === page.id || each.parentId === page.id);
      const expectedPages = affected.map(({ id: pageId, revision }) => ({ id: pageId, revision }));
      expect(await content.command(id, { type, id: page.id, expectedPages })).toMatchObject({ ok: true });
    },
  };
}

test.each([
  ["a folder", false],
  ["the service", true],
])(
  "a client waits for the page in the trash that it goes under, with its pages in %s",
  async (_, isHosted) => {
    const { addClient, pages, change, zol, id } = await openPractice(isHosted);
    expect(await addClient("Okafor")).toMatchObject({ ok: true });
    const clients = (await pages()).find((page) => travelRole(page) === "clients")!;
    await change("trash-page", clients);
    // The refusal carries the id of the trashed page, so a caller can tell which page has to be
    // restored first.
    const refusal = { ok: false, error: "page-trashed", trashedPageId: clients.id };
    expect(await addClient("Silva")).toMatchObject(refusal);
    await change("restore-page", clients);
    // This is the refused request once more, under the id "request-Silva". The refusal must not
    // have used that id up.
    expect(await addClient("Silva")).toMatchObject({ ok: true });
    // Neither the refusal nor the retry may leave a creation behind that still waits to be
    // finished.
    expect(await zol.pendingCreations(id)).toEqual({ ok: true, value: [] });
  },
);

test("a workspace that takes no more pages says so, and not that the keyring is locked", async () => {
  const { addClient, pages, content, id } = await openPractice(false);
  await addClient("Okafor");
  const trips = (await pages()).find((page) => travelRole(page) === "trips")!;
  const trip = { type: "apply-travel-template", template: "trip", parentId: trips.id } as const;
  const fullTrip = (name: string) => ({ ...trip, id: name, title: name, clientId: null, fullTrip: true });
  // Seven pages at a time, and then one by one.
  for (const more of [fullTrip, createPage]) {
    // Each round adds pages until one command is refused. Full trips stop when fewer than seven
    // places are left, and single pages then fill those. The function's name goes into the id, so
    // "fullTrip-0" and "createPage-0" don't collide.
    for (let n = 0, fits = true; fits; n++) fits = (await content.command(id, more(`${more.name}-${n}`))).ok;
  }
  expect(await addClient("Silva")).toMatchObject({ ok: false, error: "page-limit" });
});

test("the first note on a place sets up the pages that it goes under", async () => {
  const { pages, zol, service, id } = await openPractice(false);
  const reference = service.reference("place", "place-kyoto");
  const query = { kind: "venue", id: "library-kyoto-1" } as const;
  // The awaits run one after the other, so the second note is saved when the first one's pages
  // already exist.
  const saved = [
    await zol.saveDestinationGuide(id, { reference, note: "Go early." }),
    await zol.saveLibraryNote(id, { reference, query, note: "Ask for the garden side." }),
  ];
  const all = await pages();
  // Each successful reply holds the id of the note's page. From there the way leads to the parent
  // page and its role, which is why the pages are read after both saves.
  const parents = saved.map((reply) => {
    const page = all.find((each) => reply.ok && each.id === reply.value);
    return travelRole(all.find((each) => each.id === page?.parentId)!);
  });
  expect(parents).toEqual(["destinations", "suppliers"]);
});
