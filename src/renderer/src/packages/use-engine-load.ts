import { useAppStore } from "@renderer/store/app-store";
import { useEffect } from "react";

/** Packages and skills are those of one engine in one project: loads now, and again when either changes. */
export function useEngineLoad(load: () => unknown): void {
  const subject = useAppStore((state) => `${state.oruEngine} ${state.activeWorkspace?.path}`);
  useEffect(() => void load(), [load, subject]);
}
