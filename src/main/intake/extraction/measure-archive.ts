import { inflateRawSync } from "node:zlib";

// The list at the end of a ZIP file: its own end, and one entry for each file.
const LIST_END = Buffer.from("PK\x05\x06", "latin1");
const LIST_END_LENGTH = 22;
const ENTRY_LENGTH = 46;
const HEADER_LENGTH = 30;
const STORED = 0;
/** One more stands for a list of another form, for huge archives. */
const MAX_COUNT = 0xfffe;
const OTHER_LIST = "What unpacks the archive could find more in it than was measured.";

/** Fails for a ZIP file that holds more than so many bytes. It unpacks each part, since the sizes it names can lie. */
export function measureArchive(archive: Buffer, max: number): void {
  const end = archive.lastIndexOf(LIST_END, archive.length - LIST_END_LENGTH);
  if (end < 0) throw new Error("The archive is cut off.");
  const disks = archive.readUInt32LE(end + 4);
  const count = archive.readUInt16LE(end + 10);
  const listLength = archive.readUInt32LE(end + 12);
  let at = archive.readUInt32LE(end + 16);
  if (disks !== 0 || count !== archive.readUInt16LE(end + 8) || count > MAX_COUNT || at + listLength !== end)
    throw new Error(OTHER_LIST);
  let left = max;
  for (let entry = 0; entry < count; entry++) {
    const method = archive.readUInt16LE(at + 10);
    const packed = archive.readUInt32LE(at + 20);
    const header = archive.readUInt32LE(at + 42);
    const start =
      header + HEADER_LENGTH + archive.readUInt16LE(header + 26) + archive.readUInt16LE(header + 28);
    const data = archive.subarray(start, start + packed);
    // Its limit must be above zero.
    left -= method === STORED ? data.length : inflateRawSync(data, { maxOutputLength: left + 1 }).length;
    if (left < 0) throw new Error("The archive is too large.");
    at += ENTRY_LENGTH + [28, 30, 32].reduce((sum, field) => sum + archive.readUInt16LE(at + field), 0);
  }
  if (at !== end) throw new Error(OTHER_LIST);
}
