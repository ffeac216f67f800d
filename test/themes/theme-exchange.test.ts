/*
 * Tests how themes enter and leave the application: import from a file, install from an address,
 * export, and the online gallery with its screenshots. File dialogs and fetch are replaced, so
 * each test decides what is picked and what is downloaded, while the files themselves are real
 * ones in temporary folders. Failures come back as replies with ok set to false rather than as
 * rejections, and a cancelled dialog is marked apart from an error.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { MAX_THEME_FILE_BYTES } from "@shared/themes/theme-file";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { theme } from "./sample-theme";

const GALLERY = "https://themes.oru.invalid/oru-desktop-themes";
const SCREENSHOT = `${GALLERY}/themes/moss/screenshot.png`;
const MOSS = JSON.stringify(theme("Moss"));
const TOO_LARGE = "theme file too large (limit 262144 bytes)";

/**
 * Answers every address alike, whatever was asked for. A new Response is built for each call
 * because a body can be read only once.
 */
const serve = (body: string | Uint8Array<ArrayBuffer> | null, init?: ResponseInit) =>
  vi.stubGlobal("fetch", async () => new Response(body, init));
const refusal = (error: string) => ({ ok: false, error: expect.stringContaining(error) });

beforeEach(() => void freshHome());
afterEach(() => void vi.unstubAllGlobals());

test("a file and a download are held to the same rules, and what is refused stores nothing", async () => {
  const { bridge, shell } = await startHost();
  const path = join(tempDir("themes"), "theme.json");
  shell.dialogs.open.mockResolvedValue([path]);
  // Sends the same text through both ways in and expects one and the same reply, so a rule that
  // held for only one of them would show.
  async function expectOfBoth(content: string, reply: object) {
    writeFileSync(path, content);
    serve(content);
    expect(await bridge.themes.import()).toEqual(reply);
    expect(await bridge.themes.installFromUrl("https://themes.example/moss.json")).toEqual(reply);
  }

  await expectOfBoth("{ broken", refusal("theme must be a JSON object ("));
  await expectOfBoth(JSON.stringify({ ...theme("Moss"), seeds: {} }), refusal('seeds is missing "app"'));
  // Trailing spaces are valid JSON, so size alone decides: one byte over the limit is refused
  // here, and exactly the limit is accepted further down.
  await expectOfBoth(MOSS.padEnd(MAX_THEME_FILE_BYTES + 1), refusal(TOO_LARGE));
  // A Response with status 304 may not have a body, hence the null.
  serve(null, { status: 304 });
  expect(await bridge.themes.installFromUrl(GALLERY)).toEqual(refusal("theme download failed: 304"));
  expect(await bridge.themes.installFromUrl("moss.json")).toEqual(refusal("Invalid URL"));
  expect((await bridge.themes.list()).themes).toEqual([]);

  const moss = { id: "moss", file: theme("Moss") };
  await expectOfBoth(MOSS.padEnd(MAX_THEME_FILE_BYTES), { ok: true, theme: moss });
  // JSON.parse doesn't accept a leading byte order mark, so it has to be removed first. The same
  // theme has now come in four times, and the list below still holds it once.
  await expectOfBoth(`\ufeff${MOSS}`, { ok: true, theme: moss });
  expect((await bridge.themes.list()).themes).toEqual([moss]);
});

test("an export is validated before its dialog opens, and a cancelled dialog is no error", async () => {
  const { bridge, shell } = await startHost();
  expect(await bridge.themes.export(theme(" "))).toEqual(refusal("name must be a non-empty string"));
  // The blank name must be refused before the user is asked for a place to save.
  expect(shell.dialogs.save).not.toHaveBeenCalled();
  expect(await bridge.themes.import()).toEqual({ ok: false, canceled: true });
  expect(await bridge.themes.export(theme("海"))).toEqual({ ok: false, canceled: true });
  // The name has no Latin letters to make a file name from, so the suggestion falls back to
  // "theme.json".
  expect(shell.dialogs.save.mock.lastCall?.[0]).toMatchObject({ defaultPath: "theme.json" });

  const path = join(tempDir("themes"), "moss.json");
  // The second answer lies below the file that the first export writes. A file can't act as a
  // folder, so that write fails.
  shell.dialogs.save.mockResolvedValueOnce(path).mockResolvedValueOnce(join(path, "below-a-file.json"));
  expect(await bridge.themes.export(theme(" Moss "))).toEqual({ ok: true });
  // What is written is the validated theme, with its name trimmed, not the object that was passed
  // in.
  expect(readFileSync(path, "utf8")).toBe(JSON.stringify(theme("Moss"), null, 2));
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  expect(await bridge.themes.export(theme("Moss"))).toEqual(refusal(path));
});

