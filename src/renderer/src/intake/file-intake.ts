import type { TextKey } from "@shared/i18n/translate";
import type { IntakeDestination, IntakeFile } from "@shared/intake/file-intake";
import { create } from "zustand";

export interface IntakeRequest {
  workspaceId: string;
  /** Where the documents go unless the user says otherwise. */
  destination?: IntakeDestination;
  /** Without them, the user picks files in a dialog of the system. */
  files?: IntakeFile[];
  /** Goes on with this batch instead of beginning one. */
  batchId?: string;
  /** Another one for every request. */
  nonce: number;
}

interface FileIntake {
  request: IntakeRequest | null;
  /** Why the last one could not begin. */
  refusal: TextKey | null;
  open(request: Omit<IntakeRequest, "nonce">): void;
  close(): void;
}

/** The import that is open above the window. There is never more than one. */
export const useFileIntake = create<FileIntake>()((set) => {
  let lastNonce = 0;
  return {
    request: null,
    refusal: null,
    open(request) {
      lastNonce = Math.max(lastNonce + 1, Date.now());
      set({ request: { ...request, nonce: lastNonce }, refusal: null });
    },
    close: () => set({ request: null }),
  };
});
