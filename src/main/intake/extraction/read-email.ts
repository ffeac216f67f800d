import { unescape as unescapeUrl } from "node:querystring";
import { INTAKE_LIMITS, type IntakeFile, validFileName } from "@shared/intake/file-intake";
import { convert } from "html-to-text";
import PostalMime, { type Address, type Attachment } from "postal-mime";
import type { ExtractedDocument } from "./extraction";

const NAMELESS = "attachment.txt";
/** What file systems take as a name. */
const MAX_NAME_BYTES = 255;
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

const htmlText = (html: string): string =>
  convert(html, { wordwrap: false, selectors: [{ selector: "img", format: "skip" }] });

function bytesOf({ content }: Attachment): Buffer {
  return typeof content === "string" ? Buffer.from(content) : Buffer.from(content as ArrayBuffer);
}

/** A sender may call an attachment anything, also what no file can be called. */
function fileName(name: string): string {
  const clean = name.normalize().replace(/[/\\\p{Cc}]+/gu, "-");
  // Other words may follow a full stop, too.
  const ending = /\.\w{1,10}$/.exec(clean)?.[0] ?? "";
  const letters = [...clean.slice(0, Math.min(MAX_NAME_BYTES, clean.length - ending.length))];
  const fits = (file: string) => validFileName(file) && Buffer.byteLength(file) <= MAX_NAME_BYTES;
  while (letters.length > 1 && !fits(letters.join("") + ending)) letters.pop();
  return letters.join("") + ending;
}

function fileOf(attachment: Attachment): IntakeFile[] {
  const bytes = bytesOf(attachment);
  if (bytes.length > INTAKE_LIMITS.file) return [];
  return [{ name: fileName(attachment.filename || NAMELESS), contentBase64: bytes.toString("base64") }];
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
    mail.text || (mail.html && htmlText(mail.html)),
  ];
  return {
    text: lines.filter(Boolean).join("\n"),
    partial: attachments.length > INTAKE_LIMITS.files,
    attachments: attachments.slice(0, INTAKE_LIMITS.files).flatMap(fileOf),
  };
}
