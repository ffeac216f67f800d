import { createRequire } from "node:module";
import { dirname } from "node:path";
import type { Canvas } from "@napi-rs/canvas";
import { INTAKE_LIMITS } from "@shared/intake/file-intake";
import type { PDFPageProxy } from "pdfjs-dist/legacy/build/pdf.mjs";
import { type ExtractedDocument, MAX_PIXELS } from "./extraction";
import type { PictureText, RecogniseText } from "./recognise-text";

const MAX_PAGES = 100;
/** A page with less text is a scan. */
const MIN_TEXT_LENGTH = 30;
/** Recognition knows only Latin ones. */
const OTHER_LETTERS = /[^\P{L}\p{Script=Latin}]/u;
const SCALE = 1.5;
const PREVIEW_WIDTH = 640;
const MAX_PREVIEW_BYTES = 1_000_000;
/** Four bytes each once they are unpacked; an A4 page scanned at 900 dpi has fewer. */
const MAX_IMAGE_PIXELS = 80_000_000;

/** Some fonts name Chinese characters by the radicals that look the same, which no search would find. */
const RADICALS = /[\u2E80-\u2FDF]+/g;

// Both are large, and in the one file of this thread they would load with every document.
const loadCanvas = () => import("@napi-rs/canvas");
const loadReader = () => import("pdfjs-dist/legacy/build/pdf.mjs");

/** Of the letters' height: pieces that are nearer belong to one word. */
const MAX_GAP_IN_WORD = 0.05;

async function openPdf(bytes: Uint8Array) {
  const { getDocument } = await loadReader();
  const library = dirname(createRequire(import.meta.url).resolve("pdfjs-dist/package.json"));
  return getDocument({
    // It refuses a Buffer, and takes what it is given for itself.
    data: new Uint8Array(bytes),
    useSystemFonts: false,
    disableFontFace: true,
    isEvalSupported: false,
    maxImageSize: MAX_IMAGE_PIXELS,
    // Without these, some scans and Chinese documents come out empty, with no error.
    standardFontDataUrl: `${library}/standard_fonts/`,
    wasmUrl: `${library}/wasm/`,
    cMapUrl: `${library}/cmaps/`,
  });
}

/** The pieces with a space between them, except where a word goes on: browsers write a joined "fi" as a piece. */
async function textLayerOf(page: PDFPageProxy): Promise<string> {
  const { items } = await page.getTextContent();
  let text = "";
  let end: { x: number; y: number } | null = null;
  for (const item of items) {
    if (!("str" in item)) continue;
    const [across = 0, up = 0, , , x = 0, y = 0] = item.transform as number[];
    const size = Math.hypot(across, up);
    const goesOn = end !== null && Math.hypot(x - end.x, y - end.y) <= size * MAX_GAP_IN_WORD;
    text += end === null || goesOn || text.endsWith(" ") ? item.str : ` ${item.str}`;
    end = { x: x + (item.width * across) / size, y: y + (item.width * up) / size };
  }
  return text.replace(RADICALS, (radicals) => radicals.normalize("NFKC"));
}

async function hasPicture(page: PDFPageProxy): Promise<boolean> {
  const [{ OPS }, { fnArray }] = await Promise.all([loadReader(), page.getOperatorList()]);
  const pictures = [OPS.paintImageXObject, OPS.paintInlineImageXObject, OPS.paintImageMaskXObject];
  return fnArray.some((drawing) => pictures.includes(drawing));
}

/** Null for a page that is too large. */
async function draw(page: PDFPageProxy): Promise<Canvas | null> {
  const viewport = page.getViewport({ scale: SCALE });
  const { width, height } = viewport;
  if (width * height > MAX_PIXELS) return null;
  const { createCanvas } = await loadCanvas();
  const canvas = createCanvas(Math.ceil(width), Math.ceil(height));
  await page.render({ canvas: canvas as unknown as HTMLCanvasElement, viewport }).promise;
  return canvas;
}

async function previewOf(drawn: Canvas): Promise<string | undefined> {
  const { createCanvas } = await loadCanvas();
  const height = Math.ceil((drawn.height * PREVIEW_WIDTH) / drawn.width);
  // A narrow strip becomes gigabytes high.
  if (PREVIEW_WIDTH * height > MAX_PIXELS) return undefined;
  const small = createCanvas(PREVIEW_WIDTH, height);
  small.getContext("2d").drawImage(drawn, 0, 0, PREVIEW_WIDTH, height);
  const png = small.toBuffer("image/png");
  return png.length < MAX_PREVIEW_BYTES ? png.toString("base64") : undefined;
}

/** The text of each page after a line with its number. Pages without a text of their own are recognised. */
export async function readPdf(
  bytes: Uint8Array,
  recognise: RecogniseText,
): Promise<Pick<ExtractedDocument, "text" | "partial" | "preview">> {
  const loading = await openPdf(bytes);
  try {
    const document = await loading.promise;
    const last = Math.min(document.numPages, MAX_PAGES);
    let partial = document.numPages > last;
    const bodies: [number: number, own: string, body: PictureText][] = [];
    let length = 0;
    let preview: string | undefined;

    for (let number = 1; number <= last && length <= INTAKE_LIMITS.text; number++) {
      const page = await document.getPage(number);
      let body: PictureText = { text: await textLayerOf(page) };
      const isShort = body.text.trim().length < MIN_TEXT_LENGTH;
      // A few Chinese words may be all that a page says, or stand on a scan.
      const own = isShort && OTHER_LETTERS.test(body.text) ? `${body.text}\n` : "";
      const isScan = isShort && (!own || (await hasPicture(page)));
      if (isScan || number === 1) {
        const drawn = await draw(page);
        if (!drawn) {
          partial = true;
          continue;
        }
        if (number === 1) preview = await previewOf(drawn);
        if (isScan) body = await recognise(drawn.toBuffer("image/png"));
      }
      bodies.push([number, isScan ? own : "", body]);
      length += body.text.length;
      page.cleanup();
    }
    let text = "";
    for (const [number, own, body] of bodies)
      text += `\n[Page ${number}]\n${own}${(await body.turn?.()) ?? body.text}`;
    return { text, partial, preview };
  } finally {
    await loading.destroy();
  }
}
