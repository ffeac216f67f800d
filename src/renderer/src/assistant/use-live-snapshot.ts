import { useCopilotStore } from "@renderer/content/copilot-store";
import { useEffect } from "react";

/** Keeps the conversation in the store as the host last told it. */
export function useLiveSnapshot(): void {
  useEffect(() => {
    const { setSnapshot } = useCopilotStore.getState();
    const { get, onChanged } = oruDesktop.copilot;
    let changed = false;
    const undo = onChanged((pushed) => {
      changed = true;
      setSnapshot(pushed);
    });
    get().then(
      (first) => changed || setSnapshot(first),
      // The panel asks again, and tells when it gets no answer either.
      () => {},
    );
    return undo;
  }, []);
}
