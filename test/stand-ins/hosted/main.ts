/*
 * Starts the whole service from the command line. Ports, token, databases and certificate live in
 * one state folder, so a second start finds what the first one made. The service object is put
 * together from that folder and handed to three listeners, two of which share one set of faults
 * and one request log. Once all of them listen, the credential file is written and a line of JSON
 * on standard output tells the caller where everything is.
 */
import { randomInt } from "node:crypto";
import { once } from "node:events";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { type AddressInfo, createServer, type Server } from "node:net";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { errorCode } from "@shared/util/errors";
import { loopbackCertificate } from "./certificate";
import { openContentStores } from "./content/content-stores";
import { controlRoute } from "./control";
import { createFaults } from "./faults";
import { listenControl, listenHosted, listenLocal } from "./listeners";
import { seedPeople } from "./private/people";
import { createRequestLog } from "./request-log";
import { seed } from "./seeds/seed";
import { openWorkspaces, PROFILES, type Service } from "./service";
import { changeSettings } from "./settings";
import { openState } from "./state";

const HELP = `A stand-in for the hosted service, on this machine only.

  --state <folder>    where it keeps everything; a second start goes on from there
  --profile <name>    the first records: ${PROFILES.join(", ")}
  --port <number>     of the hosted service; without one, a free port is chosen and kept
  --local-port <n>    of the local record service, in the same way
  --auto-approve      grants every sign-in by itself, at the desktop's second question
  --no-handoff        behaves like an older service, which can't take a code from the browser`;

const OPTIONS = {
  state: { type: "string", default: "out-hosted-service" },
  profile: { type: "string", default: "travel" },
  port: { type: "string" },
  "local-port": { type: "string" },
  "auto-approve": { type: "boolean", default: false },
  "no-handoff": { type: "boolean", default: false },
  help: { type: "boolean" },
} as const;

/** The text of a file that is written at the first start. */
async function kept(path: string, first: () => string | Promise<string>): Promise<string> {
  // The function runs only when the file is missing, so a port or token is chosen once. The mode
  // lets only the owner read the file, and applies only when it is created.
  if (!existsSync(path)) writeFileSync(path, await first(), { mode: 0o600 });
  return readFileSync(path, "utf8");
}

/**
 * Below the ports that systems hand out, so that nobody takes it while the service is down. Other services of this kind
 * may run, so it is tried first.
 */
async function freePort(): Promise<string> {
  // The upper bound is exclusive: 15000 to 29999.
  const port = randomInt(15_000, 30_000);
  const trial = createServer().listen(port, "127.0.0.1");
  try {
    await once(trial, "listening");
  } catch (error) {
    // Only a taken port leads to another try; any other error would come back each time and never
    // end the recursion.
    if (errorCode(error) !== "EADDRINUSE") throw error;
    return freePort();
  }
  // Waits until the trial server has let go of the port, since the caller is going to listen on
  // it.
  await once(trial.close(), "close");
  return String(port);
}

/**
 * The cast holds only for a TCP server that is already listening; before that, address() gives
 * null.
 */
const portOf = (server: Server) => (server.address() as AddressInfo).port;

export async function main(args: string[]): Promise<void> {
  const { values: options } = parseArgs({ args, options: OPTIONS });
  // Returns before anything is written, so asking for help leaves no state folder behind.
  if (options.help) return console.log(HELP);
  const profile = PROFILES.find((name) => name === options.profile);
  if (!profile) throw new Error(`There is no profile "${options.profile}".`);

  const folder = resolve(options.state);
  mkdirSync(folder, { recursive: true });
  // A port from the command line wins for this run and isn't stored; the kept one is neither read
  // nor made then.
  const port = Number(options.port ?? (await kept(join(folder, "port"), freePort)));
  const localPort = Number(options["local-port"] ?? (await kept(join(folder, "local-port"), freePort)));
  // The bound stays below 2 ** 48, the widest range that randomInt accepts. Keeping the token lets
  // a credential handed out earlier work after a restart.
  const token = await kept(join(folder, "local-token"), () => `local-${randomInt(2 ** 47).toString(36)}`);

  // Looked up before the database is opened, because the missing file is what marks a first start;
  // people are seeded only then.
  const isNew = !existsSync(join(folder, "accounts.db"));
  const accounts = openState(join(folder, "accounts.db"));
  if (isNew) seedPeople(accounts);

  const certificate = loopbackCertificate(folder);
  const service: Service = {
    origin: `https://127.0.0.1:${port}`,
    accounts,
    autoApprove: options["auto-approve"],
    ...openWorkspaces(folder, profile, seed),
    ...openContentStores(join(folder, "content")),
  };
  const workspace = service.workspace();
  if (options["no-handoff"]) changeSettings(workspace.state, { browserHandoff: false });

  // The control route gets this same object, so it works on the faults and the log that the two
  // record listeners use.
  const watch = { faults: createFaults(), log: createRequestLog(openState(join(folder, "log.db"))) };
  await listenHosted(service, watch, port, certificate);
  await listenLocal(service, watch, localPort, token);
  const control = await listenControl(controlRoute(service, watch));

  const localUrl = `http://127.0.0.1:${localPort}`;
  const credentialFile = join(folder, "credential.json");
  const { authorityId, recordsId } = workspace;
  const credential = {
    format: "zol-desktop-grant/1",
    url: `${localUrl}/`,
    authorityId,
    workspaceId: recordsId,
    token,
  };
  // Written only after the listeners are up, so whoever finds a new file can connect to the URL in
  // it.
  writeFileSync(credentialFile, JSON.stringify(credential), { mode: 0o600 });

  const controlUrl = `http://127.0.0.1:${portOf(control)}`;
  // The control port is known only now, since the system chose it.
  console.log(
    JSON.stringify({
      origin: service.origin,
      caFile: certificate.caFile,
      localUrl,
      credentialFile,
      controlUrl,
    }),
  );
  // Started by a test, it ends with the test, however that ends.
  process.once("disconnect", () => process.exit());
}
