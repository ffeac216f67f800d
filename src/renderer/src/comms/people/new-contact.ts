import type { requestComms } from "../request";
import { cloudPeopleReply, createdPersonReply, type Namesake } from "./cloud-person";

/**
 * By what a contact was wanted for, those of its name before it was first asked for. One that has appeared since is what
 * came of it, though the answer was lost or the view closed.
 */
const knownBefore = new Map<string, string[]>();

export async function readNamesakes(request: typeof requestComms, name: string): Promise<Namesake[]> {
  return cloudPeopleReply.parse(await request({ kind: "cloudPeople", q: name })).data.people;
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
    return createdPersonReply.parse(await request({ kind: "cloudPersonCreate", name })).data.person;
  } catch (reason) {
    const created = (await read().catch(() => [])).find(isNew);
    if (!created) throw reason;
    return created;
  }
}

/** The next contact for the same purpose is another one. */
export const forgetContact = (purpose: string) => knownBefore.delete(purpose);
