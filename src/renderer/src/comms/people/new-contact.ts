import { type requestComms, row, rows, str } from "../replies";

/** A private cloud contact of whom only the name is known. */
export interface Namesake {
  id: string;
  name: string;
}

/**
 * By what a contact was wanted for, those of its name before it was first asked for. One that has appeared since is what
 * came of it, though the answer was lost or the view closed.
 */
const knownBefore = new Map<string, string[]>();

export async function readNamesakes(request: typeof requestComms, name: string): Promise<Namesake[]> {
  const { data } = await request({ kind: "cloudPeople", q: name });
  return rows(row(data).people).map((person) => ({ id: str(person.id), name: str(person.name) }));
}

interface NewContact {
  name: string;
  purpose: string;
  /** As they were last read, if they were. */
  namesakes?: Namesake[];
}

/** Creates a private cloud contact, or goes on with the one that was created for the same purpose before. */
export async function createContact(
  request: typeof requestComms,
  { name, purpose, namesakes }: NewContact,
): Promise<Namesake> {
  const read = () => readNamesakes(request, name.trim());
  const isNew = (person: Namesake) =>
    person.name.trim() === name.trim() && !knownBefore.get(purpose)?.includes(person.id);

  let known = namesakes;
  if (knownBefore.has(purpose)) {
    known = await read();
    const created = known.find(isNew);
    if (created) return created;
  }
  known ??= await read();
  knownBefore.set(
    purpose,
    known.map(({ id }) => id),
  );
  try {
    const { data } = await request({ kind: "cloudPersonCreate", name });
    const { id, name: saved } = row(row(data).person);
    return { id: str(id), name: str(saved) };
  } catch (reason) {
    const created = (await read().catch(() => [])).find(isNew);
    if (!created) throw reason;
    return created;
  }
}

/** The next contact for the same purpose is another one. */
export const forgetContact = (purpose: string) => knownBefore.delete(purpose);
