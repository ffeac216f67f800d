/*
 * Creates a record through a journal file that is written before the request is sent and removed
 * once the pages are set up. The journal gains the record's reference after the service answers,
 * and its presence decides whether a repeat sends the creation again or only reads the record.
 * Creations of one workspace run in turn, each under the scope taken at its call, while listing
 * the open ones and provisioning pages go past that queue.
 */
import { join } from "node:path";
import { sha256 } from "@main/util/digest";
import type { CreatedRecord, PendingCreation } from "@shared/records/pending-writes";
import { autoCreateRecordPages } from "@shared/records/workspace-experience";
import { validZolCreateInput, type ZolCreateInput } from "@shared/records/zol-create";
import type { ZolModel } from "@shared/records/zol-model";
import { canonicalChange } from "@shared/util/canonical";
import { provisionPages } from "../page-writes";
import { takeWorkspaceScope, type WorkspaceScope } from "../workspace-scope";
import { ensure } from "../zol-read-error";
import { journalFiles } from "./journal-files";
import { type JournalOptions, scopedQueue, sendJournaled } from "./journaled-writes";

interface CreationJournal extends PendingCreation {
  /** The identity of the connection that the record is for. */
  connection: string;
}

/**
 * Creates single records, and the pages that they start with. Repeating the same input goes on where the last attempt
 * ended, and never makes a second record.
 */
export function createZolCreationService({
  directory,
  client,
  storeOf,
  changed,
}: JournalOptions<"connectionIdentity" | "model" | "create" | "record">) {
  const inTurn = scopedQueue(storeOf, client.connectionIdentity);
  // The folder depends on the workspace alone, so journals of several connections can lie side by
  // side; the connection stored in each tells them apart.
  const journalsOf = (workspaceId: string) =>
    journalFiles<CreationJournal>(join(directory, "zol-creation", sha256(workspaceId)));

  /** The journal of an earlier attempt, or else a new one. */
  async function openJournal(
    workspaceId: string,
    { connection }: WorkspaceScope,
    input: ZolCreateInput,
    model: ZolModel,
  ): Promise<CreationJournal> {
    const journals = journalsOf(workspaceId);
    const kept = await journals.read(input.requestId);
    if (kept) {
      // The same request id under another connection is a conflict too, since its record belongs
      // elsewhere.
      const isSame = kept.connection === connection && canonicalChange(kept.input) === canonicalChange(input);
      ensure(isSame, "conflict");
      return kept;
    }
    // Checked for new journals only. An earlier attempt may already have created its record, so it
    // has to be resumable after the model has changed.
    ensure(model.modelDigest === input.modelDigest, "model-changed");
    const isCreatable = model.entities.some(({ key, creation }) => key === input.entity && creation);
    ensure(isCreatable, "access-denied");
    const journal = { input, connection };
    // Written before anything is sent, so that a crash during the request leaves the input to
    // repeat it with.
    await journals.create(input.requestId, journal);
    return journal;
  }

  async function run(
    workspaceId: string,
    scope: WorkspaceScope,
    input: ZolCreateInput,
  ): Promise<CreatedRecord> {
    const { store, ensureSame } = scope;
    const journals = journalsOf(workspaceId);
    const { requestId } = input;
    const model = await client.model(workspaceId);
    await ensureSame();
    const journal = await openJournal(workspaceId, scope, input, model);

    async function createRecord() {
      const send = () => client.create(workspaceId, input);
      // The journal is dropped only on a refusal that settles the request. After a lost
      // connection, say, it stays, because the record may exist.
      const reply = await sendJournaled(scope, send, () => journals.remove(requestId));
      await ensureSame();
      // If the page setup fails after this, the next call finds the reference, reads the record
      // and goes on with the pages.
      await journals.write(requestId, { ...journal, reference: reply.record.reference });
      return reply;
    }

    // The journal may have taken a while to open, and nothing may be sent for a connection that
    // has been replaced.
    await ensureSame();
    const { record, modelDigest } = journal.reference
      ? await client.record(workspaceId, journal.reference)
      : await createRecord();
    await ensureSame();
    // The pages are laid out by the model read above, so the record must come from that same
    // model. On a mismatch the journal stays, and a repeat starts with a newly read model.
    ensure(modelDigest === model.modelDigest, "model-changed");
    const hasPages = autoCreateRecordPages(model, record.reference.entity);
    const pageId = hasPages ? await provisionPages(store, model, record, true) : null;
    // Last of the steps that can be resumed: removed any earlier, a failure while setting up pages
    // would leave nothing that lists the creation as open.
    await journals.remove(requestId);
    changed(workspaceId);
    return { record, pageId };
  }

  return {
    async create(workspaceId: string, input: unknown): Promise<CreatedRecord> {
      // Refused before the queue, so invalid input neither waits for a turn nor leaves a journal.
      ensure(validZolCreateInput(input));
      return inTurn(workspaceId, (scope) => run(workspaceId, scope, input));
    },

    /** The open creations of the present connection. */
    async pending(workspaceId: string): Promise<PendingCreation[]> {
      await storeOf(workspaceId);
      const current = await client.connectionIdentity(workspaceId);
      const journals = await journalsOf(workspaceId).list();
      // Journals of other connections stay on disk and show up again when their connection is
      // back. The connection's identity is left out of the answer.
      return journals
        .filter(({ connection, input }) => connection === current && validZolCreateInput(input))
        .map(({ connection: _, ...creation }) => creation);
    },

    /** Sets up the pages of a record that exists; answers the id of its own page. */
    async provision(workspaceId: string, reference: unknown): Promise<string> {
      // No journal is needed here: the record exists already, and a failed call can be repeated
      // with the same reference.
      const { store, ensureSame } = await takeWorkspaceScope(storeOf, client.connectionIdentity, workspaceId);
      const model = await client.model(workspaceId);
      const { record, modelDigest } = await client.record(workspaceId, reference);
      await ensureSame();
      ensure(modelDigest === model.modelDigest, "model-changed");
      const pageId = await provisionPages(store, model, record);
      changed(workspaceId);
      return pageId;
    },
  };
}

export type ZolCreationService = ReturnType<typeof createZolCreationService>;
