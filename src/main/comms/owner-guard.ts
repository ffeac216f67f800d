import { constants } from "node:fs";
import { type FileHandle, open } from "node:fs/promises";
import { join } from "node:path";
import { createFileAtomic } from "@main/storage/atomic-write";
import { sha256 } from "@main/util/digest";
import { COMMS_REFUSALS } from "@shared/comms/refusals";
import { errorCode } from "@shared/util/errors";

const FILE = "private-comms-owner.v1";
const DIGEST_LENGTH = 64;
const GROUP_AND_OTHERS = 0o077;
// Windows knows no such links, and always reports such permissions.
const NO_LINK = constants.O_NOFOLLOW ?? 0;
const HAS_PERMISSIONS = process.platform !== "win32";

async function readDigest(file: FileHandle): Promise<string> {
  const { mode, size } = await file.stat();
  const isPrivate = !HAS_PERMISSIONS || (mode & GROUP_AND_OTHERS) === 0;
  const isRecord = (mode & constants.S_IFMT) === constants.S_IFREG && size === DIGEST_LENGTH;
  const content = isRecord && isPrivate ? await file.readFile("latin1") : "";
  if (!/^[0-9a-f]{64}$/.test(content)) throw new Error(COMMS_REFUSALS.invalidOwner);
  return content;
}

/** Keeps the private messages of this computer to the one hosted account that saw them first, for good. */
export class CommsOwnerGuard {
  private readonly path: string;

  constructor(directory: string) {
    this.path = join(directory, FILE);
  }

  /** The digest of the account; null while there is none. */
  async read(): Promise<string | null> {
    const file = await open(this.path, constants.O_RDONLY | NO_LINK).catch((error: unknown) => {
      if (errorCode(error) === "ENOENT") return null;
      throw new Error(COMMS_REFUSALS.unreadableOwner, { cause: error });
    });
    return file && readDigest(file).finally(() => file.close());
  }

  async assert(accountId: string): Promise<void> {
    if (!/^[A-Za-z0-9_:@.-]{1,256}$/.test(accountId)) throw new Error(COMMS_REFUSALS.invalidAccount);
    const expected = sha256(accountId);
    const recorded = (await this.read()) ?? (await this.bind(expected));
    if (recorded !== expected) throw new Error(COMMS_REFUSALS.otherAccount);
  }

  /** Of two processes that bind at once, both find the record of the first. */
  private async bind(digest: string): Promise<string | null> {
    await createFileAtomic(this.path, digest).catch((error: unknown) => {
      if (errorCode(error) === "EEXIST") return;
      throw new Error(COMMS_REFUSALS.unboundOwner, { cause: error });
    });
    return this.read();
  }
}
