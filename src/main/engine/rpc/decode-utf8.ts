import { isAscii } from "node:buffer";

/** ASCII is copied instead of decoded, which is several times faster on the megabytes of a large reply. */
export function decodeUtf8(bytes: Buffer): string {
  return bytes.toString(isAscii(bytes) ? "latin1" : "utf8");
}
