/*
 * Drives search, resolution and backlinks through the bridge of a started host, with a hosted
 * service that holds the records. Each test begins with `freshHome()` before it starts anything. A
 * workspace is initialized before pages are put in it, and it sees records only once it has been
 * connected with the service's credential file. The tests then change pages, records or the
 * service itself, and check what each workspace may find or still show.
 */
import { sha256 } from "@main/util/digest";
import { type ContentReference, zolContentReference } from "@shared/content/workspace-references";
import { createPage } from "@test/support/content-store";
import { startHost } from "@test/support/host";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

it("finds records beside pages, and the pages that mention one", async () => {
  freshHome();
  const service = await startHostedService();
  const { bridge, shell } = await startHost();
  const { content } = bridge;
  const anywhere = zolContentReference(service.reference("client", "c"));
  // With no workspace yet, the reply itself fails with "missing". Later, a workspace that can't
  // reach the record gets a successful reply whose state is "unavailable".
  expect(await content.resolveReference(anywhere)).toEqual({ ok: false, error: "missing" });

  const trips = await bridge.workspace.create("Trips", tempDir());
  const plain = await bridge.workspace.create("Plain", tempDir());
  for (const { id } of [plain, trips]) await content.command(id, { type: "initialize", starter: "blank" });
  // The answer to the file dialog is queued before `connect`, which asks for it. It serves one
  // dialog, so every connection needs its own.
  shell.dialogs.open.mockResolvedValueOnce([service.credentialFile]);
  await bridge.zol.connect(trips.id);

  const client = (await service.state()).records.find(({ entity }) => entity === "client")!;
  const reference = service.reference("client", client.id);
  const name = String(client.values.name);
  const target = zolContentReference(reference);
  // The stored label is empty. That the search below finds this line by the client's name shows
  // that the text of a mention is taken from the record.
  const mention = { type: "reference" as const, props: { ...target, label: "", view: "inline" as const } };
  const words = { type: "text" as const, text: ", about the deposit", styles: {} };
  const line = { id: "b", type: "paragraph" as const, props: {}, content: [mention, words], children: [] };
  // The title differs from the record's name on purpose, so it is visible which of the two a
  // result is labelled with.
  await content.command(trips.id, createPage("bound", { title: "Profile", recordBinding: reference }));
  await content.command(trips.id, createPage("memo", { title: "Memo", document: [line] }));

  const search = { workspaceId: trips.id, scope: "workspace" as const, query: name };
  const found = await content.searchReferences(search);
  // The order counts: first the page bound to the record, then the line in Memo that mentions it,
  // then the record. An array in `toMatchObject` must also have the same length, so there are
  // exactly three.
  expect(found).toMatchObject({
    ok: true,
    value: [
      { label: name },
      { label: `${name}, about the deposit`, breadcrumb: "Memo" },
      { reference: target },
    ],
  });
  // On a page, nothing stands above the record itself.
  expect(await content.searchReferences({ ...search, scope: "local" })).toMatchObject({
    value: [{ reference: target }],
  });
  // The page of a record is called as the record is.
  const bound = await content.searchReferences({ ...search, scope: "local", query: "Profile" });
  expect(bound).toMatchObject({ value: [{ label: name, reference: { itemId: "bound" } }] });
  const page = bound.ok && bound.value[0]!.reference;
  expect(await content.resolveReference(page as ContentReference)).toMatchObject({ value: { title: name } });
  const everything = await content.searchWorkspace(search);
  // Here the record comes first. The two empty objects match anything and only fix the number of
  // items at three.
  expect(everything).toMatchObject({
    ok: true,
    value: { records: "ready", items: [{ reference: target }, {}, {}] },
  });
  const clients = (await service.state()).records.filter(({ entity }) => entity === "client");
  // Gives a second client the same name, so that only the breadcrumb can tell the two apart. The
  // search then yields four items: two records with their cities, the bound page with an empty
  // breadcrumb, and the line in Memo.
  await service.record("client", clients[1]!.id, { name, city: "Porto" });
  const namesakes = await content.searchWorkspace(search);
  const besides = namesakes.ok && namesakes.value.items.map(({ breadcrumb }) => breadcrumb);
  expect(besides).toEqual([expect.stringContaining("Lisbon"), expect.stringContaining("Porto"), "", "Memo"]);
  // Read after the change above, because a save carries the digest of the model and the revision
  // of the owner.
  const { modelDigest, records } = await service.state();
  const token = await service.signIn();
  const places = ["Kyoto", "Tokyo"];
  // Stores a file of the same name with two places, so again only the breadcrumb, which names the
  // owner, distinguishes the results.
  for (const place of places) {
    const owner = records.find(({ entity, values }) => entity === "place" && values.name === place)!;
    const file = {
      name: "map.txt",
      originalName: "map.txt",
      mime: "text/plain",
      category: "other",
      text: "",
    };
    // The content is the place's name: "Kyoto" gives a size of 5. Counting characters as bytes
    // holds because both names are plain ASCII; another name could make the size differ from the
    // content, and `btoa` throws beyond Latin-1.
    const bytes = { size: place.length, digest: sha256(place), contentBase64: btoa(place) };
    const on = { owner: service.reference("place", owner.id), ownerRevision: owner.revision, links: [] };
    const request = { requestId: crypto.randomUUID(), modelDigest, ...file, ...bytes, ...on };
    expect((await service.send("/api/v1/oru/zol/documents/save", request, token)).status).toBe(200);
  }
  expect(await content.searchWorkspace({ ...search, query: "map.txt" })).toMatchObject({
    value: { items: places.map((place) => ({ breadcrumb: expect.stringContaining(place) })) },
  });
  // The service itself finds no record that has these words apart, or with other marks.
  const notes = "Rivera's friend, from Kyoto. Deposit: about half of the price.";
  await service.record("traveler", "traveler-ines", { name: "Inés Núñez", notes });
  // The first entry of a row is the query, the rest are the labels in order. "about the deposit"
  // finds the line in Memo, where the words stand together, before Inés, whose notes have
  // "Deposit: about". "nunez ines" has neither the order nor the accents of the name.
  for (const [query, ...labels] of [
    ["kyoto rivera", expect.stringMatching(/^Rivera family · Kyoto/), "Inés Núñez", expect.any(String)],
    ["about the deposit", `${name}, about the deposit`, "Inés Núñez"],
    ["nunez", "Inés Núñez"],
    ["nunez ines", "Inés Núñez"],
  ])
    await expect
      .poll(() => content.searchWorkspace({ ...search, query }))
      .toMatchObject({ value: { items: labels.map((label) => ({ label })) } });
  // A blank query doesn't reach the records, which is told apart from having found none.
  expect(await content.searchWorkspace({ ...search, query: " " })).toMatchObject({
    value: { records: "not-searched" },
  });
  // Plain was never connected. `searchWorkspace` says so in `records`, while `searchReferences`
  // has no place for it and returns an empty list. A workspace that doesn't exist is an error in
  // either sense.
  const elsewhere = { ...search, workspaceId: plain.id };
  expect(await content.searchWorkspace(elsewhere)).toEqual({
    ok: true,
    value: { items: [], records: "disconnected" },
  });
  expect(await content.searchReferences(elsewhere)).toEqual({ ok: true, value: [] });
  expect(await content.searchReferences({ ...search, workspaceId: "None" })).toEqual({
    ok: false,
    error: "invalid",
  });

  // The active workspace is meant when none is named.
  const resolved = await content.resolveReference(target);
  expect(resolved).toMatchObject({ value: { state: "ready", boundPageId: "bound" } });
  expect(resolved).toHaveProperty("value.body", expect.stringContaining(`: ${name}`));
  // Only Memo links to the client. The page bound to the record isn't counted among its backlinks.
  expect(await content.backlinks(target)).toMatchObject({
    value: { items: [{ title: "Memo", workspaceName: "Trips", ordinal: 0 }], incomplete: false },
  });
  expect(await content.resolveReference(target, plain.id)).toEqual({
    ok: true,
    value: { state: "unavailable" },
  });
  // Without a connection the list may lack something, so it is empty and marked incomplete.
  expect(await content.backlinks(target, plain.id)).toEqual({
    ok: true,
    value: { items: [], incomplete: true },
  });
  // A malformed reference is answered differently: resolution reports a state that can be shown,
  // backlinks fail.
  expect(await content.resolveReference({} as never)).toEqual({ ok: true, value: { state: "unavailable" } });
  expect(await content.backlinks({} as never)).toEqual({ ok: false, error: "invalid" });
});

