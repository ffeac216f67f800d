import { once } from "node:events";
import { stat } from "node:fs/promises";
import { join, resolve } from "node:path";
import { Worker } from "node:worker_threads";
import { appLog } from "@main/log/app-log";
import { resourcePath } from "@main/util/installation";
import type { BridgeRequest } from "@shared/comms/comms-request";
import { errorMessage } from "@shared/util/errors";
import { createSerialQueue } from "@shared/util/serial-queue";
import type { CommsBridge } from "./comms-bridge";
import { commsIndexPath } from "./index/index-path";
import { WRITTEN_KINDS } from "./writer/written-kinds";

const changedAt = (path: string): Promise<number | undefined> =>
  stat(path).then(
    ({ mtimeMs }) => mtimeMs,
    () => undefined,
  );

const CHANGING_KINDS: string[] = [
  "refresh",
  "classifyOlder",
  "classifyNew",
  "personContactReview",
  ...WRITTEN_KINDS,
];

/** Whether the copy is out of date after such a request. */
export const changesIndex = ({ kind }: BridgeRequest): boolean => CHANGING_KINDS.includes(kind);

/** The application's own copy of the comms tool's index, for reading. Nothing is ever written into it. */
export class CommsOwnedIndex {
  readonly path: string;
  private readonly inTurn = createSerialQueue();
  /** The copy that has yet to begin. */
  private next: Promise<void> | undefined;

  constructor(
    root: string,
    private readonly sourcePath = commsIndexPath(),
  ) {
    this.path = join(root, "comms/index/comms.sqlite");
  }

  /** Renews the copy unless it is up to date. */
  async ensure(): Promise<string> {
    const source = await changedAt(this.sourcePath);
    if (source === undefined) throw new Error("Comms source index is unavailable.");
    // While the tool is at work, only its log of changes moves.
    const changes = (await changedAt(`${this.sourcePath}-wal`)) ?? 0;
    const copied = await changedAt(this.path);
    if (copied === undefined || Math.max(source, changes) > copied) await this.refresh();
    return this.path;
  }

  /** A copy that fails leaves the one before. Many changes in a row share the copy that follows them. */
  refresh(): Promise<void> {
    this.next ??= this.inTurn(() => {
      this.next = undefined;
      return this.copy();
    });
    return this.next;
  }

  private async copy(): Promise<void> {
    if (resolve(this.sourcePath) === this.path) return;
    const workerData = { source: this.sourcePath, copy: this.path };
    // Rejects with whatever the thread threw.
    await once(new Worker(resourcePath("copy-index-thread.js"), { workerData }), "exit");
  }
}

/** Has the host read a copy, where that is switched on. Answers how to renew it; a copy that fails is no failure. */
export function readOwnedIndex(bridge: CommsBridge, directory: string): () => Promise<void> {
  if (process.env.MORLEX_ORU_COMMS_OWNED_INDEX !== "1") return async () => {};
  const copy = new CommsOwnedIndex(directory);
  const isMade = copy.ensure().then(
    (path) => {
      bridge.readFrom(path);
      return true;
    },
    (error: unknown) => {
      appLog.warn("comms", "owned index unavailable; using the source index", errorMessage(error));
      return false;
    },
  );
  return async () => {
    if (await isMade) await copy.refresh().catch(() => {});
  };
}
