import type { FileIntake } from "@main/content/commands/files";
import type { ImportedTimes } from "@main/content/commands/page-commands";
import type { ContentCommand } from "@shared/content/content-command";
import type { RecordPin } from "@shared/content/record-pins";
import type {
  ChangeRun,
  ContentItem,
  ContentReadResult,
  ContentSnapshot,
  RevisionEntry,
} from "@shared/content/types";
import type { ContentReference } from "@shared/content/workspace-references";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import type { PageReference } from "./reference-index";

/** A local store answers at once, a hosted one later. */
type Answer<Value> = Value | Promise<Value>;

/** A file of the store with its bytes. */
interface OriginalFile {
  name: string;
  contentBase64: string;
  digest: string;
}

/** The pages and files of one workspace, wherever they are kept. Refusals are `WorkspaceContentError`s. */
export interface WorkspaceContentStore {
  /** The id by which the application knows the workspace. */
  readonly workspaceId: string;
  /** Two stores with the same root are the same store: a folder, or a hosted identity. */
  readonly root: string;
  /** Only of a hosted store. */
  readonly hosted?: HostedBinding;

  snapshot(): Answer<ContentSnapshot>;
  command(command: ContentCommand, importedTimes?: ImportedTimes): Answer<ContentSnapshot>;
  read(id: string, revision?: number): Answer<ContentReadResult>;
  /** The newest 100 revisions, newest first. */
  history(id: string): Answer<RevisionEntry[]>;
  referencesTo(target: ContentReference): Answer<PageReference[]>;
  pinRecord(pin: RecordPin, pinned: boolean): Answer<void>;
  /**
   * Makes the pages that a record starts with; answers the id of its own page. A creation, which the user resumes as a
   * whole, also takes up what a crash left of this step.
   */
  provisionRecordPages(model: ZolModel, record: ZolRecord, isPartOfCreation?: boolean): Answer<string>;
  /** Replaces a starter page that nobody touched; answers whether it did. */
  adoptPristineProfileBlueprint(model: ZolModel, record: ZolRecord): Answer<boolean>;

  /** What the commands would do. */
  prepareChanges(commands: ContentCommand[]): Answer<ChangeRun>;
  /** Does exactly what was prepared, or fails "conflict". */
  applyChanges(id: string, prepared: ChangeRun, actor: string): Answer<ChangeRun>;
  appliedChanges(id: string): Answer<ChangeRun | null>;

  ingest(
    operationId: string,
    name: string,
    bytes: Uint8Array,
    kind: "asset",
    subjectId: string | null,
  ): Answer<void>;
  fileIntake(operationId: string, input: FileIntake): Answer<ContentItem>;
  original(id: string): Answer<OriginalFile>;
  openPath(id: string): Answer<string>;

  /** The whole store as a text. */
  backup(): Answer<string>;
  restore(backup: string): Answer<void>;

  /** Text search and extracted texts exist only in hosted stores. */
  searchFiles(query: string): Answer<string[]>;
  fileText(id: string): Answer<string | null>;
  reindexFile(id: string): Answer<void>;
  /** Takes the chosen pages and files out of a local store's backup; only in hosted stores. */
  migrationImport(backup: string, ids: string[], revision: number): Answer<unknown>;
}
