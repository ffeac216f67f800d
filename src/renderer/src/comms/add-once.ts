interface Entry {
  id: string;
}

interface Addition<Added extends Entry, Listed extends Added> {
  /** Says what the user wants. Whoever asks for the same again, before it is forgotten, means the same one. */
  wish: string;
  /** What there is, as it was last read, if it was. */
  known?: Entry[];
  read(): Promise<Listed[]>;
  /** Whether one that has appeared is what was asked for. */
  isIt(entry: Listed): boolean;
  send(): Promise<Added>;
}

/**
 * By each wish, the ids from before it was first sent. One that has appeared since is what came of it, though the answer
 * was lost or the view closed.
 */
const knownBefore = new Map<string, string[]>();

/** Adds something, or goes on with what was added before, where the service can't tell a repeated request. */
export async function addOnce<Added extends Entry, Listed extends Added>({
  wish,
  known,
  read,
  isIt,
  send,
}: Addition<Added, Listed>): Promise<Added> {
  const isNew = (entry: Listed) => isIt(entry) && !knownBefore.get(wish)?.includes(entry.id);
  let before = known;
  if (knownBefore.has(wish)) {
    const listed = await read();
    const added = listed.find(isNew);
    if (added) return added;
    before = listed;
  }
  before ??= await read();
  knownBefore.set(
    wish,
    before.map(({ id }) => id),
  );
  try {
    return await send();
  } catch (reason) {
    const added = (await read().catch(() => [])).find(isNew);
    if (!added) throw reason;
    return added;
  }
}

/** The next time, another one is meant. */
export const forgetWish = (wish: string) => knownBefore.delete(wish);
