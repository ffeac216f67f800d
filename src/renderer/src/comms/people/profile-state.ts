import { errorMessage } from "@shared/util/errors";
import type { StoreApi } from "zustand/vanilla";
import type { requestComms } from "../request";
import type { CloudPerson, Namesake } from "./cloud-person";
import type { Activity, ContactCandidate, LocalIdentity, PersonEvent, PersonFeed } from "./person";

/** Items of a list, as far as they were loaded. */
export interface Loaded<Item> {
  items: Item[];
  /** Where the next page begins; empty at the end. */
  cursor: string;
}

export type ProfileError =
  "peopleGrantRequired" | "partial" | "photoTooLarge" | "replaceFailed" | "updateFailed";

export interface ProfileState {
  feeds: Loaded<PersonFeed>;
  identities: LocalIdentity[];
  activity: Activity;
  events: Loaded<PersonEvent>;
  candidates: Loaded<ContactCandidate>;
  /** The private cloud contact that the user linked to the person; empty while there is none. */
  cloudId: string;
  cloud: CloudPerson | null;
  /** A data address. */
  photo: string;
  /** Cloud contacts that may be the person, and the one whose details are being looked at. */
  matches: Namesake[];
  reviewed: CloudPerson | null;
  /** The cloud contact that was created here, to be linked. */
  createdId: string;
  /** How their conversations name the person, which may tell a number with its country. */
  handles: string[];
  /** What the activity is narrowed to. */
  channel: string;
  feed: PersonFeed | null;
  day: string;
  loading: boolean;
  /** Changes that run. A load that ends meanwhile must not free their buttons. */
  changes: number;
  error: ProfileError | null;
}

export interface ProfiledPerson {
  personId: string;
  /** Given for a cloud contact of whom the local index knows nothing. */
  directCloudId?: string;
  name: string;
}

/** What the halves of a profile share. */
export interface ProfileContext extends ProfiledPerson {
  /** The user's time zone. */
  zone: string;
  store: StoreApi<ProfileState>;
  request: typeof requestComms;
}

const NONE = { items: [], cursor: "" };

export const NO_MATCH = { matches: [], reviewed: null, createdId: "" };

/** What a new load begins with. The contact stays in sight until it is read again: the user may be editing it. */
export const NOTHING_LOADED = {
  feeds: NONE,
  identities: [],
  activity: { days: [], coverage: [], confirmed_total: 0, suggested_total: 0 },
  events: NONE,
  loading: true,
  error: null,
};

export const startOf = ({ directCloudId = "" }: ProfiledPerson): ProfileState => ({
  ...NOTHING_LOADED,
  ...NO_MATCH,
  handles: [],
  cloudId: directCloudId,
  cloud: null,
  candidates: NONE,
  photo: "",
  channel: "",
  feed: null,
  day: "",
  changes: 0,
});

export const isProfileBusy = ({ loading, changes }: ProfileState) => loading || changes > 0;

/** This device was connected without access to the user's contacts, or must be connected again. */
export const needsPeopleGrant = (error: unknown) =>
  error instanceof Error && error.message.includes("sign-in-again");

export function changeError(reason: unknown): ProfileError {
  if (needsPeopleGrant(reason)) return "peopleGrantRequired";
  return errorMessage(reason).includes("Invalid photo size") ? "photoTooLarge" : "updateFailed";
}
