/*
 * Gives documents built in memory to the reader and checks the text, preview, attachments and
 * `partial` flag that come back. Where a document goes beyond a limit on pages, characters or
 * attachments, the rest is dropped and `partial` is set. A document that cannot be read at all
 * rejects with "unreadable", and an aborted signal with "paused". The tests compare these messages
 * whole, so a library's own wording must not come through.
 */
import { setTimeout } from "node:timers/promises";
import { readIntakeDocument } from "@main/intake/extraction/read-document";
import { expect, test } from "vitest";
import { docx, email, encryptedPdf, mirroredPhoto, ON_ITS_HEAD, ON_ITS_SIDE, pdf, scan } from "./documents";

const read = (name: string, bytes: Buffer, signal = new AbortController().signal) =>
  readIntakeDocument(name, bytes, signal);

const SENTENCE = "The sailing leaves Funchal harbour at nine.";

test("reads the text of each kind of document, also from pictures", async () => {
  // A string has to match exactly. Patterns serve where recognition may leave whitespace at the
  // end, or where other text comes first, as the head of a mail does.
  const documents: [name: string, bytes: Buffer, text: string | RegExp][] = [
    ["Notes.TXT", Buffer.from(`\uFEFF${SENTENCE}`), `\uFEFF${SENTENCE}`],
    ["letter.docx", docx(SENTENCE), `${SENTENCE}\n\n`],
    ["address.docx", docx("Hotel Aurora</w:t><w:br/><w:t>Lisboa"), "Hotel Aurora\nLisboa\n\n"],
    ["a.pdf", pdf([SENTENCE]), `\n[Page 1]\n${SENTENCE}`],
    [
      "joined.pdf",
      pdf([["Your booking con", "fi", "rmation ", "of the ", "fl", "ight"]]),
      /Your booking confirmation of the flight$/,
    ],
    ["few words.pdf", pdf(["酒店在东京"]), "\n[Page 1]\n酒店在东京"],
    ["a.png", scan("Harbour ticket"), /^Harbour ticket\s*$/],
    ["a.jpg", scan("Harbour ticket", "jpeg"), /^Harbour ticket\s*$/],
    ["a.webp", scan("Harbour ticket", "webp"), /^Harbour ticket\s*$/],
    [
      "on its side.png",
      scan("The ferry leaves at nine", "png", ON_ITS_SIDE),
      /^The ferry leaves at nine\s*$/,
    ],
    ["mirrored.jpg", mirroredPhoto("Harbour ticket"), /^Harbour ticket\s*$/],
    ["mail.eml", email({ text: "See you soon" }), /See you soon/],
  ];
  for (const [name, bytes, text] of documents) {
    const { partial, attachments, ...result } = await read(name, bytes);
    // The name is compared along with the rest so that a failure tells which document it was.
    expect([name, partial, attachments]).toEqual([name, false, []]);
    if (typeof text === "string") expect(result.text, name).toBe(text);
    else expect(result.text, name).toMatch(text);
  }
});

test("recognises the scanned pages of a PDF, and shows its first page", async () => {
  const { text, preview } = await read(
    "mixed.pdf",
    pdf([{ scan: "Harbour ticket" }, SENTENCE, { scan: "Caldeira guide number 3", ...ON_ITS_HEAD }]),
  );
  // Pages come back in their order, although the first and third need recognition and the third
  // must be turned as well.
  expect(text).toMatch(
    /^\n\[Page 1\]\nHarbour ticket\s*\n\[Page 2\]\nThe sailing .+ at nine\.\n\[Page 3\]\nCaldeira guide number 3\s*$/,
  );
  // Bytes 1 to 3 of a PNG spell its name, so this tells the kind of the preview without decoding
  // the picture.
  expect(Buffer.from(preview!, "base64").subarray(1, 4).toString()).toBe("PNG");
});

