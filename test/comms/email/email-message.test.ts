/*
 * Reads one indexed mail through `readEmailMessage` and takes web links out of markup with
 * `linksFrom`, checking what is kept, cut or refused. Mail tests first call `startComms`, whose
 * sample holds the messages that `messageId` names. They then either let the set-up's mail tool
 * answer, so that its runs can be inspected, or go through `read`, which passes a made-up payload
 * in directly. The link tests work on bare strings and need no set-up. The last two compare the
 * scanner with a regular expression and limit its processor time on large input.
 */
import { linksFrom } from "@main/comms/email/email-links";
import { readEmailMessage } from "@main/comms/email/read-email-message";
import { messageId, startComms } from "@test/support/comms";
import Sqlite from "better-sqlite3";
import { expect, test } from "vitest";

/**
 * The fields are loosely typed so that tests can pass malformed values, such as a number for a
 * filename or a null among the parts.
 */
interface Part {
  mimeType?: string;
  filename?: unknown;
  headers?: unknown[];
  body?: { data: unknown };
  parts?: unknown;
}

const encode = (text: string) => Buffer.from(text).toString("base64url");
/**
 * `more` is spread last, so a test can add a filename or nested parts, or replace the type and
 * body set here.
 */
const part = (type: string, text: string, more: Part = {}): Part => ({
  mimeType: `text/${type}`,
  body: { data: encode(text) },
  ...more,
});

/** Reads the sample's first mail as if its provider had this payload of it. */
async function read(payload: Part | null, changes: object = {}) {
  startComms();
  // These two ids are the ones that the index holds for m1, so the mail passes the identity check
  // unless `changes`, spread last, replaces one of them.
  const mail = { id: "source-m1", threadId: "thread-lisbon", payload, ...changes };
  return readEmailMessage(messageId("m1"), { readGmail: async () => mail });
}

test("a mail of the index is read from its mailbox and shown as text", async () => {
  const comms = startComms();
  const mail = await readEmailMessage(messageId("m1"));
  expect(mail).toMatchObject({
    schema_version: 2,
    operation: "email_message",
    message_id: messageId("m1"),
    source_id: "source-m1",
    thread_id: "thread-lisbon",
    account: "work",
    account_address: "owner@example.test",
    subject: "Lisbon in spring",
    from: "Ada Moreau <ada@example.test>",
    reply_to: "",
    rfc_message_id: "<m1@example.test>",
    text: "The hotel holds our rooms until Friday. Shall I confirm?\n\nAda",
    format: "plain-text",
    body_truncated: false,
    remote_content: false,
    links: [{ label: "See the rooms", url: "https://hotel.example.test/rooms" }],
    attachments: [{ name: "itinerary.pdf", mime_type: "application/pdf" }],
  });
  expect(comms.runs()).toHaveLength(1);
  // The arguments are split at "|" because the JSON parameter contains quotes and commas but no
  // "|", so it stays one argument.
  expect(comms.runs()[0]!.args).toEqual(
    'gmail|users|messages|get|--params|{"userId":"me","id":"source-m1","format":"full"}|--format|json'.split(
      "|",
    ),
  );
});

test("of a hostile mail only its text and its web links are left", async () => {
  startComms();
  const { body_html, text, links } = await readEmailMessage(messageId("m10"));
  expect(text).toBe("You have won a free night! Claim it today.");
  expect(body_html).toBe(`<div style="white-space:pre-wrap">${text}</div>`);
  expect(links).toEqual([{ label: "Claim your night", url: "https://tracker.example.test/click?who=owner" }]);
});

