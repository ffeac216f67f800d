import { ensure } from "@main/records/zol-read-error";
import { keptFileName } from "@main/util/file-name";
import { strictText } from "@main/util/strict-text";
import { extensionOf, INTAKE_LIMITS, type IntakeFile, validFileName } from "@shared/intake/file-intake";
import { DOCUMENT_TYPES } from "@shared/records/document-types";
import { isString } from "@shared/util/guards";

const MAX_BASE64_LENGTH = Math.ceil(INTAKE_LIMITS.file / 3) * 4;

type Test = (bytes: Buffer) => boolean;

const holds =
  (text: string, at = 0): Test =>
  (bytes) =>
    bytes.toString("latin1", at, at + text.length) === text;

function isText(bytes: Buffer): boolean {
  try {
    return bytes.length > 0 && !strictText(bytes).includes("\0");
  } catch {
    return false;
  }
}

const isJpeg = holds("\xff\xd8\xff");

const TYPES = new Map<string, [mime: string, ...tests: Test[]]>([
  ["pdf", [DOCUMENT_TYPES.pdf, holds("%PDF-")]],
  ["png", [DOCUMENT_TYPES.png, holds("\x89PNG\r\n\x1a\n")]],
  ["jpg", [DOCUMENT_TYPES.jpg, isJpeg]],
  ["jpeg", [DOCUMENT_TYPES.jpeg, isJpeg]],
  ["webp", [DOCUMENT_TYPES.webp, holds("RIFF"), holds("WEBP", 8)]],
  ["docx", [DOCUMENT_TYPES.docx, holds("PK\x03\x04")]],
  ["txt", [DOCUMENT_TYPES.txt, isText]],
  ["eml", [DOCUMENT_TYPES.eml, isText]],
]);

/** Checks a file that was handed in. Its type is empty when the bytes are no document that its name promises. */
export function source(file: IntakeFile): { name: string; bytes: Buffer; mime: string } {
  const { name: given, contentBase64 } = Object(file) as Partial<IntakeFile>;
  ensure(isString(given) && isString(contentBase64) && contentBase64.length <= MAX_BASE64_LENGTH);
  const name = keptFileName(given);
  ensure(validFileName(name));
  const bytes = Buffer.from(contentBase64, "base64");
  // The decoder also takes what is no proper Base64, and leaves out what it doesn't know.
  ensure(bytes.length <= INTAKE_LIMITS.file && bytes.toString("base64") === contentBase64);
  const [mime, ...tests] = TYPES.get(extensionOf(name)) ?? [""];
  return { name, bytes, mime: tests.every((test) => test(bytes)) ? mime : "" };
}
