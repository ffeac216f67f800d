import mammoth from "mammoth";
import { measureArchive } from "./measure-archive";

/** It is all unpacked into memory, which the thread's own limit doesn't cover. */
const MAX_UNPACKED_BYTES = 100 * 1_048_576;

/** As much as the library's document tells of its parts. */
interface Part {
  type: string;
  value?: string;
  children?: Part[];
}

/** The library's own text has no breaks: the lines of an address run into each other. */
function textOf({ type, value = "", children = [] }: Part): string {
  if (type === "tab") return "\t";
  if (type === "break") return "\n";
  return value + children.map(textOf).join("") + (type === "paragraph" ? "\n\n" : "");
}

export async function readDocx(bytes: Uint8Array): Promise<{ text: string }> {
  const archive = Buffer.from(bytes);
  measureArchive(archive, MAX_UNPACKED_BYTES);
  let text = "";
  await mammoth.convertToHtml(
    { buffer: archive },
    {
      transformDocument(document: Part) {
        text = textOf(document);
        // None of it is needed as HTML.
        return { ...document, children: [] };
      },
    },
  );
  return { text };
}
