// Reads a PDF or a picture with the libraries alone, as the host's thread does with its limits and checks.
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { dirname } from "node:path";

/**
 * Resolving the package.json gives the package's folder wherever it is installed, as long as this
 * script can reach the package and it exposes that file.
 */
const folderOf = (name) => dirname(createRequire(import.meta.url).resolve(`${name}/package.json`));
const [path] = process.argv.slice(2);
const bytes = await readFile(path);

async function recognise(image) {
  const { createWorker } = await import("tesseract.js");
  const langPath = `${folderOf("@tesseract.js-data/eng")}/4.0.0`;
  // The language data comes from the installed package, and without a cache no run profits from an
  // earlier one.
  const engine = await createWorker("eng", 1, { langPath, cacheMethod: "none" });
  const { data } = await engine.recognize(image);
  await engine.terminate();
  return data.text;
}

async function readPdf() {
  const { createCanvas } = await import("@napi-rs/canvas");
  const { getDocument } = await import("pdfjs-dist/legacy/build/pdf.mjs");
  const folder = folderOf("pdfjs-dist");
  // The bytes are copied into a plain Uint8Array because pdf.js refuses a Node Buffer.
  const document = await getDocument({
    data: new Uint8Array(bytes),
    disableFontFace: true,
    standardFontDataUrl: `${folder}/standard_fonts/`,
    wasmUrl: `${folder}/wasm/`,
  }).promise;
  let text = "";
  for (let number = 1; number <= document.numPages; number++) {
    const page = await document.getPage(number);
    const { items } = await page.getTextContent();
    text += items.map(({ str }) => str).join(" ");
    // Text is taken from all pages, but a picture is drawn of the first alone. At scale 1.5, a
    // page of 612 by 792 points becomes 918 by 1188 pixels.
    if (number > 1) continue;
    const viewport = page.getViewport({ scale: 1.5 });
    const canvas = createCanvas(viewport.width, viewport.height);
    await page.render({ canvas, viewport }).promise;
    canvas.toBuffer("image/png");
  }
  return text;
}

const text = await (path.endsWith(".pdf") ? readPdf() : recognise(bytes));
// The exit code tells the caller that the expected word was not read, so a fast but failed run
// does not pass for a good one.
if (!text.includes("harbour")) process.exitCode = 1;
