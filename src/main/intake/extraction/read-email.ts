import { unescape as unescapeUrl } from "node:querystring";
import { keptFileName } from "@main/util/file-name";
import { INTAKE_LIMITS, type IntakeFile } from "@shared/intake/file-intake";
import { convert, type DomNode } from "html-to-text";
import PostalMime, { type Address, type Attachment } from "postal-mime";
import type { ExtractedDocument } from "./extraction";

const NAMELESS = "attachment.txt";
const MAX_LOGO_BYTES = 20 * 1024;

function addressText({ name, address, group }: Address): string {
  if (group) return `${name}: ${group.map(addressText).join(", ")};`;
  return name && address ? `${name} <${address}>` : name || address || "";
}

/** Without a moment that the calendar knows, the line is left out. */
function timeText(date: string | undefined): string {
  const time = new Date(date ?? "");
  return Number.isNaN(time.getTime()) ? "" : time.toISOString();
}

/** The library runs these into what stands beside them, and writes headings in capitals: no "Straße" is found there. */
const BLOCKS = [
  ...["tr", "caption", "center", "address", "dt", "dd", "figcaption", "legend", "summary"],
  ...["h1", "h2", "h3", "h4", "h5", "h6"],
  ...['span[style*=":block"]', 'span[style*=": block"]'],
];

/** Rows and blocks each end a line, cells and links a word, so that a booking's number stands behind its name. */
const htmlText = (html: string): string =>
  convert(html, {
    wordwrap: false,
    formatters: {
      word(element: DomNode & { next?: DomNode }, walk, builder) {
        walk(element.children, builder);
        if (element.next?.type !== "text") builder.addInline(" ");
      },
    },
    selectors: [
      { selector: "img", format: "skip" },
      // The addresses of links stay out: those of a booking are long, and only count clicks.
      ...["td", "th", "a"].map((selector) => ({ selector, format: "word" })),
      ...BLOCKS.map((selector) => ({
        selector,
        format: "block",
        options: { leadingLineBreaks: 1, trailingLineBreaks: 1 },
      })),
    ],
  });

function bytesOf({ content }: Attachment): Buffer {
  return typeof content === "string" ? Buffer.from(content) : Buffer.from(content as ArrayBuffer);
}

function fileOf(attachment: Attachment): IntakeFile[] {
  const bytes = bytesOf(attachment);
  if (bytes.length > INTAKE_LIMITS.file) return [];
  return [{ name: keptFileName(attachment.filename || NAMELESS), contentBase64: bytes.toString("base64") }];
}

const pictureId = (id: string): string =>
  unescapeUrl(id)
    .replace(/[<>\s]/g, "")
    .toLowerCase();

/** Leaves out the small pictures that the mail's own text shows, such as those of a signature. */
function withoutLogos(attachments: Attachment[], html = ""): Attachment[] {
  const shown = new Set(Array.from(html.matchAll(/\bcid:([^\s"'<>)&]+)/gi), ([, id = ""]) => pictureId(id)));
  return attachments.filter(
    (attachment) =>
      !attachment.mimeType.startsWith("image/") ||
      !shown.has(pictureId(attachment.contentId ?? "")) ||
      bytesOf(attachment).length > MAX_LOGO_BYTES,
  );
}

export async function readEmail(
  bytes: Uint8Array,
): Promise<Pick<ExtractedDocument, "text" | "partial" | "attachments">> {
  // A forwarded mail would otherwise run into the text of this one.
  const mail = await PostalMime.parse(bytes, { forceRfc822Attachments: true });
  const attachments = withoutLogos(mail.attachments, mail.html);
  const lines = [
    mail.subject,
    mail.from && addressText(mail.from),
    mail.to?.map(addressText).join(", "),
    timeText(mail.date),
    // Some programs send an empty text beside the HTML.
    mail.text?.trim() ? mail.text : mail.html && htmlText(mail.html),
  ];
  return {
    text: lines.filter(Boolean).join("\n"),
    partial: attachments.length > INTAKE_LIMITS.files,
    attachments: attachments.slice(0, INTAKE_LIMITS.files).flatMap(fileOf),
  };
}
