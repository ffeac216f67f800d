/*
 * Checks the limits and abilities of a page in its window: where its links lead, which keys the
 * menu gets, when a context menu appears, and what it learns of files, permissions and downloads.
 * Apart from the link test, the tests share one app and thus also its menu and body, which stay
 * until a later test replaces them. Its event list is emptied before each test, so that a test can
 * compare the whole list.
 */
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { beforeAll, beforeEach, describe, expect, it } from "vitest";
import { type BareApp, launchBareApp } from "./bare-app";

const programs = tempDir("bin");
let app: BareApp;

beforeAll(async () => {
  // The folder is still empty at this point. As it leads the PATH, the zenity that the download
  // test puts there is found before an installed one.
  app = await launchBareApp({ env: { PATH: `${programs}:${process.env.PATH}` } });
});
// Empties the array in place, since a new array wouldn't reach code that holds this one. void
// keeps the removed entries from being returned.
beforeEach(() => app.inHost(({ events }) => void events.splice(0)));

describe("the page in its window", () => {
  it("opens no window and leaves for no other page", async () => {
    // Its own window: Playwright waits for ever for a navigation that was refused.
    const app = await launchBareApp();
    await app.setBody(`<a href="https://a.example/" target="_blank">blank</a> <a href="https://b.example/">plain</a>
      <a href="notes.md">relative</a>
      <svg><a href="https://e.example/" target="_blank"><text y="20">drawn</text></a></svg>`);
    const click = (text: string, options = {}) =>
      app.page.getByText(text).click({ noWaitAfter: true, ...options });
    await click("blank");
    await click("plain");
    await click("plain", { button: "middle" });
    await click("drawn");
    await click("relative");
    await app.page.evaluate(() => {
      location.href = "https://c.example/";
    });
    expect(await app.page.evaluate(() => window.open("https://d.example/"))).toBeNull();

    // In the order of the actions, with window.open last. "plain" is clicked twice, with the left
    // and the middle button, yet b appears once. The relative link and the assignment to location
    // leave no entry.
    const opened = ["a", "b", "e", "d"].map((name) => `open https://${name}.example/`);
    await expect.poll(app.events).toEqual(opened);
    // The page is still the same one. An SVG link doesn't count among document.links, so the four
    // links make 3.
    expect(await app.page.evaluate(() => document.links.length)).toBe(3);
    expect(app.page.context().pages()).toHaveLength(1);
  });

  it("gives the menu the keys that the page leaves alone, even stopped ones", async () => {
    await app.inHost(({ shell, note }) => {
      const items = ["O", "R", "Shift+N"].map((key) => ({
        label: "",
        accelerator: `CmdOrCtrl+${key}`,
        click: () => note(key),
      }));
      shell.windows.setMenu([{ label: "", items }]);
    });
    await app.setBody(`<input>`);
    await app.page.locator("input").evaluate((input: HTMLInputElement) => {
      // The r is stopped and prevented, the o only stopped, the N neither. Just preventDefault
      // says that the page has used a key, so the menu gets the o and the N but not the r,
      // although r is pressed first.
      input.onkeydown = (event) => {
        if (event.key !== "N") event.stopPropagation();
        if (event.key === "r") event.preventDefault();
      };
    });
    for (const key of ["Control+r", "Control+o", "Control+Shift+N"])
      await app.page.locator("input").press(key);
    await expect.poll(app.events).toEqual(["O", "Shift+N"]);
  });

  it("shows the browser's context menu only where the user can type", async () => {
    await app.setBody(
      `<input> <p contenteditable><b>rich</b></p> <input readonly> <input type="checkbox"> <i>plain</i>`,
    );
    // dispatchEvent returns false when a listener has prevented the default, so true stands for
    // the browser's menu. The results follow the document: text input and rich text can be typed
    // in, the read-only input, the checkbox and the plain text can't.
    const shown = await app.page.evaluate(() =>
      [...document.querySelectorAll("input, b, i")].map((target) =>
        target.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true })),
      ),
    );
    expect(shown).toEqual([true, true, false, false, false]);
  });

  it("knows the paths of dropped files and folders at once", async () => {
    const folder = tempDir();
    const files = [join(folder, "a b.txt"), join(folder, "sub")];
    writeFileSync(files[0]!, "");
    mkdirSync(files[1]!);
    const drops = await app.page.evaluateHandle(() => {
      const seen: unknown[] = [];
      // Without this the browser refuses the drop and no drop event comes.
      addEventListener("dragover", (event) => event.preventDefault());
      addEventListener("drop", ({ dataTransfer, clientX }) => {
        // The items can be read only while the event is being handled, so the path has to be there
        // without waiting.
        for (const item of dataTransfer!.items) {
          seen.push([
            oruDesktop.system.getPathForFile(item.getAsFile()!),
            item.webkitGetAsEntry()!.isDirectory,
            clientX,
          ]);
        }
      });
      return seen;
    });
    // A script in the page can't make a drag that carries files from the disk. Through the
    // protocol the browser builds one, given the three steps in their natural order.
    const session = await app.page.context().newCDPSession(app.page);
    for (const type of ["dragEnter", "dragOver", "drop"] as const) {
      await session.send("Input.dispatchDragEvent", {
        type,
        x: 300,
        y: 300,
        data: { items: [], files, dragOperationsMask: 1 },
      });
    }
    await expect
      .poll(() => drops.jsonValue())
      .toEqual([
        [files[0], false, 300],
        [files[1], true, 300],
      ]);
    // A file that the page itself has made lies nowhere on the disk, which gives an empty path and
    // no error.
    expect(await app.page.evaluate(() => oruDesktop.system.getPathForFile(new File([], "made")))).toBe("");
  });

  it("knows the path of a picked file", async () => {
    const file = join(tempDir(), "picked.txt");
    writeFileSync(file, "");
    await app.setBody(`<input type="file">`);
    await app.page.locator("input").evaluate((input: HTMLInputElement) => {
      // Puts the path into the otherwise textless body, where the test can read it.
      input.onchange = () => input.after(oruDesktop.system.getPathForFile(input.files![0]!));
    });
    const session = await app.page.context().newCDPSession(app.page);
    const { result } = await session.send("Runtime.evaluate", {
      expression: `document.querySelector("input")`,
    });
    await session.send("DOM.setFileInputFiles", { objectId: result.objectId, files: [file] });
    await expect.poll(() => app.page.textContent("body")).toBe(file);
  });

  // Neither group may come out as "prompt": the first three are granted without asking, the last
  // two denied without asking.
  it("has the listed permissions and no others", async () => {
    const names = [
      "microphone",
      "clipboard-read",
      "notifications",
      "camera",
      "geolocation",
    ] as PermissionName[];
    const states = await app.page.evaluate(
      (all) => Promise.all(all.map(async (name) => (await navigator.permissions.query({ name })).state)),
      names,
    );
    expect(states).toEqual(["granted", "granted", "granted", "denied", "denied"]);
  });

  it("saves a download where the save dialog says", async () => {
    const target = join(tempDir(), "chosen.md");
    // Like the real program, it prints the chosen path and a line break, and the host has to save
    // to exactly that path.
    const zenity = standInProgram(programs, "zenity", { stdout: `${target}\n` });
    await app.page.evaluate(() => {
      const href = URL.createObjectURL(new Blob(["# Hello"], { type: "text/markdown" }));
      Object.assign(document.createElement("a"), { href, download: "message.md" }).click();
    });
    // Until the file exists the read throws, which the poll takes as one more failed try.
    await expect.poll(() => readFileSync(target, "utf8")).toBe("# Hello");
    expect(zenity.calls().flat().join(" ")).toContain("/message.md");
    // The click on the blob link was handled as a download and not as a link to open elsewhere.
    expect(await app.events()).toEqual([]);
  });
});
