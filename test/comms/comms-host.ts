import type { CommsRequest } from "@shared/comms/comms-request";
import { startComms } from "@test/support/comms";
import { startHost } from "@test/support/host";
import { signIn } from "@test/support/hosted-connection";
import { startHostedService } from "@test/support/hosted-service";
import { freshHome, tempDir } from "@test/support/sandbox";

/** A host whose active workspace is signed in, with the stand-in comms tool and its sample. */
export async function startCommsHost(hostedWorkspace = "personal") {
  const { dataDir } = freshHome();
  const comms = startComms();
  const service = await startHostedService();
  const host = await startHost();
  const { hosted } = host.context.workspaceContent;
  const workspace = await host.workspaceManager.createWorkspace("Mine", tempDir("mine"));
  await signIn(hosted, service, workspace.id, hostedWorkspace);
  return {
    ...host,
    comms,
    service,
    hosted,
    dataDir,
    workspace,
    request: (value: unknown) => host.bridge.comms.request(value as CommsRequest),
    /** The command lines that the tool was run with. */
    commands: () => comms.runs().map(({ args }) => args.join(" ")),
  };
}
