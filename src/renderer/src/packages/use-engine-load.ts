import { useAppStore } from "@renderer/store/app-store";
import { useEffect } from "react";

/**
 * Packages and skills are those of one engine in one project: loads now, and again when either changes. Also when the
 * engine has started or ended, since only a running one tells the skills of its packages.
 */
export function useEngineLoad(load: () => unknown): void {
  const subject = useAppStore(
    (state) => `${state.oruEngine} ${state.oruStatus === "running"} ${state.activeWorkspace?.path}`,
  );
  useEffect(() => void load(), [load, subject]);
}
