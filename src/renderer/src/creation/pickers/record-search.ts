import type { QueryReply } from "@shared/records/record-replies";
import type { ZolRecord } from "@shared/records/zol-record";
import type { ZolResult } from "@shared/records/zol-result";
import { createStaleGuard } from "@shared/util/stale-guard";

const PAGE_SIZE = 20;

export interface RecordSearchState {
  rows: ZolRecord[];
  /** How many records match, shown or not. */
  total: number;
  loading: boolean;
  /** The code of the last failure. */
  error: string | null;
}

type Page = Pick<QueryReply, "rows" | "total">;

const idOf = ({ reference }: ZolRecord) => reference.recordId;

/** A record that came again stays in its place, with its newer content. */
function merged(rows: ZolRecord[], more: ZolRecord[]): ZolRecord[] {
  return [...new Map([...rows, ...more].map((row) => [idOf(row), row])).values()];
}

/** One search, read page after page. Only the reply of the newest read counts, and none after the end. */
export class RecordSearch {
  #replies = createStaleGuard();
  #disposed = false;
  #offset = 0;
  #state: RecordSearchState = { rows: [], total: 0, loading: false, error: null };

  constructor(
    private readonly read: (offset: number, limit: number) => Promise<ZolResult<Page>>,
    private readonly publish: (state: RecordSearchState) => void,
  ) {}

  update(state: RecordSearchState): void {
    this.#state = state;
    this.publish(state);
  }

  async #ask(offset: number): Promise<ZolResult<Page>> {
    try {
      return await this.read(offset, PAGE_SIZE);
    } catch {
      return { ok: false, error: "offline", definitive: false };
    }
  }

  /** Reads the next page, or with `reset` the first one anew. */
  async load(reset = false): Promise<void> {
    const isDue = reset || (!this.#state.loading && this.#offset < this.#state.total);
    if (this.#disposed || !isDue) return;
    const isNewest = this.#replies.begin();
    if (reset) this.#offset = 0;
    const offset = this.#offset;
    const { rows, total } = reset ? { rows: [], total: 0 } : this.#state;
    this.update({ rows, total, loading: true, error: null });

    const reply = await this.#ask(offset);
    if (!isNewest()) return;
    if (!reply.ok) return this.update({ rows: [], total: 0, loading: false, error: reply.error });
    const page = reply.value;
    this.#offset = offset + page.rows.length;
    this.update({
      rows: merged(rows, page.rows),
      // An empty page is the end, whatever the service counts.
      total: page.rows.length > 0 ? page.total : this.#offset,
      loading: false,
      error: null,
    });
  }

  dispose(): void {
    this.#disposed = true;
    this.#replies.drop();
  }
}
