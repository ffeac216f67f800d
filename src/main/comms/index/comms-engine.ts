/*
 * Maps each kind of request to the function that answers it and runs that function on one open
 * index. The engine opens the database when it is constructed, looks up the reader by the
 * request's kind and returns its envelope directly, with errors passing to the caller. Readers get
 * the database anew with each call and the engine keeps no results between requests. After close,
 * requests are refused.
 */
import type { CommsEnvelope, IndexRequest } from "@shared/comms/comms-request";
import { readAttention } from "./attention";
import { readCallShow } from "./calls";
import { CommsDatabase } from "./comms-database";
import { readConnections } from "./connections";
import { readContext } from "./context";
import { readConversationPage } from "./conversation-page";
import { readConversations } from "./conversations";
import { readDocument } from "./documents";
import { readFocus } from "./focus";
import { readGroups } from "./groups";
import { readIndexStatus } from "./index-status";
import { readMemoShow } from "./memo-show";
import { readMessageDetail } from "./message-rows";
import { readPeopleCandidates } from "./people-candidates";
import { readPerson } from "./person";
import type { PortedKind, PortedRequest } from "./ported-kinds";
import { readReviews } from "./reviews";
import { readSearch } from "./search";

/**
 * The mapped type asks for a reader for each ported kind and gives it the input of that kind, so a
 * new kind without a reader doesn't compile.
 */
type Readers = { [Kind in PortedKind]: (db: CommsDatabase, input: IndexRequest<Kind>) => CommsEnvelope };

/** Each reader answers as the comms tool does. */
const READERS: Readers = {
  status: (db) => ({ schema_version: 1, operation: "index_status", index: readIndexStatus(db) }),
  // Connections are worked out from the index status and not from the database, so the status is
  // read first.
  connections: (db) => readConnections(readIndexStatus(db)),
  groups: (db) => ({ schema_version: 1, operation: "groups", items: readGroups(db) }),
  reviews: (db) => readReviews(db),
  // No limit or time is passed here, so the reader's defaults hold: 100 entries in a lane, and the
  // present moment.
  attention: (db) => readAttention(db),
  focus: (db) => readFocus(db),
  person: (db, { id }) => readPerson(db, id),
  context: (db, { id }) => readContext(db, id),
  memoShow: (db, { id }) => readMemoShow(db, id),
  showDocument: (db, { id }) => readDocument(db, id),
  peopleCandidates: (db) => readPeopleCandidates(db),
  callShow: (db, { id }) => readCallShow(db, id),
  conversations: (db, input) => readConversations(db, input),
  conversationPage: (db, input) => readConversationPage(db, input.id, input),
  search: (db, { query }) => readSearch(db, query),
  explain: (db, { id }) => ({ schema_version: 1, operation: "detail", item: readMessageDetail(db, id) }),
};

/** Answers from the index what the comms tool would answer. Each request takes as long as it takes: see `comms-index.ts`. */
export class CommsEngine {
  private readonly db: CommsDatabase;
  private isClosed = false;

  constructor(indexPath?: string) {
    // Throws when the file or a required table is missing, so an engine that exists has an index
    // to read.
    this.db = new CommsDatabase(indexPath);
  }

  request(input: PortedRequest): CommsEnvelope {
    if (this.isClosed) throw new Error("Comms engine is closed");
    // TypeScript can't tell that the reader found by input.kind fits this very input. The cast
    // bridges that; the type of READERS is what keeps the pair matched.
    const read = READERS[input.kind] as (db: CommsDatabase, input: PortedRequest) => CommsEnvelope;
    return read(this.db, input);
  }

  close(): void {
    // A second close does nothing, so callers need not keep track.
    if (this.isClosed) return;
    this.isClosed = true;
    this.db.close();
  }
}
