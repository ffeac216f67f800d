import type { HostedChange } from "@main/hosted/connection/hosted-context";
import { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { HostedError } from "@main/hosted/hosted-error";
import { createSecureCodec } from "@main/hosted/secure-codec";
import type { SecureStrings } from "@main/shell/desktop-types";
import { onTestFinished, vi } from "vitest";
import { createFakeShell } from "./fake-shell";
import type { HostedService } from "./hosted-service";
import { tempDir } from "./sandbox";

/** The connections of one run of the host. Another one on the same folder is the host after a restart. */
export function openConnections(
  directory = tempDir("data"),
  secrets: SecureStrings = createFakeShell().secrets,
) {
  const changed = vi.fn<(id: string, change: HostedChange) => void>();
  const codec = createSecureCodec(secrets, () => new HostedError("storage"));
  return { hosted: new HostedConnectionService(directory, codec, changed), changed, directory };
}

/** Signs in under the id; the user approves at once. */
export async function signIn(
  hosted: HostedConnectionService,
  service: HostedService,
  id = "office",
  workspace?: string,
  account?: "user-ben",
) {
  const { userCode } = await hosted.start(id, service.origin);
  await service.approve(userCode, workspace, account);
  const connection = await hosted.poll(id);
  if (!connection) throw new Error("The sign-in still waits for the user.");
  return connection;
}

/** As if that much time had gone by for this machine; its timers and the network go on. */
export function letPass(ms: number): void {
  const passed = performance.now() + ms;
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + ms });
  const counter = vi.spyOn(performance, "now").mockReturnValue(passed);
  onTestFinished(() => {
    vi.useRealTimers();
    counter.mockRestore();
  });
}
