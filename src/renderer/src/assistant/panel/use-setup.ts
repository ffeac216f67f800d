import { useCopilotStore } from "@renderer/content/copilot-store";
import { useAppStore } from "@renderer/store/app-store";
import type { CopilotSetup } from "@shared/assistant/copilot";
import { useCallback, useEffect, useRef, useState } from "react";

/** A reply may also tell that Sefa can't run; the keys are then not known. */
export type KnownSetup = Pick<CopilotSetup, "error"> & Partial<CopilotSetup>;

/** Whether Sefa can answer: checked on opening, and whenever the engine, its model or a key changes. Null while checking. */
export function useSetup(open: boolean, onFailure: (error: unknown) => void) {
  const engine = useAppStore(({ settings }) =>
    JSON.stringify([
      settings?.oruEngine,
      settings?.oruExecutablePath,
      settings?.defaultProvider,
      settings?.defaultModel,
    ]),
  );
  // The models file holds keys, too.
  const models = useAppStore((state) => state.customModels);
  const savedKeys = useCopilotStore((state) => state.savedKeys);
  const [setup, setSetup] = useState<KnownSetup | null>(null);
  const latest = useRef<object>(null);

  const check = useCallback(async () => {
    const own = {};
    latest.current = own;
    setSetup(null);
    try {
      const checked = await oruDesktop.copilot.setup();
      if (latest.current === own) setSetup(checked);
    } catch (error) {
      if (latest.current === own) onFailure(error);
    }
  }, [onFailure]);

  useEffect(() => {
    if (!open) return;
    void check();
    return () => {
      latest.current = null;
    };
  }, [open, engine, models, savedKeys, check]);

  return { setup, setSetup, check };
}
