import { once } from "node:events";
import { writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { HTML_PREVIEW_PARTITION } from "@shared/shell/preview-element";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { messageId } from "@test/support/comms";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, onTestFinished, test } from "vitest";
import { findMail } from "../../stand-ins/comms/mails.mjs";
import { openComms } from "./open-comms";

/**
 * The path whose requests are made to fail. With a star after it, the paths that begin with it are
 * covered as well.
 */
const DRAFTS = "/api/v2/private/mailboxes/mailbox-work/drafts";

test.runIf(canHaveKeyring)(
  "a reply is kept as one draft, through a lost answer, a changed mind and an outage",
  async () => {
    const { page, main, comms, service, results, openSection, pageErrors } = await openComms();
    const button = (name: string | RegExp) => main.getByRole("button", { name });
    const reply = main.getByRole("region", { name: "Reply draft" });
    const body = reply.getByRole("textbox", { name: "Reply draft body" });
    // Exact, because "saved on this computer" also ends the longer offline message, which must not
    // pass for the status.
    const status = (text: string) => reply.getByRole("status").getByText(text, { exact: true }).waitFor();
    // Each draft becomes its text followed by its recipients. Comparing the whole list also shows
    // that no second draft has come into being.
    const drafts = async () => (await service.state()).drafts.map(({ bodyText, to }) => [bodyText, ...to]);

    await openSection("Conversations");
    // Where Ben stands depends on whether the first refresh, which brings a message of his, is over.
    await results.getByRole("button", { name: "Dunn Family" }).focus();
    await page.keyboard.press("ArrowDown");
    await page.keyboard.press("Enter");
    await body.fill("Please do.");
    // The draft is stored but the answer is lost. The page must find the stored one, as a plain
    // second attempt would leave two.
    await service.fault({ path: DRAFTS, method: "POST", mode: "drop-after" });
    await button("Save to Gmail Drafts").press("Enter");
    await status("Saved in Gmail Drafts");
    expect(await drafts()).toEqual([["Please do.", "ada@example.test"]]);

    await body.fill("Please do. Thank you!");
    await status("Saved on this computer");
    const newest = button("Ada Moreau <ada@example.test>").last();
    // Closing the message removes the field, and the wait makes sure of that. What stands there
    // after the second click comes from what was kept and not from the old field.
    async function reopen() {
      await newest.click();
      await body.waitFor({ state: "detached" });
      await newest.click();
    }
    await service.kill();
    await reopen();
    await reply.getByText("Morlex is offline. Your reply remains saved on this computer.").waitFor();
    expect(await body.inputValue()).toBe("Please do. Thank you!");
    await body.fill("Please do. Thanks!");
    await service.restart();
    // Retrying only restores the connection. The text goes to the service with the next press of
    // "Save to Gmail Drafts".
    await button("Retry").press("Enter");
    await status("Saved on this computer");
    await button("Save to Gmail Drafts").click();
    await status("Saved in Gmail Drafts");
    expect(await drafts()).toEqual([["Please do. Thanks!", "ada@example.test"]]);

    await body.fill("Please do. Thank you!");
    // Names the current revision, so the service takes this change. The open reply still builds on
    // the revision before it, and that makes the conflict.
    const { draftId, revision, ...draft } = (await service.state()).drafts[0]!;
    const changed = { ...draft, draftId, expectedRevision: revision, bodyText: "Written in Gmail." };
    await page.evaluate(
      (fields) => oruDesktop.comms.request({ kind: "privateDraftSave", ...fields }),
      changed,
    );
    await reopen();
    await status("Conflict with Gmail draft");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await button("Keep my text").press("Enter");
    await status("Saved on this computer");
    await button("Save to Gmail Drafts").click();
    await status("Saved in Gmail Drafts");
    expect(await drafts()).toEqual([["Please do. Thank you!", "ada@example.test"]]);

    await body.fill("Please do. Thanks!");
    await service.revoke();
    await button("Save to Gmail Drafts").click();
    await reply.getByRole("button", { name: "Sign in again" }).click();
    const signIns = async () => (await service.state()).signIns;
    // The request for a new sign-in reaches the service some time after the click, so its code is
    // read only once the newest one is open.
    await expect.poll(async () => (await signIns()).at(-1)?.decision).toBe("open");
    await service.approve((await signIns()).at(-1)!.userCode, "personal");
    await status("Saved on this computer");
    await button("Save to Gmail Drafts").click();
    await status("Saved in Gmail Drafts");
    expect(await drafts()).toEqual([["Please do. Thanks!", "ada@example.test"]]);

    await button(/^Carla/)
      .first()
      .click();
    await body.fill("No.");
    // No request for drafts gets through, neither the save nor a look at what became of it, and 50
    // times outlasts repeated attempts. The result therefore stays uncertain.
    await service.fault({ path: `${DRAFTS}*`, mode: "drop-before", times: 50 });
    await button("Save to Gmail Drafts").click();
    await status("Gmail save result uncertain");
    // Saving again could make a second draft, so it is barred until the user says that there is
    // none.
    expect(await button("Save to Gmail Drafts").isEnabled()).toBe(false);
    await button("I checked Gmail: no draft there").press("Enter");
    await status("Saved on this computer");
    expect(await drafts()).toHaveLength(1);

    await button("Add a task from this conversation").click();
    await page.keyboard.type("Book the rooms");
    await page.keyboard.press("Enter");
    await button("Add a task from this conversation").waitFor();
    // The form is gone after Enter, and the focus must return to the button that opened it.
    await expect
      .poll(() => page.evaluate(() => document.activeElement?.textContent))
      .toBe("Add a task from this conversation");
    expect(comms.runs().map(({ args }) => args.join(" "))).toContainEqual(
      expect.stringMatching(/^action-create .*Book the rooms/),
    );
    expect(pageErrors).toEqual([]);
  },
);