test("reads a long or oversized document as far as its limits go", async () => {
  const long = await read("long.pdf", pdf(Array(150).fill(SENTENCE)));
  expect(long.partial).toBe(true);
  // 150 pages were given; the headings show that reading stops after 100.
  expect(long.text.match(/\[Page \d+\]/g)).toHaveLength(100);

  // Both pages are equally large, yet the first yields neither text nor preview while the second
  // still gives its words. The loss is reported through `partial`.
  const huge = await read("poster.pdf", pdf([SENTENCE, SENTENCE], { size: [5_000, 5_000] }));
  expect(huge).toMatchObject({ partial: true, text: `\n[Page 2]\n${SENTENCE}` });
  expect(huge.preview).toBeUndefined();

  // A page of almost no width keeps its heading but has no words, and that does not count as
  // partial.
  const strip = await read("strip.pdf", pdf([SENTENCE], { size: [0.001, 800] }));
  expect(strip).toEqual({ partial: false, text: "\n[Page 1]\n", attachments: [] });

  const text = await read("a.txt", Buffer.alloc(600_000, "a"));
  expect([text.text.length, text.partial]).toEqual([500_000, true]);
});

test("takes the attachments out of an e-mail, and makes text of its HTML", async () => {
  // Spreading `false` adds nothing, so the first attachment has no name and comes back as
  // "attachment.txt". Of the 25, 20 are kept.
  const attachments = Array.from({ length: 25 }, (_, index) => ({
    ...(index > 0 && { name: `${index}.txt` }),
    bytes: Buffer.from(`text ${index}`),
  }));
  const html =
    '<p>Dear guest</p><img src="https://tracker.example/a.png" alt="pixel"><script>alert(1)</script>';
  const mail = await read("a.eml", email({ html }, attachments));
  // The Date header says 10:00 at +0100, which is 09:00 in UTC. Picture and script leave nothing
  // in the text, not even the alternative text "pixel".
  expect(mail.text).toBe(
    [
      "Your booking",
      "Quinta Hotel <desk@quinta.example>",
      "Ada <ada@example.org>, Ben <ben@example.org>",
      "2026-03-02T09:00:00.000Z",
      "Dear guest",
    ].join("\n"),
  );
  expect(mail.partial).toBe(true);
  expect(mail.attachments).toHaveLength(20);
  expect(mail.attachments.slice(0, 2)).toEqual([
    { name: "attachment.txt", contentBase64: Buffer.from("text 0").toString("base64") },
    { name: "1.txt", contentBase64: Buffer.from("text 1").toString("base64") },
  ]);
});

test("finds the words of a mail that is laid out as tables, without the addresses of its links", async () => {
  const html =
    "<h1>Große Straße 1</h1><table><tr><td><a href='https://click.example/a'>Your booking</a><a href='https://click.example/b'>Help</a>" +
    "<table><tr><th>Confirmation number</th><td><b>4471</b>.902</td></tr><tr><td>PIN</td><td>8210</td></tr></table>" +
    '</td></tr></table><center>Free until <a href="https://click.example/c">Friday</a>.</center>' +
    '<span style="display: block">Room</span><span style="display:block">12</span>';
  // The plain form holds nothing but whitespace, a no-break space included, so the words have to
  // come from the HTML.
  const { text } = await read("a.eml", email({ text: " \r\n\u00a0", html }));
  // The first four lines are subject, sender, recipients and date. After them, neighbouring links
  // and cells are set apart by a space, whereas "4471" and ".902" stay joined because bold type
  // does not end a word.
  expect(text.split(/\n+/).slice(4)).toEqual([
    "Große Straße 1",
    "Your booking Help",
    "Confirmation number 4471.902",
    "PIN 8210",
    "Free until Friday.",
    "Room",
    "12",
  ]);
});

test("takes no logo for a document", async () => {
  const picture = (name: string, contentId: string, size = 3_000) => ({
    name,
    contentId,
    bytes: Buffer.alloc(size, name),
  });
  // The same kind of reference in several spellings: "cid" in capitals, an escaped "@", an
  // attribute without quotes, and a background instead of an image. Each must still lead to its
  // attachment.
  const html =
    '<p>Your ticket</p><img src="cid:logo@mail"><img src=CID:Banner%40mail><td background="cid:sea">' +
    '<img src="cid:passport@mail">';
  // A picture that the mail shows is left out up to 20,480 bytes, so the passport with one byte
  // more stays. The map is small but shown nowhere, and stays too. The 20 logos do not use up the
  // 20 places, or the ticket would be missing.
  const { attachments, partial } = await read(
    "a.eml",
    email({ html }, [
      ...Array.from({ length: 20 }, () => picture("logo.png", "<logo@mail>")),
      picture("banner.png", "<banner@mail>", 20_480),
      picture("sea.png", "sea"),
      picture("passport.png", "<passport@mail>", 20_481),
      picture("map.png", "<map@mail>"),
      { name: "ticket.pdf", bytes: pdf([SENTENCE]) },
    ]),
  );
  expect(attachments.map(({ name }) => name)).toEqual(["passport.png", "map.png", "ticket.pdf"]);
  expect(partial).toBe(false);
});

