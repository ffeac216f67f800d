// Small real documents of each kind that file intake reads.
import { crc32, deflateRawSync, deflateSync } from "node:zlib";
import { createCanvas } from "@napi-rs/canvas";

const utf8 = (text: string) => Buffer.from(text);

/**
 * Sizes are in pixels of the canvas. The words are drawn at a fixed point, so another size may
 * need a `lie` that brings them back into view.
 */
interface ScanOptions {
  width?: number;
  height?: number;
  /** How the words lie on it, as the canvas puts it. */
  lie?: [number, number, number, number, number, number];
}

/** The words as a scanner would see them. */
export function scan(
  words: string,
  type: "png" | "jpeg" | "webp" = "png",
  { width = 900, height = 200, lie = [1, 0, 0, 1, 0, 0] }: ScanOptions = {},
): Buffer {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext("2d");
  // The ground is painted before the transform is set, so it covers the whole canvas however the
  // words lie. JPEG has no transparency that could stand for it.
  context.fillStyle = "white";
  context.fillRect(0, 0, width, height);
  context.fillStyle = "black";
  context.font = "48px sans-serif";
  context.setTransform(...lie);
  context.fillText(words, 40, 110);
  return type === "png" ? canvas.toBuffer("image/png") : canvas.toBuffer(`image/${type}` as "image/jpeg");
}

/**
 * Maps (x, y) to (200 - y, x): the words start at (90, 40) instead of (40, 110) and run downwards,
 * hence the tall canvas.
 */
export const ON_ITS_SIDE: ScanOptions = { width: 200, height: 900, lie: [0, 1, -1, 0, 200, 0] };
/**
 * Maps (x, y) to (900 - x, 200 - y), a half turn that fits the default size of `scan` only.
 */
export const ON_ITS_HEAD: ScanOptions = { lie: [-1, 0, 0, -1, 900, 200] };

/** A photo that is to be mirrored, which no turning does, as it notes in the byte order of most phones. */
export function mirroredPhoto(words: string): Buffer {
  const photo = scan(words, "jpeg", { lie: [-1, 0, 0, 1, 900, 0] });
  const note = "ffe1002245786966000049492a0008000000010012010300010000000200000000000000";
  // A JPEG opens with a start marker of two bytes, and the note has to come after it and before
  // the picture's own segments.
  return Buffer.concat([photo.subarray(0, 2), Buffer.from(note, "hex"), photo.subarray(2)]);
}

/** A page holds a line of text, also in pieces as browsers write it, or a picture that fills its width. */
type PdfPage = string | string[] | ({ scan: string } & ScanOptions);

interface PdfOptions {
  /** In points, of every page. */
  size?: [width: number, height: number];
  /**
   * Goes into the trailer dictionary as it stands, after /Size and /Root.
   */
  trailer?: string;
}

