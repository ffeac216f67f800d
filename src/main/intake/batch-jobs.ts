/*
 * Keeps track of the analyses and saves that run for intake batches. Starting and resuming share
 * one path: it registers an AbortController under the batch id, makes the batch active and returns
 * it while the analysis goes on in the background. The map of jobs and the set of saves turn a
 * second run or save of a batch, or a pause during its save, into a conflict. An analysis that
 * fails by itself is settled as paused.
 */
import { randomUUID } from "node:crypto";
import { appLog } from "@main/log/app-log";
import { ensure, ZolReadError } from "@main/records/zol-read-error";
import type { IntakeStart } from "@shared/intake/channels";
import { INTAKE_LIMITS, validIntakeDestination } from "@shared/intake/file-intake";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import { isObject } from "@shared/util/guards";
import { analyze } from "./analysis";
import { saveBatch } from "./filing/save-batch";
import { type IntakeServices, type OpenIntake, openIntake } from "./intake-services";

/**
 * Takes 1 to INTAKE_LIMITS.files files. A destination may be missing or null, which start treats
 * alike, and a missing ai counts as true there.
 */
const isStart = (input: unknown): input is IntakeStart & Required<Pick<IntakeStart, "files">> =>
  isObject(input) &&
  Array.isArray(input.files) &&
  input.files.length >= 1 &&
  input.files.length <= INTAKE_LIMITS.files &&
  (input.destination === undefined ||
    input.destination === null ||
    validIntakeDestination(input.destination)) &&
  (input.ai === undefined || typeof input.ai === "boolean");

/** Beginning, pausing and resuming the analysis of batches, and saving them. */
export function createBatchJobs(services: IntakeServices) {
  const { records, changed } = services;
  /** The analyses that run. */
  const jobs = new Map<string, AbortController>();
  /** The batches that are being saved, which can't be interrupted. */
  const saves = new Set<string>();

  /** `begin` makes the batch active; from then on a pause ends its analysis. */
  async function run(
    intake: OpenIntake,
    id: string,
    begin: () => Promise<IntakeBatch>,
  ): Promise<IntakeBatch> {
    // No await stands between this check and the entry in the map, so two calls for one id can't
    // both pass.
    ensure(!jobs.has(id), "conflict");
    const job = new AbortController();
    jobs.set(id, job);
    // Compares the controller, not just the id: after a pause and a resume, a new job may stand
    // under the same id while the old analysis is still winding down, and the old one must not
    // remove it.
    const forget = () => jobs.get(id) === job && jobs.delete(id);
    const batch = await begin().catch((error: unknown) => {
      forget();
      throw error;
    });
    changed(batch.workspaceId, false);
    // Not awaited, so the caller has the batch while its documents are still being read. Failures
    // of the analysis therefore go to leavePaused, not to the caller.
    void analyze(services, intake, batch, job.signal)
      .catch((error) => leavePaused(intake, batch, job.signal, error))
      .finally(forget);
    return batch;
  }

  /** Whoever ended the analysis has stored the batch; otherwise it waits for the user. */
  async function leavePaused(
    { ask }: OpenIntake,
    { id, workspaceId }: IntakeBatch,
    signal: AbortSignal,
    error: unknown,
  ): Promise<void> {
    if (signal.aborted) return;
    if (!(error instanceof ZolReadError)) appLog.warn("intake", "The documents could not be analysed", error);
    await ask("settle", id, true).then(
      () => changed(workspaceId, false),
      (failure) => appLog.warn("intake", "A batch could not be paused", failure),
    );
  }

  return {
    async start(workspaceId: string, input: unknown): Promise<IntakeBatch> {
      ensure(isStart(input));
      const { files, destination = null, ai = true } = input;
      const intake = await openIntake(services, workspaceId);
      const { ask, owner } = intake;
      const connection = await records.connectionIdentity(workspaceId);
      const id = randomUUID();
      try {
        // One after another, so that the host can do something else between them.
        for (const file of files) await ask("stage", id, file);
        return await run(intake, id, () =>
          ask("start", { id, workspaceId, ai, connection, ...(owner && { owner }) }, destination),
        );
      } catch (error) {
        // Reached when staging, or the start of the batch, fails. The analysis itself can't lead
        // here, since run doesn't wait for it.
        await ask("unstage", id);
        throw error;
      }
    },

    async resume(workspaceId: string, input: unknown): Promise<IntakeBatch> {
      // Object() turns null or undefined into an empty object, so that bad input fails at the
      // check below and not while it is taken apart.
      const { id, ai } = Object(input) as Record<string, unknown>;
      ensure(typeof ai === "boolean" && typeof id === "string");
      const intake = await openIntake(services, workspaceId);
      const connection = await records.connectionIdentity(workspaceId);
      return run(intake, id, () => intake.ask("resume", id, { ai, connection }));
    },

    async save(workspaceId: string, input: unknown): Promise<IntakeBatch> {
      const id = String(Object(input).id);
      ensure(!saves.has(id), "conflict");
      // Entered in the same turn as the check, before anything is awaited.
      saves.add(id);
      return saveBatch(services, workspaceId, input).finally(() => saves.delete(id));
    },

    async pause(workspaceId: string, id: unknown): Promise<IntakeBatch> {
      const { ask } = await openIntake(services, workspaceId);
      ensure(!saves.has(String(id)), "conflict");
      const job = jobs.get(String(id));
      jobs.delete(String(id));
      // Aborted before the store is asked to pause, so that the next ensureCurrent of the analysis
      // fails. A batch without a running job is paused as well.
      job?.abort();
      const batch = await ask("pause", id);
      changed(workspaceId, false);
      return batch;
    },

    // Ends the analyses without storing a pause: leavePaused returns at once for an aborted
    // signal.
    close(): void {
      for (const job of jobs.values()) job.abort();
      jobs.clear();
    },
  };
}
