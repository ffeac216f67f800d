/** JSON with tags for what JSON would lose. Bytes, long texts and long lists leave the JSON and travel beside it. */

export type Attachment = string | Uint8Array | unknown[];
/** A list leaves in slices. */
export type OutgoingAttachment = string | Uint8Array | unknown[][];

type Fields = Record<string, unknown>;

const TAG = "$oru";
const LONG_TEXT_LENGTH = 64 * 1024;
// Both count the items of the lists inside a list as well: a tree is long although none of its lists is.
const LONG_LIST_ITEMS = 4096;
const SLICE_ITEMS = 512;

type Tag =
  | ["undefined"]
  | ["number" | "bigint", string]
  | ["date", number | null]
  | ["bytes" | "buffer" | "text" | "list" | "plain list", attachment: number]
  | ["set", unknown[]]
  | ["map" | "record", [unknown, unknown][]];

/**
 * Only what needs a tag is copied: a copy of 100,000 records costs more to collect than they do to send. So a long
 * list's members are fixed now, but each is read when its slice leaves. Replace such records; don't change them.
 */
export function encodeValue(root: unknown): { json: string; attachments: OutgoingAttachment[] } {
  const attachments: OutgoingAttachment[] = [];
  const attach = (attachment: OutgoingAttachment) => attachments.push(attachment) - 1;
  let tagCount = 0;
  let itemsInJson = 0;

  function tagged(...tag: Tag) {
    tagCount++;
    return { [TAG]: tag };
  }

  const packEntries = (entries: Iterable<[unknown, unknown]>) =>
    Array.from(entries, ([key, value]): [unknown, unknown] => [pack(key), pack(value)]);

  function pack(value: unknown): unknown {
    switch (typeof value) {
      case "boolean":
        return value;
      case "string":
        return value.length < LONG_TEXT_LENGTH ? value : tagged("text", attach(value));
      case "number":
        return Number.isFinite(value) ? value : tagged("number", String(value));
      case "bigint":
        return tagged("bigint", String(value));
      case "undefined":
        return tagged("undefined");
      case "object":
        return value && packObject(value);
      default:
        throw new TypeError(`A ${typeof value} could not be cloned`);
    }
  }

  function packList(list: unknown[]): unknown {
    const tagsBefore = tagCount;
    const itemsBefore = itemsInJson;
    const slices: unknown[][] = [];
    let slice: unknown[] = [];
    let sliceFullAt = 0;
    let isCopyNeeded = false;
    // By index, since the members that an array lacks count as well.
    for (let at = 0; at < list.length; at++) {
      if (itemsInJson >= sliceFullAt) {
        slice = [];
        slices.push(slice);
        sliceFullAt = itemsInJson + SLICE_ITEMS;
      }
      itemsInJson++;
      const packed = pack(list[at]);
      slice.push(packed);
      if (packed !== list[at]) isCopyNeeded = true;
    }
    // The message itself stays a list, by which the reader tells it from a slice.
    if (list === root || itemsInJson - itemsBefore < LONG_LIST_ITEMS)
      return isCopyNeeded ? slices.flat() : list;

    itemsInJson = itemsBefore;
    // The reader is spared looking through a list that holds no tag.
    return tagged(tagCount === tagsBefore ? "plain list" : "list", attach(slices));
  }

  function packObject(value: object): unknown {
    if (Array.isArray(value)) return packList(value);
    if (Object.getPrototypeOf(value) === Object.prototype) return packRecord(value as Fields);
    // Bytes are copied now: their owner may change them while they wait in the queue.
    if (value instanceof Uint8Array) return tagged("bytes", attach(new Uint8Array(value)));
    if (value instanceof ArrayBuffer) return tagged("buffer", attach(new Uint8Array(value.slice(0))));
    if (ArrayBuffer.isView(value)) throw new TypeError(`A ${value.constructor.name} could not be cloned`);
    if (value instanceof Date) return tagged("date", value.getTime());
    if (value instanceof Set) return tagged("set", Array.from(value, pack));
    if (value instanceof Map) return tagged("map", packEntries(value));
    // Without its prototype, which may have a say in how it is written as JSON.
    return packRecord({ ...value });
  }

  function packRecord(value: Fields): unknown {
    if (Object.hasOwn(value, TAG) || Object.hasOwn(value, "__proto__")) {
      return tagged("record", packEntries(Object.entries(value)));
    }
    let record = value;
    for (const key in value) {
      const field = value[key];
      const packed = pack(field);
      if (packed === field) continue;
      if (record === value) record = { ...value };
      record[key] = packed;
    }
    return record;
  }

  return { json: JSON.stringify(pack(root)), attachments };
}

export function decodeValue(json: string, attachments: Attachment[]): unknown {
  const unpackEntries = (entries: [unknown, unknown][]) =>
    entries.map(([key, value]): [unknown, unknown] => [unpack(key), unpack(value)]);

  function unpack(value: unknown): unknown {
    if (typeof value !== "object" || value === null) return value;
    if (Array.isArray(value)) return value.map(unpack);
    const record = value as Fields;
    if (TAG in record) return untag(record[TAG] as Tag);
    for (const key of Object.keys(record)) record[key] = unpack(record[key]);
    return record;
  }

  function untag([kind, data]: Tag): unknown {
    switch (kind) {
      case "undefined":
        return undefined;
      case "number":
        return Number(data);
      case "bigint":
        return BigInt(data);
      case "date":
        return new Date(data ?? Number.NaN);
      case "text":
      case "bytes":
      case "plain list":
        return attachments[data];
      case "list":
        return unpack(attachments[data]);
      case "buffer":
        return (attachments[data] as Uint8Array).buffer;
      case "set":
        return new Set(data.map(unpack));
      case "map":
        return new Map(unpackEntries(data));
      case "record":
        return Object.fromEntries(unpackEntries(data));
    }
  }

  const parsed: unknown = JSON.parse(json);
  return json.includes(TAG) ? unpack(parsed) : parsed;
}
