import { decodeUtf8 } from "./decode-utf8";

const LINE_FEED = 0x0a;

/** Cuts a byte stream into lines at LF only. Lines are decoded whole, so no read splits a character. */
export class LineSplitter {
  private unfinished: Buffer[] = [];

  push(chunk: Buffer): string[] {
    const end = chunk.lastIndexOf(LINE_FEED);
    if (end === -1) {
      this.unfinished.push(chunk);
      return [];
    }
    this.unfinished.push(chunk.subarray(0, end));
    const lines = this.flush();
    this.unfinished.push(chunk.subarray(end + 1));
    return lines;
  }

  /** Everything held, as lines; at the end of the stream, the text after the last LF. */
  flush(): string[] {
    const text = decodeUtf8(Buffer.concat(this.unfinished));
    this.unfinished = [];
    return text
      .split("\n")
      .map((line) => (line.endsWith("\r") ? line.slice(0, -1) : line))
      .filter((line) => line !== "");
  }
}