test("the gallery lists what is usable of its index", async () => {
  const { bridge } = await startHost();
  const element = { name: "Moss", kind: "dark", file: "themes/moss/theme.json" };
  const embedded = { ...theme("Moss"), author: "jonas" };
  // The first six entries are dropped whole: a null, a blank name, an unknown kind and three file
  // paths that break the expected form, one only by its trailing newline. In the others, just the
  // bad parts go: an invalid embedded theme, a description of 281 characters and a screenshot on
  // another host. The author inside a valid embedded theme beats the one in the entry.
  serve(
    JSON.stringify([
      null,
      { ...element, name: " " },
      { ...element, kind: "dim" },
      ...["../moss.json", "themes/Moss.json", "themes/moss.json\n"].map((file) => ({ ...element, file })),
      { ...element, theme: embedded, author: "ines", screenshot: "themes/moss/screenshot.png" },
      { ...element, theme: {}, author: " ines ", description: "x".repeat(281), screenshot: "//evil.example" },
      element,
    ]),
  );
  const entry = { name: "Moss", kind: "dark", url: `${GALLERY}/themes/moss/theme.json` };
  // The strict comparison also fails on keys that are present but undefined, so dropped fields
  // must be left out altogether.
  expect(await bridge.themes.gallery()).toStrictEqual({
    ok: true,
    themes: [
      { ...entry, theme: embedded, author: "jonas", screenshotUrl: SCREENSHOT },
      { ...entry, author: "ines" },
      entry,
    ],
  });

  serve("{}");
  expect(await bridge.themes.gallery()).toEqual(refusal("gallery index is not a JSON array"));
  // The body is a valid empty index, so only the status can cause the refusal.
  serve("[]", { status: 404 });
  expect(await bridge.themes.gallery()).toEqual(refusal("gallery index download failed: 404"));
});

test("a screenshot comes only from the gallery, and only as a picture", async () => {
  const { galleryImage } = (await startHost()).bridge.themes;
  const typed = (type: string) => ({ headers: { "content-type": type } });
  // The type is matched without regard to case or parameters and comes out as plain image/png.
  // "cG5n" is "png" in base64.
  serve("png", typed("IMAGE/PNG; a=b"));
  expect(await galleryImage(SCREENSHOT)).toEqual({ ok: true, dataUri: "data:image/png;base64,cG5n" });
  // A query, another host and a gallery file that is no screenshot are each refused.
  for (const url of [`${SCREENSHOT}?a`, SCREENSHOT.replace("oru.", "evil."), `${GALLERY}/index.json`])
    expect(await galleryImage(url)).toEqual(refusal("screenshot URL is not an allowed gallery path"));
  expect(await galleryImage(undefined)).toEqual(refusal("url must be a string"));

  // SVG is refused although its type begins with image/.
  serve("<svg/>", typed("image/svg+xml"));
  expect(await galleryImage(SCREENSHOT)).toEqual(refusal("(content-type: image/svg+xml)"));
  // A Response made from bytes gets no content type by itself, which the message reports as
  // "none".
  serve(new Uint8Array(1));
  expect(await galleryImage(SCREENSHOT)).toEqual(refusal("(content-type: none)"));
  // This is one byte over the limit, under a type that is allowed, so the size is what gets it
  // refused.
  serve(new Uint8Array(2_097_153), typed("image/webp"));
  expect(await galleryImage(SCREENSHOT)).toEqual(refusal("screenshot too large (limit 2097152 bytes)"));
});
