import { MAX_LINE_BYTES } from "../limits";
import { decodeUtf8 } from "./decode-utf8";

const LINE_FEED = 0x0a;

/** Stands in the place of a line that was too long to keep. It is no JSON, and so counts as any bad line does. */
export const OVERLONG_LINE = `[a line of more than ${MAX_LINE_BYTES} bytes]`;

/** Cuts a byte stream into lines at LF only. Lines are decoded whole, so no read splits a character. */
export class LineSplitter {
  private unfinished: Buffer[] = [];
  private unfinishedBytes = 0;

  push(chunk: Buffer): string[] {
    const end = chunk.lastIndexOf(LINE_FEED);
    if (end === -1) {
      this.hold(chunk);
      return [];
    }
    const firstEnd = chunk.indexOf(LINE_FEED);
    this.hold(chunk.subarray(0, firstEnd));
    this.unfinished.push(chunk.subarray(firstEnd, end));
    const lines = this.flush();
    this.hold(chunk.subarray(end + 1));
    return lines;
  }

  /** Everything held, as lines; at the end of the stream, the text after the last LF. */
  flush(): string[] {
    const text = decodeUtf8(Buffer.concat(this.unfinished));
    this.unfinished = [];
    this.unfinishedBytes = 0;
    return text
      .split("\n")
      .map((line) => (line.endsWith("\r") ? line.slice(0, -1) : line))
      .filter((line) => line !== "");
  }

  private hold(piece: Buffer): void {
    this.unfinishedBytes += piece.length;
    if (this.unfinishedBytes <= MAX_LINE_BYTES) this.unfinished.push(piece);
    else this.unfinished = [Buffer.from(OVERLONG_LINE)];
  }
}
