import type { ZolReference } from "@shared/content/workspace-references";

/** Saves the stored file of a file record to where the user picks. */
export async function saveOriginal(workspaceId: string, reference: ZolReference) {
  const reply = await oruDesktop.zol.saveFile(workspaceId, reference);
  // Everywhere else this code speaks of the keyring. Here it is the place that the user has picked.
  return !reply.ok && reply.error === "storage" ? { ...reply, error: "not-saved" } : reply;
}
