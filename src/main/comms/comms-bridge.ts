import { randomUUID } from "node:crypto";
import { homedir } from "node:os";
import { join } from "node:path";
import { appLog } from "@main/log/app-log";
import {
  type BridgeRequest,
  type CommsEnvelope,
  EXPECTED_OPERATION,
  type IndexRequest,
  type TopicReaderRequest,
  validateCommsRequest,
} from "@shared/comms/comms-request";
import { argumentId } from "@shared/comms/request-parts";
import { errorMessage } from "@shared/util/errors";
import { listOf, recordOf } from "@shared/util/loose";
import { accepts } from "@shared/util/shapes";
import { commsArgs } from "./comms-args";
import { runCommsTool, runTopicTool } from "./comms-tool";
import { readEmailMessage } from "./email/read-email-message";
import { type CommsIndex, createCommsIndex } from "./index/comms-index";
import { type PortedRequest, TS_PORTED_KINDS } from "./index/ported-kinds";
import { CommsWriter } from "./writer/comms-writer";
import { WRITTEN_KINDS, type WriteRequest } from "./writer/written-kinds";

/** Where the tool is found without MORLEX_COMMS_CLI_PATH. */
const defaultTool = () => join(homedir(), "Documents/Hearthfile/tools/comms");

/** What takes minutes; whatever the tool has printed by its end counts. */
const LONG_KINDS = ["refresh", "classifyOlder", "classifyNew", "sourceProbe"];

interface LongList {
  isCut(reply: CommsEnvelope): boolean;
  /** Has the tool list the rest, too. */
  args: string[];
}

/** Where the end of a list is nothing that the user can do without. */
const LONG_LISTS: Partial<Record<BridgeRequest["kind"], LongList>> = {
  // Most topics come after the people.
  groups: {
    isCut: ({ items }) => listOf(items).length >= 200,
    args: ["group", "list", "--limit", "100000", "--json"],
  },
  // What the user was to be reminded of stands where its old message does.
  attention: {
    isCut: ({ lanes }) =>
      ["to_do", "later"].some((lane) => recordOf(recordOf(lanes)[lane]).truncated === true),
    args: ["attention", "--limit", "1000", "--json"],
  },
  // Whoever has written once comes after all newsletters. Only so many can be accepted.
  peopleCandidates: {
    isCut: ({ truncated }) => truncated === true,
    args: ["people-candidates", "--limit", "500", "--json"],
  },
};

/** The switches that have the host answer by itself. */
const isOn = (variable: string) => process.env[variable] === "ts";

const isPorted = (request: IndexRequest): request is PortedRequest =>
  TS_PORTED_KINDS.some((kind) => kind === request.kind);
const isWritten = (request: IndexRequest): request is WriteRequest =>
  WRITTEN_KINDS.some((kind) => kind === request.kind);

/**
 * The way to the communications index. The comms tool answers; where a switch is on, the host does so itself, and the
 * tool steps in for whatever fails here.
 */
export class CommsBridge {
  private index: CommsIndex | undefined;
  private writer: CommsWriter | undefined;
  /** What the host itself reads; the tool's own index when absent. */
  private indexPath: string | undefined;

  constructor(private readonly executable = process.env.MORLEX_COMMS_CLI_PATH || defaultTool()) {}

  /** Fails with words for the user. */
  async request(value: unknown, signal?: AbortSignal): Promise<CommsEnvelope> {
    return this.serve(validateCommsRequest(value), signal);
  }

  /** Only for a path that the user has just picked. */
  inspectLocal(filePath: string): Promise<CommsEnvelope> {
    return runCommsTool(this.executable, ["document", "local", filePath, "--json"], "document");
  }

  /** The link between a person of the index and one of the hosted directory. */
  async cloudLink(
    action: "show" | "remove" | "confirm",
    localPersonId: string,
    accountId: string,
    cloudPersonId?: string,
  ): Promise<CommsEnvelope> {
    const ids = [localPersonId, accountId, ...(cloudPersonId === undefined ? [] : [cloudPersonId])];
    if (!ids.every(accepts(argumentId))) throw new Error("Invalid person link");
    return runCommsTool(
      this.executable,
      ["person-cloud-link", action, ...ids, "--json"],
      "person_cloud_link",
    );
  }

  /** Has the host itself read this copy of the tool's index from now on. */
  readFrom(indexPath: string): void {
    this.indexPath = indexPath;
    this.index?.close();
    this.index = undefined;
  }

  dispose(): void {
    this.index?.close();
    this.writer?.close();
    this.index = undefined;
    this.writer = undefined;
  }

  private async serve(request: BridgeRequest, signal?: AbortSignal): Promise<CommsEnvelope> {
    if (request.kind === "topics") return runTopicTool(this.executable, request.request, signal);
    if (request.kind === "topicReader") return this.readForTopic(request, signal);
    const reply = (await this.serveHere(request)) ?? (await this.askTool(request, signal));
    const list = LONG_LISTS[request.kind];
    if (!list?.isCut(reply)) return reply;
    return runCommsTool(this.executable, list.args, reply.operation, { signal }).catch(() => reply);
  }

  private askTool(request: IndexRequest, signal?: AbortSignal): Promise<CommsEnvelope> {
    const allowPartial = LONG_KINDS.includes(request.kind);
    return runCommsTool(this.executable, commsArgs(request), EXPECTED_OPERATION[request.kind], {
      allowPartial,
      signal,
    });
  }

  private async readForTopic({ read }: TopicReaderRequest, signal?: AbortSignal): Promise<CommsEnvelope> {
    const reply = await this.serve(read, signal);
    if (read.kind === "emailMessage") {
      const observation = { request_id: randomUUID(), source_id: read.id, result: reply };
      await runTopicTool(this.executable, { op: "observe_reader", ...observation }, signal);
    }
    return reply;
  }

  /** Undefined where the tool has to answer. */
  private async serveHere(request: IndexRequest): Promise<CommsEnvelope | undefined> {
    try {
      if (request.kind === "emailMessage" && isOn("MORLEX_ORU_COMMS_EMAIL"))
        return await readEmailMessage(request.id, { openIndex: () => createCommsIndex(this.indexPath) });
      if (isWritten(request) && isOn("MORLEX_ORU_COMMS_WRITES")) {
        this.writer ??= new CommsWriter();
        return await this.writer.write(request);
      }
      if (isPorted(request) && isOn("MORLEX_ORU_COMMS_ENGINE")) {
        this.index ??= createCommsIndex(this.indexPath);
        return await this.index.request(request);
      }
    } catch (error) {
      appLog.warn("comms", `The host could not serve "${request.kind}"; the tool does`, errorMessage(error));
    }
    return undefined;
  }
}
