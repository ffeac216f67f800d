import { lstat, readFile, readlink } from "node:fs/promises";
import { StringDecoder } from "node:string_decoder";
import { ownTurn } from "@main/util/own-turn";
import { quoteGitPath } from "@shared/git/git-path";
import { mapWithConcurrency } from "@shared/util/concurrency";

const FILE_MODE = "100644";
const LINK_MODE = "120000";
const LINE_FEED = 0x0a;
const FILES_READ_AT_ONCE = 8;
const BYTES_PER_TURN = 64 * 1024;
/** The diff is sent whole each time, and nobody reads more; a stray dump or video must not hold the host up. */
const MAX_BYTES_OF_ONE = 2 * 1024 * 1024;
const MAX_BYTES_OF_ALL = 8 * 1024 * 1024;
/** More are a folder that git should ignore, such as installed packages. */
const MAX_FILES = 1000;

interface NewFile {
  /** From the repository root. */
  path: string;
  absolutePath: string;
}

function newFileHeader(path: string, mode: string): string {
  const names = `${quoteGitPath(`a/${path}`)} ${quoteGitPath(`b/${path}`)}`;
  return `diff --git ${names}\nnew file mode ${mode}\nindex 0000000..0000000\n`;
}

/** A slice in each turn of the event loop: a few megabytes may be a million lines. */
async function markAsAdded(
  bytes: Buffer,
  encoding?: BufferEncoding,
): Promise<{ text: string; lineCount: number }> {
  const decoder = new StringDecoder(encoding);
  let text = "+";
  let lineCount = 1;
  for (let start = 0; start < bytes.length; start += BYTES_PER_TURN) {
    await ownTurn();
    const lines = decoder.write(bytes.subarray(start, start + BYTES_PER_TURN)).split("\n");
    text += lines.join("\n+");
    lineCount += lines.length - 1;
  }
  return { text: text + decoder.end(), lineCount };
}

async function buildNewFileDiff(path: string, content: Buffer, mode: string, encoding?: BufferEncoding) {
  const header = newFileHeader(path, mode);
  if (content.length === 0) return header;
  const endsWithLineFeed = content.at(-1) === LINE_FEED;
  const { text, lineCount } = await markAsAdded(
    endsWithLineFeed ? content.subarray(0, -1) : content,
    encoding,
  );
  const hunk = `--- /dev/null\n+++ ${quoteGitPath(`b/${path}`)}\n@@ -0,0 +1,${lineCount} @@\n${text}\n`;
  return header + hunk + (endsWithLineFeed ? "" : "\\ No newline at end of file\n");
}

/** What git itself prints for a file that is no text, or too big to compare. */
function unreadFileDiff(path: string): string {
  return `${newFileHeader(path, FILE_MODE)}Binary files /dev/null and ${quoteGitPath(`b/${path}`)} differ\n`;
}

/** A link shows where it points, as in git's own diffs, and never the file there, which may lie outside. */
async function readNewFileDiff({ path, absolutePath }: NewFile, encoding?: BufferEncoding) {
  const target = await readlink(absolutePath, "buffer").catch(() => null);
  if (target !== null) return buildNewFileDiff(path, target, LINK_MODE, encoding);
  const bytes = await readFile(absolutePath);
  return bytes.includes(0) ? unreadFileDiff(path) : buildNewFileDiff(path, bytes, FILE_MODE, encoding);
}

/** The smallest files get their room first. */
async function filesWithoutRoom(files: readonly NewFile[]): Promise<Set<NewFile>> {
  const sized = await mapWithConcurrency(files, FILES_READ_AT_ONCE, async (file) => {
    const stats = await lstat(file.absolutePath).catch(() => null);
    return { file, size: stats?.size ?? 0 };
  });
  const left = new Set<NewFile>();
  let room = MAX_BYTES_OF_ALL;
  for (const [index, { file, size }] of sized.sort((a, b) => a.size - b.size).entries()) {
    room -= size;
    if (room < 0 || size > MAX_BYTES_OF_ONE || index >= MAX_FILES) left.add(file);
  }
  return left;
}

/** A patch for each of the untracked files that can be read. */
export async function readNewFileDiffs(
  files: readonly NewFile[],
  encoding?: BufferEncoding,
): Promise<string[]> {
  const unread = await filesWithoutRoom(files);
  const patches = await mapWithConcurrency(files, FILES_READ_AT_ONCE, async (file) =>
    unread.has(file) ? unreadFileDiff(file.path) : readNewFileDiff(file, encoding).catch(() => ""),
  );
  return patches.filter(Boolean);
}
