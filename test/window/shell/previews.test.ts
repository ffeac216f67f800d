/*
 * Shows local HTML and PDF files in preview elements and checks what they can load, run and reach.
 * A small server plays the network outside and writes what arrives into asked, so an empty list
 * means that nothing got out. The tests call attach to set the trust and put a new element into
 * the page, get its frame from frameAt and act inside it. They share the app, the folder and the
 * list, and some change the files or the trust along the way.
 */
import { once } from "node:events";
import { mkdirSync, symlinkSync, writeFileSync } from "node:fs";
import { createServer, request as httpRequest, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { basename, join } from "node:path";
import { pathToFileURL } from "node:url";
import { HTML_PREVIEW_PARTITION, PDF_PREVIEW_PARTITION } from "@shared/shell/preview-element";
import { commandLineOf, descendantsOf } from "@test/support/processes";
import { tempDir } from "@test/support/sandbox";
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from "vitest";
import { WebSocketServer } from "ws";
import { type BareApp, launchBareApp } from "./bare-app";

/** One page that is one link. */
const pdfLinkingTo = (url: string) => `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 600 600]/Annots[<</Subtype/Link/Rect[0 0 600 600]/A<</S/URI/URI(${url})>>>>]>>endobj
trailer<</Root 1 0 R>>`;

/**
 * The space, the # and the ü all need encoding in an address, so loading a file from here also
 * tests the conversion between paths and URLs.
 */
const folder = tempDir("a #1 ü");
const asked: string[] = [];
const outside = createServer((request, response) => {
  // Credentials meant for the relay are added to the path. A comparison with plain "/image"
  // therefore also fails if the relay passes them on.
  asked.push(request.url! + (request.headers["proxy-authorization"] ?? ""));
  response.setHeader("content-type", "text/html").end("outside");
}).on("upgrade", (request, socket) => {
  // Node hands upgrades to this listener and not to the one above. Cutting the socket is enough,
  // as the tests need only the fact that it arrived.
  asked.push(request.url!);
  socket.destroy();
});
let site: string;
let app: BareApp;

beforeAll(async () => {
  // Port 0 lets the system pick a free one, which is known only once the server listens. The files
  // below contain the address and so have to be written afterwards.
  await once(outside.listen(0, "127.0.0.1"), "listening");
  site = `http://127.0.0.1:${(outside.address() as AddressInfo).port}`;
  writeFileSync(join(folder, "style.css"), "p { color: rgb(1, 2, 3) }");
  // In latin1 the é is the single byte 0xE9, which isn't valid UTF-8 here. The word comes out
  // right only if the page's own charset is respected.
  writeFileSync(join(folder, "next.html"), Buffer.from(`<meta charset="latin1"><p>next café</p>`, "latin1"));
  writeFileSync(join(folder, "doc.PDF"), pdfLinkingTo(`${site}/from-pdf`));
  // The script replaces "still" with "ran" and the type of the bridge object, so one paragraph
  // tells both whether scripts run and whether they see the bridge: "ran undefined" means yes and
  // no.
  writeFileSync(
    join(folder, "page.html"),
    `<link rel="stylesheet" href="style.css"><p>still</p><img src="${site}/image"><a href="${site}/link">out</a>
    <a href="next.html">on</a><script>document.querySelector("p").textContent = "ran " + typeof oruDesktop</script>`,
  );
  app = await launchBareApp();
  await app.inHost((host, previewRoot) => void Object.assign(host, { previewRoot }), folder);
});
afterAll(() => void outside.close());

/**
 * The old element goes first, so that it doesn't load anything under the new trust or into the
 * emptied list. The new one comes last, when both are ready for it.
 */
async function attach(partition: string, src: string, isTrusted: boolean) {
  await app.setBody("");
  await app.inHost((host, value) => void Object.assign(host, { isTrusted: value }), isTrusted);
  asked.length = 0;
  await app.setBody(`<oru-preview style="display:block;height:500px" partition="${partition}" src="${src}">`);
}

const fileUrl = (name: string) => pathToFileURL(join(folder, name)).href;
/**
 * The first frame whose address contains the part is taken, so the part has to fit only one of
 * them. Without a match within 15 seconds it throws.
 */
const frameAt = (part: string) =>
  vi.waitUntil(() => app.page.frames().find((frame) => frame.url().includes(part)), { timeout: 15_000 });

describe("previews", () => {
  it("untrusted: shows local files, runs no script and reaches no network", async () => {
    await attach(HTML_PREVIEW_PARTITION, fileUrl("page.html"), false);
    const frame = await frameAt("page.html");
    await frame.waitForLoadState();
    // The text shows that the script didn't run, the colour that the style sheet beside the page
    // was loaded all the same.
    expect(await frame.locator("p").evaluate((p) => [p.textContent, getComputedStyle(p).color])).toEqual([
      "still",
      "rgb(1, 2, 3)",
    ]);
    await frame.getByText("out").click({ noWaitAfter: true });
    // A link to a neighbouring file is followed even without trust, unlike the one to the server
    // just before.
    await frame.getByText("on").click();
    await frame.getByText("next café").waitFor();
    expect(asked).toEqual([]);
  });

  it("keeps its files when the browser's network process ends", async () => {
    await attach(HTML_PREVIEW_PARTITION, fileUrl("page.html"), true);
    const frame = await frameAt("page.html");
    await frame.getByText("ran undefined").waitFor();
    // The browser does its networking in a separate process and starts a new one when that dies.
    // The preview's files have to be served through the new one as well.
    const networkProcess = descendantsOf(app.process.pid!).find((pid) =>
      commandLineOf(pid).includes("NetworkService"),
    );
    process.kill(networkProcess!, "SIGKILL");
    // Both outcomes resolve, so a failed load gives the poll a value to compare and try again. The
    // query sets the address apart from that of the sheet already loaded.
    const loadAgain = () =>
      frame.evaluate(
        () =>
          new Promise((resolve) => {
            const style = document.createElement("link");
            style.rel = "stylesheet";
            style.href = "style.css?again";
            style.onload = () => resolve("load");
            style.onerror = () => resolve("error");
            document.head.append(style);
          }),
      );
    await expect.poll(loadAgain).toBe("load");
  });

  it("trusted: runs scripts and reaches the network, but neither the bridge nor other files", async () => {
    await attach(HTML_PREVIEW_PARTITION, fileUrl("page.html"), true);
    const frame = await frameAt("page.html");
    await frame.getByText("ran undefined").waitFor();
    await expect.poll(() => asked).toEqual(["/image"]);
    // The page may use the sheet through its link element, but a script may not read its text. The
    // rejection is turned into a word because it would otherwise fail the evaluate.
    expect(
      await frame.evaluate(() =>
        fetch("style.css").then(
          () => "read",
          () => "refused",
        ),
      ),
    ).toBe("refused");
    await frame.getByText("out").click();
    await expect.poll(() => asked).toContain("/link");
  });

  it("trusted: doesn't let the page's other frames out", async () => {
    await attach(HTML_PREVIEW_PARTITION, fileUrl("next.html"), true);
    await frameAt("next.html");
    // This frame belongs to the page and not to the preview, so the trust given to next.html must
    // not cover it.
    await app.page.evaluate((html) => {
      const frame = document.createElement("iframe");
      frame.sandbox.value = "";
      frame.srcdoc = html;
      document.body.append(frame);
    }, `<a href="${site}/mail">mail</a>`);
    const link = (await frameAt("about:srcdoc")).getByText("mail");
    // Plain click, click with Control, middle click and Enter are separate ways to follow a link,
    // and each of them has to be stopped.
    await link.click({ noWaitAfter: true });
    await link.click({ noWaitAfter: true, modifiers: ["Control"] });
    await link.click({ noWaitAfter: true, button: "middle" });
    await link.press("Enter", { noWaitAfter: true });
    // A preview's own request, which comes after whatever the clicks have caused.
    await (await frameAt("next.html")).evaluate((url) => fetch(url, { mode: "no-cors" }), `${site}/own`);
    // A request caused by one of the clicks would stand before "/own".
    expect(asked).toEqual(["/own"]);
    expect(await link.isVisible()).toBe(true);
  });

  it("gets the files of its workspace, and none from outside", async () => {
    const elsewhere = tempDir();
    writeFileSync(join(elsewhere, "x.js"), `ran.push("outside")`);
    writeFileSync(join(folder, "own.js"), `ran.push("own")`);
    mkdirSync(join(folder, "docs"));
    symlinkSync(elsewhere, join(folder, "docs/out"));
    symlinkSync("../own.js", join(folder, "docs/in.js"));
    const beside = basename(elsewhere);
    // From docs, two steps up lead to the parent of the workspace, where the other folder lies
    // beside it. The first three write those steps plainly, with encoded dots and with encoded
    // slashes; the last goes through the symbolic link.
    const ways = [`../../${beside}`, `%2e%2e/.%2E/${beside}`, `..%2f..%2f${beside}`, "out"];
    const scripts = [...ways.map((way) => `${way}/x.js`), "../own.js", "in.js"];
    writeFileSync(
      join(folder, "docs/deep.html"),
      `<script>ran = []</script>${scripts.map((src) => `<script src="${src}"></script>`).join("")}<p>done`,
    );
    await attach(HTML_PREVIEW_PARTITION, fileUrl("docs/deep.html"), true);
    const frame = await frameAt("deep.html");
    // The scripts hold up the parser, so this paragraph appears only after each of them has been
    // loaded or refused.
    await frame.getByText("done").waitFor();
    // The two entries are ../own.js and in.js, a link whose target stays inside the workspace. A
    // link as such is no reason to refuse a file; where it ends is.
    expect(await frame.evaluate("ran")).toEqual(["own", "own"]);
  });

  it("has the relay to itself", async () => {
    await attach(HTML_PREVIEW_PARTITION, fileUrl("next.html"), true);
    const frame = await frameAt("next.html");
    await frame.evaluate((url) => void new WebSocket(url), `${site.replace("http", "ws")}/socket`);
    // The preview's own socket gets through, which shows that the relay is working before other
    // clients are tried.
    await expect.poll(() => asked).toEqual(["/socket"]);

    const commands = descendantsOf(app.process.pid!).map(commandLineOf).join();
    // The port can be read from the command line by other programs too, so knowing it must not be
    // enough to use the relay.
    const port = /proxy-server=http:\/\/127.0.0.1:(\d+)/.exec(commands)![1];
    const statusOf = (method: string, path: string, headers = {}) =>
      new Promise((resolve) => {
        const note = ({ statusCode }: IncomingMessage) => resolve(statusCode);
        // Node reports the reply to a CONNECT as a connect event and not as a response, so without
        // the second listener that case would never resolve.
        httpRequest({ host: "127.0.0.1", port, method, path, headers }, note).on("connect", note).end();
      });
    // No credentials, guessed ones, a tunnel and the address of a preview's file all give 407, and
    // the upgrade gives 403. The list below shows that none of them reached the server.
    expect([
      await statusOf("GET", `${site}/plain`),
      await statusOf("GET", `${site}/guess`, { "proxy-authorization": `Basic ${btoa("oru:guess")}` }),
      await statusOf("CONNECT", new URL(site).host),
      await statusOf("GET", frame.url()),
      await statusOf("GET", `${site}/upgrade`, { connection: "upgrade", upgrade: "websocket" }),
    ]).toEqual([407, 407, 407, 407, 403]);
    expect(asked).toEqual(["/socket"]);
  });

  it("asks for trust at each request", async () => {
    await attach(HTML_PREVIEW_PARTITION, fileUrl("page.html"), true);
    const frame = await frameAt("page.html");
    // The load includes the image, so "/image" is on the list before the trust is taken away.
    await frame.waitForLoadState();
    await app.inHost((host) => void Object.assign(host, { isTrusted: false }));
    // The suffix makes an address that hasn't been loaded before, so no cached copy can answer.
    // The catch lets a refused request end quietly, as only the server's list counts here.
    await frame.evaluate(() =>
      fetch(`${document.images[0]!.src}-later`, { mode: "no-cors" }).catch(() => {}),
    );
    expect(asked).toEqual(["/image"]);
  });

  it("sends nothing more through an open tunnel once the trust is gone", async () => {
    await attach(HTML_PREVIEW_PARTITION, fileUrl("next.html"), true);
    const frame = await frameAt("next.html");
    const server = new WebSocketServer({ host: "127.0.0.1", port: 0 });
    onTestFinished(() => server.close());
    await once(server, "listening");
    // Set up before the page connects, because once misses an event that has already happened.
    const connected = once(server, "connection");
    const socket = await frame.evaluateHandle(
      async (url) => {
        const opened = new WebSocket(url);
        await new Promise((resolve) => opened.addEventListener("open", resolve));
        return opened;
      },
      `ws://127.0.0.1:${(server.address() as AddressInfo).port}`,
    );
    const [far] = await connected;
    // Whichever comes first decides: "message" would mean that the text got through, "close" that
    // the tunnel was cut. The listeners are in place before the trust goes, so neither event can
    // slip by.
    const outcome = Promise.race(["message", "close"].map((name) => once(far, name).then(() => name)));

    await app.inHost((host) => void Object.assign(host, { isTrusted: false }));
    await socket.evaluate((opened) => opened.send("secret"));
    expect(await outcome).toBe("close");
  });

  it("passes the menu's keys on", async () => {
    await app.inHost(({ shell, note }) =>
      shell.windows.setMenu([
        { label: "", items: [{ label: "", accelerator: "Ctrl+O", click: () => note("key") }] },
      ]),
    );
    await attach(HTML_PREVIEW_PARTITION, fileUrl("next.html"), false);
    // The click moves the focus into the preview's frame, which is where the key press then goes.
    await (await frameAt("next.html")).getByText("next").click();
    await app.page.keyboard.press("Control+o");
    // Nothing in this file empties the event list, so an entry left by an earlier test would fail
    // this too.
    await expect.poll(app.events).toEqual(["key"]);
  });

  it("attaches only files, only PDFs to the viewer", async () => {
    await attach(HTML_PREVIEW_PARTITION, "https://example.com/", true);
    // Only the fragment ends in .pdf while the path names an HTML file, so the check has to look
    // at the path alone.
    await attach(PDF_PREVIEW_PARTITION, `${fileUrl("page.html")}#.pdf`, false);
    // A call behind the attach: its answer comes after the attach's.
    await app.page.evaluate(() => oruDesktop.oru.stop().catch(() => {}));
    expect(app.page.frames()).toHaveLength(1);
  });

  it("shows a PDF in the viewer, whose links don't replace the application", async () => {
    // The reverse case: the extension is in capitals and a fragment follows it, and the file still
    // has to count as a PDF.
    await attach(PDF_PREVIEW_PARTITION, `${fileUrl("doc.PDF")}#toolbar=0&navpanes=0`, false);
    await frameAt("chrome-extension://");
    const session = await app.page.context().newCDPSession(app.page);
    const attempts: string[] = [];
    // Records each navigation as it starts, so that one which is stopped afterwards is seen too.
    session.on("Page.frameStartedNavigating", ({ url }) => attempts.push(url));
    await session.send("Page.enable");
    // A click before the viewer has drawn the page does nothing, so it is repeated every 300 ms
    // until a navigation is seen. The link covers the whole 600 by 600 page, so the point needn't
    // be exact.
    await expect
      .poll(() => app.page.mouse.click(400, 200).then(() => attempts.join()), { interval: 300 })
      .toContain("/from-pdf");
    // The element is still there, so the application's page wasn't replaced, and the empty list
    // shows that the attempt never reached the server.
    expect(await app.page.evaluate(() => document.body.firstElementChild?.localName)).toBe("oru-preview");
    expect(asked).toEqual([]);
  });
});
