import type { IpcContext } from "@main/ipc/context";
import { checkDesktopUpdate } from "./update-check";

export function registerUpdateHandlers({ handle, shell }: IpcContext): void {
  handle("update:check", () => checkDesktopUpdate(shell.app.version));
}
