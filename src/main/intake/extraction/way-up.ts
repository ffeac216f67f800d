import type { Canvas, Image } from "@napi-rs/canvas";

/** Of the longer side, in pixels. In one of these copies, the letters of any print are a few pixels high. */
const SIZES = [700, 500, 350, 250, 175];
const TILE = 16;
/** From tile to tile across the lines. They overlap, so that a single line of print lies well in some of them. */
const TILE_STEP = TILE / 4;
/** Of 255: neighbours that differ by more are an edge. */
const EDGE = 20;
/** Of a pixel's four bytes: the one that counts most for how light it looks. */
const GREEN = 1;

/** How to turn a picture right, as photos note it. */
const FROM_ITS_HEAD = 3;
const FROM_ITS_LEFT = 8;
const FROM_ITS_RIGHT = 6;

/** The rows of a picture, or its columns. */
interface Lines {
  count: number;
  /** From one to the next in the picture's data. */
  step: number;
}

/** How many edges there are in each line of a tile. */
type Edges = number[];

export async function copyOf(picture: Image, scale: number): Promise<Canvas> {
  const { createCanvas } = await import("@napi-rs/canvas");
  const canvas = createCanvas(Math.ceil(picture.width * scale), Math.ceil(picture.height * scale));
  const context = canvas.getContext("2d");
  // What is transparent would become black.
  context.fillStyle = "white";
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.imageSmoothingQuality = "high";
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

function edgesFrom(pixels: DataView, start: number, step: number): number {
  let edges = 0;
  let last = pixels.getUint8(start);
  for (let place = 1; place <= TILE; place++) {
    const next = pixels.getUint8(start + place * step);
    if (Math.abs(next - last) > EDGE) edges++;
    last = next;
  }
  return edges;
}

function tilesOf(pixels: DataView, lines: Lines, across: Lines): Edges[] {
  const tiles: Edges[] = [];
  for (let line = 0; line + TILE <= lines.count; line += TILE_STEP) {
    for (let place = 0; place + TILE < across.count; place += TILE) {
      const start = line * lines.step + place * across.step + GREEN;
      tiles.push(
        Array.from({ length: TILE }, (_, next) => edgesFrom(pixels, start + next * lines.step, across.step)),
      );
    }
  }
  return tiles;
}

/** Lines of print are full of edges, and there are none between them. In a photo, hardly a tile looks like that. */
function printIn(tiles: Edges[]): Edges[] {
  const busy = tiles.filter((edges) => Math.max(...edges) >= TILE / 4);
  const print = busy.filter(
    (edges) => Math.max(...edges) > TILE / 2 && edges.filter((count) => count === 0).length > TILE / 3,
  );
  return print.length >= Math.max(5, busy.length / 5) ? print : [];
}

/** Letters differ in height, but nearly all end on the line that they stand on: the greatest step is there. */
function standsOnItsFirstLines(print: Edges[]): boolean {
  const steps = print.flatMap((edges) => edges.map((count, line) => count - (edges[line - 1] ?? count)));
  return steps.reduce((sum, step) => sum + step ** 3, 0) > 0;
}

/** Answers the ways to turn a picture that shows print on its side or on its head, the likeliest first. */
export async function waysToTurn(image: Uint8Array): Promise<number[]> {
  const { loadImage } = await import("@napi-rs/canvas");
  const picture = await loadImage(image);
  const inRows: Edges[] = [];
  const inColumns: Edges[] = [];
  for (const size of SIZES) {
    const copy = await copyOf(picture, Math.min(1, size / Math.max(picture.width, picture.height)));
    const { data, width, height } = copy.getContext("2d").getImageData(0, 0, copy.width, copy.height);
    const rows = { count: height, step: width * 4 };
    const columns = { count: width, step: 4 };
    const pixels = new DataView(data.buffer);
    inRows.push(...printIn(tilesOf(pixels, rows, columns)));
    inColumns.push(...printIn(tilesOf(pixels, columns, rows)));
  }
  if (inRows.length >= inColumns.length) return standsOnItsFirstLines(inRows) ? [FROM_ITS_HEAD] : [];
  return standsOnItsFirstLines(inColumns) ? [FROM_ITS_LEFT, FROM_ITS_RIGHT] : [FROM_ITS_RIGHT, FROM_ITS_LEFT];
}
