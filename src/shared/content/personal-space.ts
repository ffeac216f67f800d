import { PERSONAL_CONTENT_WORKSPACE_ID } from "./content-model";

const BESIDE = `${PERSONAL_CONTENT_WORKSPACE_ID}:`;

/**
 * The store of the personal space that belongs to the workspace's account. "Personal" itself may show another account's:
 * that of whoever has signed in to it.
 */
export const personalSpaceOf = (workspaceId: string): string => BESIDE + workspaceId;

/** The workspace of such a store; undefined for "Personal" and for every workspace. */
export const workspaceBeside = (storeId: string): string | undefined =>
  storeId.startsWith(BESIDE) ? storeId.slice(BESIDE.length) : undefined;

export const isPersonalSpace = (storeId: string): boolean =>
  storeId === PERSONAL_CONTENT_WORKSPACE_ID || storeId.startsWith(BESIDE);