test.runIf(canHaveKeyring)(
  "a hostile mail runs nothing and reaches nobody, even beside a trusted preview",
  async () => {
    // Collects the path of each request that reaches the server, in order of arrival.
    const asked: string[] = [];
    const server = createServer(({ url }, response) => {
      asked.push(url!);
      response.setHeader("content-type", "text/html").end("outside");
    });
    onTestFinished(() => void server.close());
    // Port 0 lets the system pick a free one, which can be read from address() only after
    // "listening".
    await once(server.listen(0, "127.0.0.1"), "listening");
    const site = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

    const { page, main, comms, results, openSection } = await openComms();
    const mail = findMail({ userId: "me", id: "source-m10", format: "full" })!;
    const html = Buffer.from(mail.payload.parts[1]!.body.data!, "base64url").toString();
    // Points the mail's tracker at the local server, so that a request made by the mail would show
    // up in the list.
    const body_html = html.replaceAll("https://tracker.example.test", site);
    comms.answer("email-read", { stdout: { schema_version: 2, operation: "email_message", body_html } });

    // While it shows, the browser may reach the network.
    const folder = await page.evaluate(async () => (await oruDesktop.workspace.getActive())!.path);
    writeFileSync(join(folder, "trusted.html"), `<img src="${site}/own">`);
    // Trusts the workspace and puts a preview of the page written above into the window. Its image
    // is a request that is meant to succeed.
    await page.evaluate(
      async ([partition, src]) => {
        await oruDesktop.permissionRules.setWorkspaceTrust(true);
        const preview = document.createElement("oru-preview");
        preview.setAttribute("partition", partition!);
        preview.setAttribute("src", src!);
        document.body.append(preview);
      },
      [HTML_PREVIEW_PARTITION, pathToFileURL(join(folder, "trusted.html")).href],
    );
    // Shows that the network is open and the server can be reached. Without this, silence from the
    // mail would prove nothing.
    await expect.poll(() => asked).toEqual(["/own"]);

    await openSection("Conversations");
    await results.getByRole("button", { name: "Lisbon in spring" }).click();
    await main
      .getByRole("button", { name: /^Carla/ })
      .last()
      .click();
    // Waits until the mail with the altered body has been asked for, so that the clicks below meet
    // that one.
    await expect.poll(() => comms.runs().at(-1)!.args).toContain(messageId("m10"));
    const title = await page.title();
    const content = main.frameLocator("iframe[title='Email body']");
    const link = content.getByText("Claim your night");
    // The links are tried with a click, a click with Control and the keyboard. noWaitAfter keeps
    // the test from waiting for a navigation that must not come.
    await link.click({ noWaitAfter: true });
    await link.click({ noWaitAfter: true, modifiers: ["Control"] });
    await content.getByText("Sign in again").click({ noWaitAfter: true });
    await content.getByText("Unsubscribe").press("Enter", { noWaitAfter: true });
    // Sent by the test itself as an end mark. A request that the mail had made by then would stand
    // between the two paths.
    await fetch(`${site}/last`);
    expect(asked).toEqual(["/own", "/last"]);
    expect(await link.isVisible()).toBe(true);
    expect(await page.title()).toBe(title);
  },
);
