import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { docx, email, pdf, scan } from "@test/intake/documents";

/** One document of each kind that can be handed in. They speak of the people and trips of the hosted workspace. */
export function writeDocumentsToDrop(folder: string): void {
  const receipt = pdf(["Ryokan Hana, Kyoto. Received with thanks: EUR 900 for the Rivera family."]);
  const documents = {
    "Ryokan receipt.pdf": receipt,
    "Scanned rail ticket.png": scan("Island Rail: Kyoto to Tokyo"),
    "Wishes of the Rivera family.docx": docx("The Rivera family would like a garden visit in Kyoto."),
    "Your room in Kyoto.eml": email(
      { text: "Dear Ana Rivera,\r\n\r\nyour room in Kyoto is confirmed. The receipt is attached." },
      [{ name: "Ryokan receipt.pdf", bytes: receipt }],
      "Your room in Kyoto",
    ),
  };
  mkdirSync(folder, { recursive: true });
  for (const [name, bytes] of Object.entries(documents)) writeFileSync(join(folder, name), bytes);
}
