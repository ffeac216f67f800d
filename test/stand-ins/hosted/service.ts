import { mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { Content } from "./content/content-stores";
import { readSettings, type Settings } from "./settings";
import { openState, type State } from "./state";

export const PROFILES = ["travel", "travel-booked", "travel-plan3", "plain", "generic", "family"] as const;
export type Profile = (typeof PROFILES)[number];

/** Who signs in, unless a test says otherwise, and whose name stands on what is done. */
export const ACCOUNT = { id: "user-ada", label: "Ada Example", email: "ada@example.com" };
/** Somebody else with access to the same workspaces, and with a space of their own. */
const OTHER_ACCOUNT = { id: "user-ben", label: "Ben Example", email: "ben@example.com" };

export const accountOf = (id: string) => (id === OTHER_ACCOUNT.id ? OTHER_ACCOUNT : ACCOUNT);

export const MAIN_WORKSPACE = "example";
/** Not a workspace but the account's own space, which has pages and no records. A sign-in can lead there too. */
export const PERSONAL_CONTENT = "personal";
export const personalContentOf = (accountId: string) =>
  accountId === ACCOUNT.id ? PERSONAL_CONTENT : `${PERSONAL_CONTENT}-${accountId}`;
/** The workspace that shares conversations with its clients' teams. */
export const ENTERPRISE = "agency";

/** The application knows a household by this id of its records. */
const FAMILY_RECORDS = "family-groceries";

/** One workspace of the service, with its records, its settings and its pages. */
export interface Workspace {
  key: string;
  workspaceId: string;
  /** The two ids under which its records stand. */
  authorityId: string;
  recordsId: string;
  profile: Profile;
  folder: string;
  state: State;
  settings(): Settings;
}

/** All that the listeners share. */
export interface Service {
  origin: string;
  /** Sign-ins and tokens. */
  accounts: State;
  autoApprove: boolean;
  /** Opens a workspace, with the first records of its profile when it is new. */
  workspace(key?: string): Workspace;
  reset(key: string, profile: Profile): Workspace;
  /** The pages of a workspace, or with the key "personal" those of the account. */
  content(key: string): Content;
  resetContent(key: string): void;
}

/** The workspaces of the folder, each opened when first asked for. */
export function openWorkspaces(folder: string, firstProfile: Profile, seed: (workspace: Workspace) => void) {
  const open = new Map<string, Workspace>();

  function openWorkspace(key: string, profile: Profile): Workspace {
    const own = join(folder, "workspaces", key);
    mkdirSync(own, { recursive: true });
    const state = openState(join(own, "records.db"));
    const stored = state.get<Profile>("profile", "all");
    const workspace: Workspace = {
      key,
      workspaceId: `workspace-${key}`,
      authorityId: `authority-${key}`,
      recordsId: (stored ?? profile) === "family" ? FAMILY_RECORDS : `records-${key}`,
      profile: stored ?? profile,
      folder: own,
      state,
      settings: () => readSettings(state),
    };
    if (!stored) {
      state.transaction(() => {
        state.set("profile", "all", profile);
        seed(workspace);
      });
    }
    open.set(key, workspace);
    return workspace;
  }

  return {
    workspace: (key = MAIN_WORKSPACE) => open.get(key) ?? openWorkspace(key, firstProfile),
    reset(key: string, profile: Profile) {
      open.get(key)?.state.close();
      rmSync(join(folder, "workspaces", key), { recursive: true, force: true });
      return openWorkspace(key, profile);
    },
  };
}
