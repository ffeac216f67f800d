/*
 * Turns the bytes of one document into text, with attachments and a preview where the reader gives
 * them. The extension of the name picks the reader; then defaults are filled in and the text is
 * cut to the intake limit. PDFs and pictures get a text recogniser passed in.
 */
import { strictText } from "@main/util/strict-text";
import { extensionOf, INTAKE_LIMITS } from "@shared/intake/file-intake";
import type { ExtractedDocument } from "./extraction";
import { withTextRecognition } from "./recognise-text";

type Reading = Pick<ExtractedDocument, "text"> & Partial<ExtractedDocument>;

/** Each kind loads its own reader. Nothing in a document is ever run, and nothing it names is fetched. */
async function read(extension: string, bytes: Uint8Array): Promise<Reading> {
  switch (extension) {
    case "txt":
      return { text: strictText(bytes) };
    case "docx":
      return (await import("./read-docx")).readDocx(bytes);
    case "eml":
      return (await import("./read-email")).readEmail(bytes);
    case "pdf": {
      const { readPdf } = await import("./read-pdf");
      return withTextRecognition((recognise) => readPdf(bytes, recognise));
    }
    default:
      // Any other extension is read as a picture. If recognise offers a turn, its text replaces
      // the first one unless it is null or undefined.
      return withTextRecognition(async (recognise) => {
        const { text, turn } = await recognise(bytes);
        return { text: (await turn?.()) ?? text };
      });
  }
}

export async function extractDocument(name: string, bytes: Uint8Array): Promise<ExtractedDocument> {
  const { text, partial = false, attachments = [], preview } = await read(extensionOf(name), bytes);
  // The length before the cut decides: one character over the limit already makes the document
  // partial.
  return {
    text: text.slice(0, INTAKE_LIMITS.text),
    partial: partial || text.length > INTAKE_LIMITS.text,
    attachments,
    ...(preview !== undefined && { preview }),
  };
}