export function pdf(pages: PdfPage[], { size = [600, 800], trailer = "" }: PdfOptions = {}): Buffer {
  const objects: Buffer[] = [];
  // Returns the number of the new object. Numbers count from 1, as entry 0 of the table is the
  // head of the free ones, so the order of the calls decides every reference below.
  const add = (...parts: (string | Buffer)[]) => {
    objects.push(Buffer.concat(parts.map((part) => (typeof part === "string" ? utf8(part) : part))));
    return objects.length;
  };
  const stream = (dictionary: string, data: Buffer) =>
    add(`<< ${dictionary} /Length ${data.length} >>\nstream\n`, data, "\nendstream");

  const font = add("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
  // It shows the letters from "A" on, and says that they are the Chinese signs.
  const signs = Array.from(
    new Set(
      pages
        .flat()
        .join("")
        .match(/\p{Script=Han}/gu),
    ),
  );
  // Codes follow the first appearance of a sign: the five of "酒店在东京" become "A" to "E", and the
  // chart leads back from them. A code stays one byte for up to 63 different signs.
  const codeOf = (sign: string) => String.fromCharCode(65 + signs.indexOf(sign));
  // The chart wants UTF-16 with the high byte first, while Node writes the low one first, hence
  // the swap: "酒" becomes <9152>.
  const hex = (text: string) => `<${Buffer.from(text, "utf16le").swap16().toString("hex")}>`;
  const meanings = signs.map((sign) => `<${Buffer.from(codeOf(sign)).toString("hex")}> ${hex(sign)}`);
  const chart = stream(
    "",
    utf8(
      `begincmap 1 begincodespacerange <00> <ff> endcodespacerange ${signs.length} beginbfchar ${meanings.join(" ")} endbfchar endcmap`,
    ),
  );
  const chinese = add(`<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /ToUnicode ${chart} 0 R >>`);
  // Pages name their parent before it exists, so its number is worked out ahead. Font, chart and
  // Chinese font take 1 to 3 and each page takes three more, which makes 7 for one page. Another
  // `add` before the tree would have to change this sum.
  const tree = 4 + pages.length * 3;
  const kids = pages.map((page) => {
    const words = typeof page === "string" ? [page] : page;
    const isText = Array.isArray(words);
    // A text page has no picture, but the null object uses up a number so that each page still
    // counts three. For a scan the dictionary states 900 by 200, so its options must leave the
    // size alone.
    const image = isText
      ? add("null")
      : stream(
          "/Type /XObject /Subtype /Image /Width 900 /Height 200 /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode",
          scan(words.scan, "jpeg", words),
        );
    const name = isText && /\p{Script=Han}/u.test(words.join("")) ? "F2" : "F1";
    // Signs are replaced before the escaping, because a code can itself be a backslash: the 28th
    // sign gets 65 + 27 = 92.
    const written = (piece: string) => piece.replace(/\p{Script=Han}/gu, codeOf).replace(/[\\()]/g, "\\$&");
    // The pieces follow one another without a move in between, so they touch on the page though
    // each is written on its own. A picture is drawn 600 wide and 133 high, which keeps the
    // proportions of 900 by 200.
    const drawing = isText
      ? `BT /${name} 12 Tf 50 700 Td ${words.map((piece) => `/Span BMC (${written(piece)}) Tj EMC`).join(" ")} ET`
      : "q 600 0 0 133 0 500 cm /Im Do Q";
    const content = stream("/Filter /FlateDecode", deflateSync(drawing));
    const resources = `<< /Font << /F1 ${font} 0 R /F2 ${chinese} 0 R >> /XObject << /Im ${image} 0 R >> >>`;
    return add(
      `<< /Type /Page /Parent ${tree} 0 R /MediaBox [0 0 ${size.join(" ")}] /Resources ${resources} /Contents ${content} 0 R >>`,
    );
  });
  // Must be the first object after the pages, or it would not get the number in `tree`.
  add(`<< /Type /Pages /Count ${kids.length} /Kids [${kids.map((kid) => `${kid} 0 R`).join(" ")}] >>`);
  const root = add(`<< /Type /Catalog /Pages ${tree} 0 R >>`);

  const parts = [utf8("%PDF-1.7\n")];
  let length = parts[0]!.length;
  const offsets = objects.map((object, index) => {
    const part = Buffer.concat([utf8(`${index + 1} 0 obj\n`), object, utf8("\nendobj\n")]);
    // Taken before the part is counted. The header has 9 bytes, so object 1 is listed at
    // 0000000009. The space before the line break brings each entry to the 20 bytes that the
    // format demands.
    const offset = length;
    parts.push(part);
    length += part.length;
    return `${String(offset).padStart(10, "0")} 00000 n \n`;
  });
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${offsets.join("")}`;
  // By now `length` is the size of everything before the table, and so the position that startxref
  // has to give.
  const end = `trailer\n<< /Size ${objects.length + 1} /Root ${root} 0 R ${trailer} >>\nstartxref\n${length}\n%%EOF\n`;
  return Buffer.concat([...parts, utf8(table + end)]);
}

/** Asks for a password that nobody has. */
export const encryptedPdf = (): Buffer =>
  pdf(["Hidden"], {
    trailer:
      `/ID [<${"00".repeat(16)}> <${"00".repeat(16)}>] ` +
      `/Encrypt << /Filter /Standard /V 2 /R 3 /Length 128 /P -4 /O <${"11".repeat(32)}> /U <${"22".repeat(32)}> >>`,
  });

/** `claimed` is the size that each part says to have when it is unpacked. */
export function zip(files: Record<string, Buffer>, claimed?: number): Buffer {
  const local: Buffer[] = [];
  const listed: Buffer[] = [];
  let offset = 0;
  for (const [name, data] of Object.entries(files)) {
    const packed = deflateRawSync(data);
    // An entry's local header and its line in the closing list have these 26 bytes in common, so
    // they are built once. Method 8 is deflate; what is not written stays zero.
    const shared = Buffer.alloc(26);
    shared.writeUInt16LE(20, 0);
    shared.writeUInt16LE(8, 4);
    shared.writeUInt32LE(crc32(data), 10);
    shared.writeUInt32LE(packed.length, 14);
    // Only the stated size gives way to `claimed`. Checksum and packed length remain true, so the
    // real size shows only on unpacking.
    shared.writeUInt32LE(claimed ?? data.length, 18);
    // Counts characters, while the name is written as UTF-8, so names have to be ASCII.
    shared.writeUInt16LE(name.length, 22);
    const place = Buffer.alloc(14);
    place.writeUInt32LE(offset, 10);
    const part = Buffer.concat([utf8("PK\x03\x04"), shared, utf8(name), packed]);
    local.push(part);
    listed.push(Buffer.concat([utf8("PK\x01\x02\x14\x00"), shared, place, utf8(name)]));
    offset += part.length;
  }
  const list = Buffer.concat(listed);
  const end = Buffer.alloc(18);
  // The count stands here twice, for this disk and for the whole archive. withoutCount in the
  // extraction test blanks exactly these four bytes.
  end.writeUInt16LE(listed.length, 4);
  end.writeUInt16LE(listed.length, 6);
  end.writeUInt32LE(list.length, 8);
  // After the loop `offset` is the length of all local parts, which is where the list begins.
  end.writeUInt32LE(offset, 12);
  return Buffer.concat([...local, list, utf8("PK\x05\x06"), end]);
}

const PACKAGE = "http://schemas.openxmlformats.org/package/2006";
const WORD = "http://schemas.openxmlformats.org/wordprocessingml/2006/main";
const OFFICE = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument";

/**
 * The text is put into the XML unescaped, so callers can close the run and add markup such as a
 * line break, and have to escape what is not meant as markup.
 */
export const docx = (text: string, claimed?: number): Buffer =>
  zip(
    {
      "[Content_Types].xml": utf8(
        `<Types xmlns="${PACKAGE}/content-types"><Default Extension="xml" ContentType="application/xml"/></Types>`,
      ),
      "_rels/.rels": utf8(
        `<Relationships xmlns="${PACKAGE}/relationships"><Relationship Id="r" Type="${OFFICE}" Target="word/document.xml"/></Relationships>`,
      ),
      "word/document.xml": utf8(
        `<w:document xmlns:w="${WORD}"><w:body><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:body></w:document>`,
      ),
    },
    claimed,
  );

interface Attachment {
  name?: string;
  bytes: Buffer;
  /** Of a picture that the text shows. */
  contentId?: string;
}

export function email(
  /** Both are the same text in two forms. */
  body: { text?: string; html?: string },
  attachments: Attachment[] = [],
  subject = "Your booking",
): Buffer {
  // Each part ends with a line break, so that the next boundary starts a line of its own. Base64
  // is broken after 76 characters, the longest line that MIME allows for it.
  const parts = [
    ...Object.entries(body).map(
      ([kind, text]) =>
        `Content-Type: text/${kind === "html" ? "html" : "plain"}; charset=utf-8\r\n\r\n${text}\r\n`,
    ),
    ...attachments.map(
      ({ name, bytes, contentId }) =>
        `Content-Type: ${contentId ? `image/png\r\nContent-ID: ${contentId}` : "application/octet-stream"}\r\n` +
        `Content-Disposition: attachment${name ? `; filename="${name}"` : ""}\r\n` +
        `Content-Transfer-Encoding: base64\r\n\r\n${bytes.toString("base64").replace(/.{76}/g, "$&\r\n")}\r\n`,
    ),
  ];
  const head = [
    "From: Quinta Hotel <desk@quinta.example>",
    "To: Ada <ada@example.org>, Ben <ben@example.org>",
    `Subject: ${subject}`,
    "Date: Mon, 02 Mar 2026 10:00:00 +0100",
    "MIME-Version: 1.0",
    `Content-Type: multipart/${Object.keys(body).length > 1 ? "alternative" : "mixed"}; boundary="part"`,
  ].join("\r\n");
  return utf8(`${head}\r\n\r\n${parts.map((part) => `--part\r\n${part}`).join("")}--part--\r\n`);
}
