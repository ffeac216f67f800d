/** The reply of the content half's channels, which report a failure as a code instead of failing the call. */
export type IpcResult<Value> = { ok: true; value: Value } | { ok: false; error: string };
