import { listOf, recordOf, stringOrEmpty } from "@shared/util/loose";

const MAX_ENCODED_LENGTH = 1_100_000;

interface Attachment {
  name: string;
  mime_type: string;
}

/** Node's decoder passes over whatever it doesn't know, so the alphabet is checked first. */
function decode(data: unknown): string {
  if (typeof data !== "string" || data.length > MAX_ENCODED_LENGTH) throw new Error("email_too_large");
  const digits = data.replace(/={1,2}$/, "");
  if (!/^[\w-]*$/.test(digits) || digits.length % 4 === 1) throw new Error("email_invalid_body");
  return Buffer.from(digits, "base64url").toString();
}

/** What a mail consists of, in the order of the document. A part with a file name is an attachment, whatever its type. */
export function textParts(payload: unknown) {
  const plain: string[] = [];
  const html: string[] = [];
  const attachments: Attachment[] = [];

  function visit(value: unknown): void {
    const part = recordOf(value);
    const name = stringOrEmpty(part.filename);
    const type = stringOrEmpty(part.mimeType);
    const { data } = recordOf(part.body);
    if (name) attachments.push({ name, mime_type: type });
    else if (data && type === "text/plain") plain.push(decode(data));
    else if (data && type === "text/html") html.push(decode(data));
    listOf(part.parts).forEach(visit);
  }

  visit(payload);
  return { text: plain.join("\n"), html: html.join("\n"), attachments };
}