it("keeps the name of a record during an outage, and only where it may still be read", async () => {
  freshHome();
  const service = await startHostedService();
  const { bridge, shell } = await startHost();
  const { content, zol, workspace } = bridge;
  const [trips, other] = [
    await workspace.create("Trips", tempDir()),
    await workspace.create("Other", tempDir()),
  ];
  const target = zolContentReference(service.reference("client", "client-rivera"));
  const connect = async (id: string) => {
    shell.dialogs.open.mockResolvedValueOnce([service.credentialFile]);
    await zol.connect(id);
  };
  // Reduces a reply to one word to compare: the title if the record is ready, otherwise the state,
  // or `false` if the call failed.
  const resolve = async (id: string) => {
    const reply = await content.resolveReference(target, id);
    return reply.ok && (reply.value.state === "ready" ? reply.value.title : reply.value.state);
  };
  for (const { id } of [trips, other]) {
    await content.command(id, { type: "initialize", starter: "blank" });
    await connect(id);
  }
  expect(await resolve(trips.id)).toBe("Rivera family");
  await service.record("client", "client-rivera", { name: "Rivera and Sons" });
  expect(await resolve(trips.id)).toBe("Rivera and Sons");

  await service.kill();
  // Trips has read the record and keeps its latest name. Other is connected as well but has never
  // asked, so it has nothing to show: what one workspace has read isn't lent to another.
  expect([await resolve(trips.id), await resolve(other.id)]).toEqual(["Rivera and Sons", "unavailable"]);
  // Disconnecting takes the kept name away, though the service is still down and has refused
  // nothing.
  await zol.disconnect(trips.id);
  expect(await resolve(trips.id)).toBe("unavailable");

  await service.restart();
  // Other reads the record for the first time, so from here on it has a name to keep.
  expect(await resolve(other.id)).toBe("Rivera and Sons");
  await service.fault({ path: "/read", mode: "refuse", status: 401 });
  expect(await resolve(other.id)).toBe("unavailable");
  // An outage alone would bring the kept name back, as it did for Trips. That it stays away shows
  // that the 401 removed the name and didn't just hide it for one reply.
  await service.kill();
  expect(await resolve(other.id)).toBe("unavailable");
});

it("leads from a workspace to its own pages, also when another one has the same folder", async () => {
  freshHome();
  const { bridge } = await startHost();
  const { content, workspace } = bridge;
  const first = await workspace.create("First", tempDir());
  const second = await workspace.create("Second", tempDir());
  // Both workspaces now have one folder, so the page created through the first is also a page of
  // the second.
  await workspace.changePath(second.id, first.path);
  await content.command(first.id, { type: "initialize", starter: "blank" });
  await content.command(first.id, createPage("plan", { title: "Plan" }));

  for (const { id, name } of [first, second]) {
    for (const scope of ["workspace", "all"] as const) {
      const found = await content.searchReferences({ workspaceId: id, scope, query: "plan" });
      // Exactly one result, even with scope "all", where the shared folder could yield the page
      // twice. It bears the name of the workspace that asked.
      expect(found).toMatchObject({ ok: true, value: [{ label: "Plan", workspaceName: name }] });
      const reference = found.ok && found.value[0]!.reference;
      expect(await content.resolveReference(reference as ContentReference, id)).toMatchObject({
        value: { state: "ready", workspaceId: id, workspaceName: name },
      });
    }
  }
});
