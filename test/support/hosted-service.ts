import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { createInterface } from "node:readline";
import { rootCertificates } from "node:tls";
import type { ZolReference } from "@shared/content/workspace-references";
import { onTestFinished } from "vitest";
import type { z } from "zod";
import type { SharedConversation } from "../stand-ins/hosted/clients/client-conversations";
import type { faultSchema } from "../stand-ins/hosted/faults";
import type { Memory } from "../stand-ins/hosted/personal-memory";
import type { Draft } from "../stand-ins/hosted/private/mail";
import type { DirectoryPerson } from "../stand-ins/hosted/private/people";
import type { Row } from "../stand-ins/hosted/records/records";
import type { LoggedRequest } from "../stand-ins/hosted/request-log";
import type { Profile } from "../stand-ins/hosted/service";
import type { Settings } from "../stand-ins/hosted/settings";
import { tempDir } from "./sandbox";

const PROGRAM = join(import.meta.dirname, "../stand-ins/hosted/run.mjs");

/** Where the platform's `fetch` keeps the client that it sends with. */
const FETCH_CLIENT = Symbol.for("undici.globalDispatcher.1");

interface Addresses {
  origin: string;
  caFile: string;
  localUrl: string;
  credentialFile: string;
  controlUrl: string;
}

interface ServiceState {
  profile: Profile;
  settings: Settings;
  modelDigest: string;
  /** What the account keeps, and what the workspace has from its staff. */
  memories: Memory[];
  drafts: Draft[];
  people: DirectoryPerson[];
  sharedConversations: SharedConversation[];
  signIns: { userCode: string; connectionType: "workspace" | "personal"; decision: string }[];
  records: (Row & { revision: string })[];
}

interface Options {
  profile?: Profile;
  autoApprove?: boolean;
  /** Like an older service, which can't take a code from the browser. */
  noHandoff?: boolean;
}

/** The authorities of the services that run now. */
const trusted = new Set<string>();

/** Has this process's `fetch` trust the authority until the test ends, as NODE_EXTRA_CA_CERTS does for a new one. */
async function trustAuthority(caFile: string): Promise<void> {
  // The client is made by the first request.
  await fetch("data:,");
  const holder = globalThis as unknown as Record<symbol, object>;
  const Client = holder[FETCH_CLIENT]!.constructor as new (options: object) => object;
  const authority = readFileSync(caFile, "utf8");
  const update = () => {
    holder[FETCH_CLIENT] = new Client({ connect: { ca: [...rootCertificates, ...trusted] } });
  };
  trusted.add(authority);
  update();
  onTestFinished(() => {
    trusted.delete(authority);
    update();
  });
}

/**
 * The hosted service as a real process, with the first records of its profile; stopped when the test ends.
 * Hosts in this process reach it at once, and others that are started with `env`.
 */
export async function startHostedService({ profile = "travel", autoApprove, noHandoff }: Options = {}) {
  const state = tempDir("hosted-service");
  const switches = [...(autoApprove ? ["--auto-approve"] : []), ...(noHandoff ? ["--no-handoff"] : [])];
  let program: ChildProcess;

  async function start(): Promise<Addresses> {
    program = spawn(process.execPath, [PROGRAM, "--state", state, "--profile", profile, ...switches], {
      stdio: ["ignore", "pipe", "inherit", "ipc"],
    });
    const lines = createInterface({ input: program.stdout! });
    const [line] = await Promise.race([
      once(lines, "line"),
      once(program, "exit").then(() => Promise.reject(new Error("The hosted service didn't start."))),
    ]);
    return JSON.parse(line);
  }

  async function kill() {
    if (program.exitCode !== null || program.signalCode !== null) return;
    program.kill("SIGKILL");
    await once(program, "exit");
  }

  let addresses = await start();
  onTestFinished(kill);
  await trustAuthority(addresses.caFile);

  async function control<Reply = void>(path: string, body?: object, workspace = "example"): Promise<Reply> {
    const url = new URL(path, addresses.controlUrl);
    url.searchParams.set("workspace", workspace);
    const response = await fetch(url, {
      ...(body && {
        method: "POST",
        body: JSON.stringify(body),
        headers: { "content-type": "application/json" },
      }),
    });
    const reply = await response.json();
    if (!response.ok) throw new Error(`${path}: ${reply.error}`);
    return reply;
  }

  const { origin, caFile, localUrl, credentialFile } = addresses;

  /** A plain request, as any client would send it. */
  const send = (path: string, body?: object, token?: string) =>
    fetch(origin + path, {
      method: body ? "POST" : "GET",
      body: body && JSON.stringify(body),
      headers: { "content-type": "application/json", ...(token && { authorization: `Bearer ${token}` }) },
      redirect: "error",
    });

  /** Signs in without the product and returns the access token, for requests by `send`. */
  async function signIn(connectionType: "workspace" | "personal" = "workspace", workspace?: string) {
    const scopes = connectionType === "workspace" ? ["zol:read", "zol:write"] : ["content:personal"];
    const device = await send("/api/v1/auth/device", { clientName: "A test", connectionType, scopes });
    const { userCode, deviceCode } = (await device.json()).data;
    await control("/approve", { userCode }, workspace);
    const reply = await send("/api/v1/auth/device/token", { deviceCode });
    return (await reply.json()).data.token as string;
  }

  return {
    origin,
    caFile,
    localUrl,
    /** A ready credential for the local record service, which has the same records. */
    credentialFile,
    /** For a host that runs as a process of its own. */
    env: { NODE_EXTRA_CA_CERTS: caFile, ORU_DESKTOP_MORLEX_ORIGIN: origin },

    /**
     * The user's answer in the browser. Another workspace than "example" comes into being with its first use; "personal"
     * is the account's own space, and "agency" shares conversations with clients. The account "user-ben" is somebody else
     * than the one that signs in otherwise.
     */
    approve: (userCode: string, workspace?: string, account?: "user-ben") =>
      control("/approve", { userCode, account }, workspace),
    deny: (userCode: string) => control("/approve", { userCode, deny: true }),
    /** Ends all sign-ins, so that the user has to sign in again. */
    revoke: () => control("/revoke", {}),
    /** What the next fitting requests meet; see the modes in `stand-ins/hosted/faults.ts`. */
    fault: (fault: z.input<typeof faultSchema>) => control("/fault", fault),
    /** The requests so far, oldest first, or those after the given one. */
    log: (after = 0) => control<LoggedRequest[]>(`/log?after=${after}`),
    /** Somebody else writes a record. */
    record: (entity: string, id: string, values: Row["values"], workspace?: string) =>
      control<Row>("/record", { entity, id, values }, workspace),
    set: (settings: Settings, workspace?: string) => control<Settings>("/set", settings, workspace),
    /** A workspace anew. The account keeps its sign-ins, people, drafts and memories. */
    reset: (next: Profile = profile, workspace?: string) => control("/reset", { profile: next }, workspace),
    state: (workspace?: string) => control<ServiceState>("/state", undefined, workspace),
    /** How references name a record of a workspace that is no household. */
    reference: (entity: string, recordId: string, workspace = "example"): ZolReference => ({
      authority: "zol",
      authorityId: `authority-${workspace}`,
      workspaceId: `records-${workspace}`,
      entity,
      recordId,
    }),

    send,
    signIn,

    /** Ends the process between two instructions, as a power cut would. */
    kill,
    /** Starts it again with all it had, at the same addresses. */
    async restart() {
      await kill();
      addresses = await start();
    },
  };
}

export type HostedService = Awaited<ReturnType<typeof startHostedService>>;
