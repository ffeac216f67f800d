import { useAppStore } from "@renderer/store/app-store";
import { discardQuestion } from "@renderer/store/interface/confirm-slice";

/** Before what the user has typed is dropped by a button, which mostly goes with it. */
export async function askDiscard(discard: () => void): Promise<void> {
  const isSure = await useAppStore.getState().requestConfirm(discardQuestion());
  // The question first gives the focus back to the button, so that the keyboard goes on from there.
  if (isSure) setTimeout(discard);
}
