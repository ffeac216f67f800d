/*
 * Takes drafted changes through the review dialog: in a signed-in workspace whose answer gets
 * lost, on a local page that moves on meanwhile, and for a message draft. Proposals and drafts are
 * put in through the window's desktop bridge, with no model involved, and reviewOf supplies the
 * handles on the dialog. A workspace must be active before anything is drafted, and the local
 * tests initialize its content first. After that the status shown in the dialog tells when one
 * step is over and the next may begin.
 */
import type { ProposalInput, ProposedChange } from "@shared/changes/change-proposals";
import type { PageDocument } from "@shared/content/page-document";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { type App, launchApp } from "@test/support/app";
import { canHaveKeyring } from "@test/support/keyring";
import { tempDir } from "@test/support/sandbox";
import { launchSignedIn } from "@test/support/signed-in-app";
import { expect, test } from "vitest";

/**
 * The id doubles as the title, so a test finds a group's checkbox by the name that dependsOn uses.
 */
const group = (id: string, dependsOn: string[], ...changes: ProposedChange[]) => ({
  id,
  title: id,
  dependsOn,
  changes,
});

function reviewOf({ page }: App) {
  const dialog = page.getByRole("dialog");
  return {
    dialog,
    // Matches a part of the status without regard to case: “Drafted” is also met by “Drafted ·
    // Revision 2”.
    status: (text: string) => dialog.getByRole("status").filter({ hasText: text }).waitFor(),
    press: (name: string) => dialog.getByRole("button", { name }).press("Enter"),
    /** As the assistant does. */
    propose: (input: ProposalInput) =>
      page.evaluate(async (proposal) => {
        const workspace = await oruDesktop.workspace.getActive();
        const reply = await oruDesktop.changes.prepare(workspace!.id, proposal);
        // A refused proposal comes back as a reply, not as an exception. Throwing makes evaluate
        // reject, so the test ends here and not at a dialog that stays empty.
        if (!reply.ok) throw new Error(reply.error);
      }, input),
    openWork: () => page.locator("[data-sidebar]").getByRole("button", { name: "Work", exact: true }).click(),
  };
}

/**
 * Waits for the workspace's name in the sidebar, because the helpers take the active workspace for
 * granted.
 */
async function openLocal() {
  const app = await launchApp({ workspace: tempDir("harbour") });
  await app.page.locator("[data-sidebar]").getByText("harbour").waitFor();
  return app;
}

test.runIf(canHaveKeyring)(
  "approved changes are written once though the answer is lost, and can be undone",
  async () => {
    const app = await launchSignedIn("travel");
    const { page, pageErrors, service } = app;
    await page.locator("[data-sidebar]").getByText("Example Travel").waitFor();
    const { dialog, status, press, propose, openWork } = reviewOf(app);
    // Asks the service and not the window, so it tells what was really written. Without the record
    // it gives undefined.
    const nameOfClient = async () =>
      (await service.state()).records.find(({ id }) => id === "client-rivera")?.values.name;
    const reference = service.reference("client", "client-rivera");
    // The groups form a chain: Remind needs Tell, and Tell needs Rename. With one change in each,
    // the review counts three items.
    await propose({
      title: "One more night",
      groups: [
        group("Rename", [], {
          kind: "record",
          id: "a",
          action: "update",
          reference,
          values: { name: "Rivera and Sons" },
        }),
        group("Tell", ["Rename"], { kind: "page", id: "b", action: "create", title: "What changed" }),
        group("Remind", ["Tell"], { kind: "page", id: "c", action: "create", title: "Reminder" }),
      ],
    });

    await openWork();
    await page.getByText("Other change proposals").click();
    await page.getByRole("button", { name: "Review 3 changed items" }).press("Enter");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await dialog.getByRole("checkbox", { name: "Tell" }).press("Space");
    // Leaving out Tell takes Remind along, which depends on it, while Rename needs neither and can
    // still be approved.
    expect(await dialog.getByRole("checkbox", { name: "Remind" }).isChecked()).toBe(false);
    // After a look at the trip itself, what was left out stays out.
    await page.keyboard.press("Escape");
    await page.reload();
    await openWork();
    await page.getByText("Other change proposals").click();
    await page.getByRole("button", { name: "Review 3 changed items" }).press("Enter");
    expect(await dialog.getByRole("checkbox", { name: "Tell" }).isChecked()).toBe(false);
    // Has to be set before the approval. The service carries the request out but its answer is
    // dropped, so the window can't know how it ended.
    await service.fault({ mode: "drop-after", path: "/changes/apply" });
    await press("Approve and apply selected");
    // Neither applied nor failed would be true here as far as the window can tell.
    await status("Unresolved");
    expect(await dialog.getByRole("alert").isVisible()).toBe(true);
    await press("Check status and retry approved requests");
    // Of the three groups Rename alone was approved, so even a full success is a partial one.
    await status("Partially applied");
    await dialog.getByText("Confirmed committed: Business records").waitFor();
    expect(await nameOfClient()).toBe("Rivera and Sons");
    const applied = (await service.log()).filter(({ path }) => path.endsWith("/changes/apply"));
    // One request after both the approval and the retry: the second button found out about the
    // first write instead of repeating it.
    expect(applied).toHaveLength(1);

    // The button that approves the undo comes under the pointer.
    await dialog.getByRole("button", { name: "Draft undo for review" }).dblclick();
    await dialog.getByRole("heading", { name: "Undo: One more night" }).waitFor();
    // The undo is a proposal of its own. Had the second click approved it, the name would already
    // be “Rivera family” again, so the record is checked before the approval as well as after it.
    await status("Drafted");
    expect(await nameOfClient()).toBe("Rivera and Sons");
    await press("Approve and apply selected");
    await status("Applied");
    expect(await nameOfClient()).toBe("Rivera family");
    await page.keyboard.press("Escape");
    await dialog.waitFor({ state: "detached" });
    expect(pageErrors).toEqual([]);
  },
);

