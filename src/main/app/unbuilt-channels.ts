import type { IpcContext } from "@main/ipc/context";
import { assertTrustedSender } from "@main/ipc/validation";
import { NOT_BUILT_MESSAGE } from "@shared/ipc/not-built";

/** Gives every channel that is still without a handler one plain refusal. */
export function refuseUnbuiltChannels({ shell, unhandled }: IpcContext): void {
  for (const name of unhandled()) {
    shell.ipc.handle(name, (caller) => {
      assertTrustedSender(caller);
      throw new Error(NOT_BUILT_MESSAGE);
    });
  }
}