test("a mail's parts become one text, whatever they hold", async () => {
  // The tab, carriage return, direction override and byte order mark must go, while the line feed
  // and the joiner that holds the emoji together must stay. The tag is plain text here, so it
  // stays too.
  const plain = `<b title="'">&\t\r\u202e\ufeff👩\u200d🚀\n`;
  const shown = `<b title="'">&👩\u200d🚀\n`;
  const mail = await read({
    headers: [
      { name: "Subject", value: "First" },
      { name: "SUBJECT", value: `Second${"x".repeat(2_000)}` },
      { name: "To", value: 7 },
      "Cc",
    ],
    parts: [
      part("plain", plain, { parts: [part("plain", "inner")] }),
      part("plain", "attached", { filename: "notes.txt" }),
      part("plain", "more", { filename: 7 }),
      null,
    ],
  });
  // A part's own text comes before that of its nested parts, and texts are joined by a line feed.
  // `shown` already ends in one, hence the blank line before "inner". A string filename makes a
  // part an attachment, but the number 7 does not, so "more" remains text.
  expect(mail).toMatchObject({
    text: `${shown}\ninner\nmore`,
    to: "",
    attachments: [{ name: "notes.txt", mime_type: "text/plain" }],
  });
  // "First" has only five characters, so this length shows that the later header was used despite
  // its capitals, and that its 2,006 characters were cut.
  expect(mail.subject).toHaveLength(1_000);
  expect(mail.body_html).toContain("&lt;b title=&quot;&#39;&quot;&gt;&amp;👩\u200d🚀");

  // With no plain part, the text comes from the index while the links still come from the markup.
  // The anchor holds only an image, so its label falls back to the host name.
  const ofIndex = await read(part("html", "<p>Markup</p><a href='https://a.test/'><img></a>"));
  expect(ofIndex.text).toBe("The hotel holds our rooms until Friday. Shall I confirm?");
  expect(ofIndex.links).toEqual([{ label: "a.test", url: "https://a.test/" }]);

  // The limit counts characters, not bytes: "é" takes two bytes in UTF-8, yet 100,000 of them are
  // kept.
  const long = await read(part("plain", "é".repeat(100_001)));
  expect(long).toMatchObject({ text: "é".repeat(100_000), body_truncated: true });
});