test("a proposal that was overtaken is reviewed anew, and shows its ticks and where its links lead", async () => {
  const app = await openLocal();
  const { page, pageErrors } = app;
  const { dialog, status, press, propose, openWork } = reviewOf(app);
  // Both states keep the block id ferry, so the review can set them against each other as one
  // block that changed.
  const task = (checked: boolean): PageDocument[number] => ({
    id: "ferry",
    type: "checkListItem",
    props: { checked },
    content: [{ type: "text", text: "Book the ferry", styles: {} }],
    children: [],
  });
  // The first call creates the page with the unticked task, a later one saves it under a new
  // title. That second write is what overtakes the proposal.
  const savePage = (newTitle: string) =>
    page.evaluate(
      async ({ title, begun }) => {
        const workspace = await oruDesktop.workspace.getActive();
        const { get, command } = oruDesktop.content;
        const reply = await get(workspace!.id);
        const pico = reply.ok && reply.value.pages.find(({ id }) => id === "pico");
        // Also reached when the content couldn't be read, since pico is false then.
        if (!pico)
          return command(workspace!.id, {
            type: "create-page",
            id: "pico",
            parentId: null,
            title,
            body: "",
            document: begun,
          });
        // Everything but the title goes back as it was read, together with the revision just seen,
        // so this save itself meets no conflict.
        const { id, revision: expectedRevision, body, document, blocks } = pico;
        return command(workspace!.id, {
          type: "save-page",
          id,
          expectedRevision,
          title,
          body,
          document,
          blocks,
        });
      },
      { title: newTitle, begun: [task(false)] },
    );
  await page.evaluate(async () => {
    const workspace = await oruDesktop.workspace.getActive();
    await oruDesktop.content.command(workspace!.id, { type: "initialize", starter: "blank" });
  });
  await savePage("Two days on Pico");
  const text = { type: "text", text: "the deposit", styles: {} } as const;
  // Against the saved page this ticks the task and adds a paragraph with a link, one change of
  // each kind that the review has to put into words.
  const document: PageDocument = [
    task(true),
    {
      id: "a",
      type: "paragraph",
      props: {},
      content: [{ type: "link", href: "https://bank.example/", content: [text] }],
      children: [],
    },
  ];
  await propose({
    title: "Deposit",
    groups: [group("Link", [], { kind: "page", id: "a", action: "update", pageId: "pico", document })],
  });

  await openWork();
  await page.getByRole("button", { name: "Review 1 changed item" }).click();
  // The target is written out after the link's text, so whoever approves can see where it leads.
  await dialog.getByText("the deposit (https://bank.example/)").waitFor();
  // Text and state are separate elements with no space between them, so they run together here.
  await dialog.getByText("Book the ferryNot ticked").waitFor();
  await dialog.getByText("Book the ferryTicked").waitFor();
  // Saved behind the open dialog: the proposal still rests on the page as it was before, and
  // approving it must not overwrite the new title.
  await savePage("Three days on Pico");
  await press("Approve and apply selected");
  await status("Conflicted");
  await press("Refresh proposal for new review");
  // Refreshing approves nothing. It makes a second revision, based on the page with its new title,
  // which has to be approved again.
  await status("Drafted · Revision 2");
  await dialog.getByRole("heading", { name: "Three days on Pico" }).waitFor();
  await press("Approve and apply selected");
  await status("Applied");
  expect(pageErrors).toEqual([]);
});

test("a drafted message is corrected, saved and marked as ready", async () => {
  const app = await openLocal();
  const { page, pageErrors } = app;
  const { dialog, status, press, openWork } = reviewOf(app);
  await page.evaluate(async () => {
    const workspace = await oruDesktop.workspace.getActive();
    await oruDesktop.content.command(workspace!.id, { type: "initialize", starter: "blank" });
    const draft = { recipients: [], subject: "Your room", body: "Dear Ana", sources: [] };
    await oruDesktop.changes.commsSave(workspace!.id, draft);
  });
  // A locator is looked up at each use, so this one serves for the disabled button and later for
  // the enabled one.
  const ready = dialog.getByRole("button", { name: "Ready to send" });

  await openWork();
  await page.getByRole("button", { name: "Comms drafts" }).click();
  await page.getByRole("button", { name: "Review draft" }).click();
  // The draft was saved without recipients, and so it can't be marked as ready yet.
  expect(await ready.isDisabled()).toBe(true);
  const recipients = dialog.getByRole("textbox", { name: /^Recipients/ });
  // A doubled comma, a semicolon and stray spaces: the three addresses must come back separated by
  // a comma and a space, with no empty entry between them.
  await recipients.fill("ana@example.com,, rui@example.com ; eva@example.com");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await press("Save as draft");
  // The field is read after the new revision shows, as before that it could still hold what was
  // typed.
  await status("Revision 2");
  expect(await recipients.inputValue()).toBe("ana@example.com, rui@example.com, eva@example.com");
  await ready.press("Enter");
  await dialog.getByText("Ready to send — awaiting delivery integration").waitFor();
  await page.keyboard.press("Escape");
  // With the dialog closed, the list of drafts has to show the new state as well.
  await page.getByText("Ready to send — awaiting delivery integration").waitFor();
  expect(pageErrors).toEqual([]);
});
