/**
 * The reply of a channel that reaches the record service. A failed write that is `definitive` is settled; any other may
 * have arrived, and is repeated under its first request id.
 */
export type ZolResult<Value> =
  | { ok: true; value: Value }
  | {
      ok: false;
      error: string;
      definitive: boolean;
      /** Pages belong to the write, and can't be made before this one is restored. */
      trashedPageId?: string;
    };
