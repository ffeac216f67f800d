import { addOnce, forgetWish } from "../add-once";
import type { requestComms } from "../request";
import { cloudPeopleReply, createdPersonReply, type Namesake } from "./cloud-person";

export async function readNamesakes(request: typeof requestComms, name: string): Promise<Namesake[]> {
  return cloudPeopleReply.parse(await request({ kind: "cloudPeople", q: name })).data.people;
}

interface NewContact {
  name: string;
  purpose: string;
  /** As they were last read, if they were. */
  namesakes?: Namesake[];
}

const wishFor = (purpose: string) => `contact ${purpose}`;

/** Creates a private cloud contact, or goes on with the one that was created for the same purpose before. */
export const createContact = (
  request: typeof requestComms,
  { name, purpose, namesakes }: NewContact,
): Promise<Namesake> =>
  addOnce({
    wish: wishFor(purpose),
    known: namesakes,
    read: () => readNamesakes(request, name.trim()),
    isIt: (person) => person.name.trim() === name.trim(),
    send: async () =>
      createdPersonReply.parse(await request({ kind: "cloudPersonCreate", name })).data.person,
  });

/** The next contact for the same purpose is another one. */
export const forgetContact = (purpose: string) => forgetWish(wishFor(purpose));
