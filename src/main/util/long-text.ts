import { isAscii } from "node:buffer";

/**
 * As `toString`, which blocks the event loop for tens of milliseconds to make room for megabytes on the engine's heap.
 * Plain characters can stay outside of it.
 */
export const longText = (bytes: Buffer): string => bytes.toString(isAscii(bytes) ? "latin1" : "utf8");
