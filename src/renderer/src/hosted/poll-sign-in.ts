import type { DeviceAuthorization } from "@shared/hosted/sign-in";
import type { IpcResult } from "@shared/ipc/ipc-result";

const OFFLINE = { ok: false as const, error: "offline" };
const EXPIRED = { ok: false as const, error: "authorization-expired" };

/**
 * Asks how a sign-in goes, at the pace that the service wants, until the returned function is called: no reply is heard
 * after that. An ok reply with null means that the user has not answered yet.
 */
export function pollSignIn<Result>(
  { expiresAt, interval }: DeviceAuthorization,
  ask: () => Promise<IpcResult<Result | null>>,
  hear: (reply: IpcResult<Result | null>) => void,
): () => void {
  let isOver = false;
  const wait = () => setTimeout(poll, interval * 1_000);
  let timer = wait();

  async function poll() {
    const reply = Date.now() >= expiresAt ? EXPIRED : await ask().catch(() => OFFLINE);
    if (isOver) return;
    timer = wait();
    hear(reply);
  }

  return () => {
    isOver = true;
    clearTimeout(timer);
  };
}
