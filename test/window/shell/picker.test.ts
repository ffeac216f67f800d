/*
 * Operates the dialogs that the shell shows in browser windows of its own, which it falls back to
 * here because the PATH is an empty folder. A test asks the host for a dialog without awaiting the
 * answer, finds the dialog's page with nextDialog, presses its buttons and only then awaits.
 * Awaiting sooner would hang, as the answer depends on those presses. The tests share one app, one
 * folder of files and the set of profiles already seen.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { attachToPage } from "@test/support/attach";
import { canShowWindows } from "@test/support/display";
import { processesNaming } from "@test/support/processes";
import { tempDir } from "@test/support/sandbox";
import { beforeAll, describe, expect, it, vi } from "vitest";
import { type BareApp, launchBareApp } from "./bare-app";

/** Of the user that owns no files. */
const NOBODY = 65_534;
const NO_PROGRAMS = { PATH: tempDir("bin") };

it("fails to show a dialog without a program and without a display", async () => {
  const app = await launchBareApp({ env: NO_PROGRAMS });
  // With neither a program nor a screen nobody could ever answer, so the call has to reject and
  // not wait.
  await expect(app.inHost(({ shell }) => shell.dialogs.open({ kind: "folder" }))).rejects.toThrow(
    "without a display",
  );
});

describe.skipIf(!canShowWindows)("our own dialogs", () => {
  // Becomes the app's TMPDIR, so only profiles of this app turn up in the search for a dialog.
  const temporary = tempDir("tmp");
  const folder = tempDir("pick");
  // Holds markup, both kinds of quotes and an ampersand. Put into the dialog's page unescaped, it
  // would no longer read like this.
  const oddName = `<b>"a" & 'b'.png`;
  const seen = new Set<string>();
  let app: BareApp;

  beforeAll(async () => {
    mkdirSync(join(folder, "sub #1"));
    for (const name of [oddName, "c.PNG", "notes.md"]) writeFileSync(join(folder, name), "");
    app = await launchBareApp({ display: true, env: { ...NO_PROGRAMS, TMPDIR: temporary } });
  });

  // Takes a profile folder that isn't in seen as the sign of a new dialog and attaches to the page
  // behind it. The name is recorded at once, so a folder that outlives its dialog isn't taken for
  // the next one.
  async function nextDialog() {
    const isNew = (name: string) => name.startsWith("morlex-oru-dialog-") && !seen.has(name);
    const profile = await vi.waitUntil(() => readdirSync(temporary).find(isNew), { timeout: 15_000 });
    seen.add(profile);
    const page = await attachToPage(join(temporary, profile));
    return Object.assign(page, {
      // The last press closes the window under Playwright's hands.
      finish: (name: string) =>
        page
          .getByRole("button", { name, exact: true })
          .click()
          .catch(() => {}),
    });
  }

  it("picks a folder", async () => {
    const answer = app.inHost(
      ({ shell }, defaultPath) => shell.dialogs.open({ kind: "folder", defaultPath }),
      folder,
    );
    const dialog = await nextDialog();
    await dialog.getByRole("link", { name: "sub #1" }).click();
    // An unencoded # would cut the address off after "sub ", so the full path here shows that the
    // link was built correctly.
    await expect.poll(() => dialog.getByLabel("Location").inputValue()).toBe(join(folder, "sub #1"));
    // The folder is empty but can itself be chosen, so the hint would be wrong.
    expect(await dialog.getByText("Nothing to choose here.").count()).toBe(0);
    await dialog.finish("Choose");
    expect(await answer).toEqual([join(folder, "sub #1")]);
  });

  it("picks several of the files that the filters offer", async () => {
    const filters = [{ name: "Images", extensions: ["png"] }];
    const answer = app.inHost(({ shell }, options) => shell.dialogs.open({ kind: "files", ...options }), {
      defaultPath: folder,
      filters,
    });
    const dialog = await nextDialog();
    // all() doesn't wait for elements, so the list has to be there before the boxes are collected.
    await dialog.getByText(oddName).waitFor();
    for (const box of await dialog.getByRole("checkbox").all()) await box.check();
    await dialog.finish("Choose");
    // Every box was ticked, so the absence of notes.md shows that it wasn't offered. The filter's
    // "png" has to match c.PNG too.
    expect(await answer).toEqual([join(folder, oddName), join(folder, "c.PNG")]);
  });

  it.skipIf(process.getuid?.() !== 0)("answers no other user of the computer", async () => {
    const answer = app.inHost(
      ({ shell }, path) => shell.dialogs.open({ kind: "files", defaultPath: path }),
      folder,
    );
    const dialog = await nextDialog();
    await dialog.getByText("notes.md").waitFor();
    // The newest entry in seen is this dialog's profile. It leads to the browser's command line,
    // which also holds the port of the proxy that serves the page.
    const browser = processesNaming(`--user-data-dir=${join(temporary, [...seen].at(-1)!)}`);
    const port = /--proxy-server=\S*:(\d+)/.exec(browser.join("\n"))?.[1];
    const request = `require("http").get({ port: ${port}, path: "${dialog.url()}" }, (reply) => console.log(reply.resume().statusCode))`;
    // Only root may start a process as another user, hence the skip above. The working folder is /
    // because the other user may not be allowed into the current one.
    const ask = (uid: number) =>
      execFileSync(process.execPath, ["-e", request], { uid, cwd: "/", encoding: "utf8" });
    // The same request to the same port, and only the user differs.
    expect([ask(NOBODY), ask(0)].map(Number)).toEqual([404, 200]);
    await dialog.finish("Cancel");
    await answer;
  });

  it("asks before a save replaces a file", async () => {
    const defaultPath = join(folder, "notes.md");
    const answer = app.inHost(({ shell }, path) => shell.dialogs.save({ defaultPath: path }), defaultPath);
    const dialog = await nextDialog();
    await dialog.getByRole("button", { name: "Save" }).click();
    await dialog.getByText("notes.md already exists").waitFor();
    // The rest of a double click on "Save" is no answer.
    await dialog.getByRole("button", { name: "Replace" }).hover();
    // A clickCount of 2 marks the press as the second half of a double click. If it counted, the
    // file would be replaced and there would be no "Cancel" left to press.
    await dialog.mouse.down({ clickCount: 2 });
    await dialog.mouse.up({ clickCount: 2 });
    await dialog.getByRole("button", { name: "Cancel" }).click();
    await dialog.getByRole("button", { name: "Save" }).click();
    await dialog.finish("Replace");
    expect(await answer).toBe(defaultPath);
  });

  it("answers a warning with no unless its own button is pressed", async () => {
    const ask = () =>
      app.inHost(({ shell }) =>
        shell.dialogs.confirmWarning({
          title: "Unsaved",
          message: "Discard?",
          confirmLabel: "Discard",
          cancelLabel: "Keep",
        }),
      );
    const closed = ask();
    await (await nextDialog()).getByText("Discard?").waitFor();
    // wmctrl finds the window by its title, so the title has to be there before the close is sent.
    await expect.poll(app.display!.titles).toContain("Unsaved");
    await app.display!.run("wmctrl", "-c", "Unsaved");
    expect(await closed).toBe(false);

    const confirmed = ask();
    await (await nextDialog()).finish("Discard");
    expect(await confirmed).toBe(true);
  });
});