test("a mail that can't be trusted is refused", async () => {
  const body = (data: unknown) => ({ mimeType: "text/plain", body: { data } });
  await expect(read(body("A".repeat(1_100_001)))).rejects.toThrow("email_too_large");
  // A body that isn't a string gets the same refusal as one that is too long, even though this
  // array holds just two characters.
  await expect(read(body(["QQ"]))).rejects.toThrow("email_too_large");
  // In turn: a space, characters of the standard base64 alphabet instead of the URL one, padding
  // before the end, and a length of five, whose last character carries only six bits and can't
  // complete a byte.
  for (const data of ["QQ QQ", "Q+Q/", "QQ=Q", "QQQQQ"]) {
    await expect(read(body(data)), data).rejects.toThrow("email_invalid_body");
  }
  // Correct padding at the end is accepted. The two Qs stand for 16 each, or 010000 010000, whose
  // first eight bits are 65, the letter A.
  expect(await read(body("QQ=="))).toMatchObject({ text: "A" });
  await expect(read(null, { threadId: "another" })).rejects.toThrow("source_changed");
  await expect(read(null, { id: "another" })).rejects.toThrow("source_changed");

  const { answer, indexPath, runs } = startComms();
  for (const name of ["m2", "m9"])
    await expect(readEmailMessage(messageId(name))).rejects.toThrow("invalid_source");
  await expect(readEmailMessage("gone")).rejects.toThrow("Unknown indexed message: gone");
  // None of the three refusals above got as far as running the mail tool.
  expect(runs()).toEqual([]);
  // What the tool prints is private, and the failure is logged.
  answer("gws gmail", { stdout: "a secret", exit: 0 });
  // The pattern is anchored at both ends, so the test would fail if the tool's output were added
  // to the message.
  await expect(readEmailMessage(messageId("m1"))).rejects.toThrow(/^The mail tool's answer is not JSON\.$/);
  answer("gws gmail", { stdout: "a secret", exit: 1 });
  await expect(readEmailMessage(messageId("m1"))).rejects.toThrow(/^The mail tool failed \(1\)\.$/);
  const db = new Sqlite(indexPath);
  // Plain objects inherit a property called `constructor`, so an unguarded lookup by profile name
  // would find something. The name has to be refused like any unknown one.
  db.prepare("UPDATE messages SET profile = 'constructor'").run();
  db.close();
  await expect(readEmailMessage(messageId("m1"))).rejects.toThrow("invalid_source");
});

test("links are listed once, and only those that lead to the web in the open", () => {
  // The address sits between two other attributes, so finding it can't depend on `href` coming
  // first or last.
  const link = (url: string, label = "x") => `<a class="b" href="${url}" target='_blank'>${label}</a>`;
  // Each case is the markup followed by the links expected from it; a case with markup alone
  // expects none. Entities stay undecoded in labels and addresses. Spaces around an address are
  // trimmed before duplicates are dropped, and addresses with a user name or password are left
  // out. The label of 250 characters is cut to 120, which is 24 times "long ".
  const cases: [html: string, ...links: [label: string, url: string][]][] = [
    [
      link("https://a.test/?x=1&amp;y=2", "<b>One</b>\u202e &amp; two"),
      ["One  &amp; two", "https://a.test/?x=1&amp;y=2"],
    ],
    [link("https://a.test") + link(" https://a.test "), ["x", "https://a.test"]],
    [
      ["mailto:a@b.test", "javascript:alert(1)", "/here", "https://me@a.test", "https://:pw@a.test"]
        .map((url) => link(url))
        .join(""),
    ],
    [link(`https://a.test/${"x".repeat(2_048)}`) + link("https://a.test/\u0007")],
    [`<A\nHREF='https://a.test'>${"long ".repeat(50)}</A>`, ["long ".repeat(24), "https://a.test"]],
    ['<abbr href="https://a.test">x</abbr></a>'],
  ];
  for (const [html, ...links] of cases) {
    expect(linksFrom(html), html).toEqual(links.map(([label, url]) => ({ label, url })));
  }
  // The 40 addresses all differ, so it is the limit of 25 that shortens the list, keeping the
  // first ones in order.
  const many = Array.from({ length: 40 }, (_, n) => link(`https://a.test/${n}`)).join("");
  expect(linksFrom(many).map(({ url }) => url)).toEqual(
    Array.from({ length: 25 }, (_, n) => `https://a.test/${n}`),
  );
});

test("the scanner finds what a plain pattern would", () => {
  const ANCHOR = /<a\b[^>]*href=["']([^"']+)["'][^>]*>(.*?)<\/a>/gis;
  const pieces = ["<a ", "<a", ">", 'href="', "href='", "https://a.test/", '"', "'", "</a>", "<b>", "b", " "];
  // The fixed seed gives the same 20,000 inputs in each run, so a failure can be repeated. Seven
  // first becomes 7 × 48,271 = 337,897, whose remainder by 16 is 9, so the first input has 13
  // pieces. The products stay far below the largest exact integer.
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  for (let round = 0; round < 20_000; round += 1) {
    const html = Array.from({ length: 4 + random(16) }, () => pieces[random(pieces.length)]).join("");
    // The pattern finds raw addresses only, so trimming, the check for a web address and the
    // removal of duplicates are repeated here before comparing.
    const expected = Array.from(html.matchAll(ANCHOR), ([, url]) => url!.trim()).filter(
      (url) => URL.canParse(url) && url.startsWith("https://a.test"),
    );
    expect(
      linksFrom(html).map(({ url }) => url),
      html,
    ).toEqual([...new Set(expected)]);
  }
});

test("five megabytes made to stall the reader are read in under a second", () => {
  // `repeat` drops the fraction: "<a>" goes in 1,666,666 times, giving 4,999,998 characters.
  const fill = (piece: string) => piece.repeat(5_000_000 / piece.length);
  const href = '<a href="https://a.test">';
  // Tags, quotes and anchors are left open or repeated so that a scanner searching to the end from
  // each start would take quadratic time.
  for (const html of [
    fill("<a "),
    fill("<a>"),
    fill(href),
    `${fill('<a href="">')}</a>`,
    fill('<a href="x>'),
    `<a ${fill('href="x" ')}></a>`,
    `<a ${fill('href="x" ')}`,
    `<a ${fill('href="" ')}></a>`,
    `${href}${fill("<")}</a>`,
    `${href}${fill("<</a")}</a>`,
    fill(`${href}</a>`),
    fill('<a href="x" href="y></a>'),
  ]) {
    // `cpuUsage` counts microseconds and, given an earlier reading, returns the difference;
    // dividing by 1,000 makes the limit 1,000 milliseconds.
    const before = process.cpuUsage();
    linksFrom(html);
    // Its own work, however busy the machine is.
    expect(process.cpuUsage(before).user / 1_000, html.slice(0, 40)).toBeLessThan(1_000);
  }
});
