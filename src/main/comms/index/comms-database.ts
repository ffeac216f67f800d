/*
 * Opens the index file, checks that it has the tables the queries count on and runs SQL against
 * it. The constructor either leaves a usable connection or throws, and the functions it registers
 * must be there before a query that names them is prepared. Both all and get go through one cache
 * of prepared statements, which lasts until close.
 */
import { existsSync } from "node:fs";
import Sqlite, { type Database, type Statement } from "better-sqlite3";
import { commsIndexPath } from "./index-path";
import { contactKey, identityKey, type Sent } from "./sender-contact";

const REQUIRED_TABLES = [
  "messages",
  "checkpoints",
  "groups",
  "suggestions",
  "memo_recordings",
  "call_events",
] as const;

/**
 * How long SQLite waits for another connection's lock before a query fails as busy.
 */
const BUSY_TIMEOUT_MS = 15_000;

/** What the queries use beside SQLite's own functions, whose lower() knows only ASCII letters. */
const FUNCTIONS: Record<string, (...args: unknown[]) => unknown> = {
  // String() comes first, so NULL turns into the text "null" and not into NULL.
  lower_case: (text) => String(text).toLowerCase(),
  sender_contact(channel, chat_id, sender) {
    const contact = identityKey({ channel, chat_id, sender } as Sent);
    return contact && contactKey(contact);
  },
};

/** The index, read only: whatever is missing is an error, so that a broken index never looks like an empty one. */
export class CommsDatabase {
  private readonly db: Database;
  private readonly statements = new Map<string, Statement<unknown[]>>();

  constructor(readonly indexPath: string = commsIndexPath()) {
    if (!existsSync(indexPath)) throw new Error(`Comms index does not exist: ${indexPath}`);
    this.db = new Sqlite(indexPath, { readonly: true, fileMustExist: true, timeout: BUSY_TIMEOUT_MS });
    try {
      const present = this.db.prepare("SELECT name FROM sqlite_master WHERE type = 'table'").pluck().all();
      const missing = REQUIRED_TABLES.filter((name) => !present.includes(name));
      if (missing.length > 0) throw new Error(`Comms index is missing tables: ${missing.join(", ")}`);
      // Deterministic lets SQLite reuse a result for equal arguments, so these functions may
      // depend on nothing but what they are passed.
      for (const [name, run] of Object.entries(FUNCTIONS))
        this.db.function(name, { deterministic: true }, run);
    } catch (error) {
      // The caller gets no object to close when the constructor throws, so the connection must be
      // closed here.
      this.db.close();
      throw error;
    }
  }

  /** Prepared once for each text. */
  statement(sql: string): Statement<unknown[]> {
    // The text is the key, so values belong in the parameters: SQL with a value written into it
    // would add a statement for each value.
    const known = this.statements.get(sql);
    if (known) return known;
    const statement = this.db.prepare<unknown[]>(sql);
    this.statements.set(sql, statement);
    return statement;
  }

  all<Row>(sql: string, ...params: unknown[]): Row[] {
    return this.statement(sql).all(...params) as Row[];
  }

  get<Row>(sql: string, ...params: unknown[]): Row | undefined {
    return this.statement(sql).get(...params) as Row | undefined;
  }

  close(): void {
    this.statements.clear();
    this.db.close();
  }
}
