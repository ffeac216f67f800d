import type { UpdateCheckResult } from "@shared/system/update-check";
import { quietly } from "../quietly";
import type { Store } from "../store";

export interface UpdateSlice {
  /** Set once a newer release is known. */
  updateInfo: UpdateCheckResult | null;
  updateDismissed: boolean;

  checkForUpdates(): Promise<void>;
  dismissUpdate(): void;
}

export const createUpdateSlice = ({ bridge, set }: Store): UpdateSlice => ({
  updateInfo: null,
  updateDismissed: false,

  async checkForUpdates() {
    const updateInfo = await quietly(bridge.updates.check());
    if (updateInfo?.updateAvailable) set({ updateInfo, updateDismissed: false });
  },

  dismissUpdate: () => set({ updateDismissed: true }),
});