test("gives an attachment a name that a file can have", async () => {
  // A slash becomes a dash, and long names are cut to 180 characters: 176 and ".pdf". What follows
  // the dot in "No. 4711" is too long for an ending and is cut like the rest. Bytes count as well:
  // 83 signs and ".pdf" make 253, and one more sign would make 256.
  const names = [
    ["Invoice 12/2026.pdf", "Invoice 12-2026.pdf"],
    [`${"a".repeat(300)}.pdf`, `${"a".repeat(176)}.pdf`],
    [`No. 4711 ${"a".repeat(300)}`, `No. 4711 ${"a".repeat(171)}`],
    [`${"旅".repeat(100)}.pdf`, `${"旅".repeat(83)}.pdf`],
  ];
  const sent = names.map(([name]) => ({ name, bytes: Buffer.from("text") }));
  const { attachments } = await read("a.eml", email({ text: "" }, sent));
  expect(attachments.map(({ name }) => name)).toEqual(names.map(([, taken]) => taken));
});

/** Names no files in its end, where those who unpack it find them all the same. */
function withoutCount(archive: Buffer): Buffer {
  // The record at the end has 22 bytes, and its two counts of two bytes each begin 14 bytes before
  // the end. The buffer is changed in place.
  archive.fill(0, archive.length - 14, archive.length - 10);
  return archive;
}

test("ends each broken, locked or hostile document as unreadable", async () => {
  // One letter repeated packs down to very little, so the files are small and the size shows only
  // while they are unpacked.
  const bomb = "a".repeat(150_000_000);
  // The cut pictures differ: 20 bytes end inside the header, whereas 400 keep the header with its
  // dimensions and lose later data.
  const documents: [name: string, bytes: Buffer][] = [
    ["malformed.txt", Buffer.from([0x61, 0xff])],
    ["truncated.pdf", pdf([SENTENCE]).subarray(0, 100)],
    ["locked.pdf", encryptedPdf()],
    ["truncated.docx", docx(SENTENCE).subarray(0, 300)],
    ["bomb.pdf", pdf([bomb])],
    ["bomb.docx", docx(bomb)],
    ["lying bomb.docx", docx(bomb, 100)],
    ["unlisted bomb.docx", withoutCount(docx(bomb))],
    ["truncated.png", scan("Harbour ticket").subarray(0, 20)],
    ["cut.png", scan("Harbour ticket").subarray(0, 400)],
    ["too large.png", scan("", "png", { width: 5_000, height: 4_000 })],
    ["mislabelled.jpg", Buffer.from("no picture")],
  ];
  for (const [name, bytes] of documents) {
    await expect(read(name, bytes), name).rejects.toThrow(/^unreadable$/);
  }
});

test("a pause ends the reading at once", async () => {
  const job = new AbortController();
  // Forty scanned pages give recognition enough work to be still running when the pause comes.
  const reading = read("long.pdf", pdf(Array(40).fill({ scan: "Harbour ticket" })), job.signal);
  // Attached before the abort, so that the rejection finds a handler waiting.
  const outcome = expect(reading).rejects.toThrow(/^paused$/);
  await setTimeout(1_500);
  const pausedAt = performance.now();
  job.abort();
  await outcome;
  expect(performance.now() - pausedAt).toBeLessThan(1_000);
  // The signal stays aborted, so even a text of one byte is refused from the start.
  await expect(read("a.txt", Buffer.from("a"), job.signal)).rejects.toThrow(/^paused$/);
});
