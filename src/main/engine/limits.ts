export const STARTUP_WAITING_NOTICE_MS = 20_000;
export const STARTUP_READY_TIMEOUT_MS = 120_000;
export const STARTUP_MAX_ATTEMPTS = 2;
export const STARTUP_PROBE_INTERVAL_MS = 750;

export const RESPONSE_TIMEOUT_MS = 30_000;
export const MAX_PENDING_RESPONSES = 64;

export const RPC_DEFAULT_MAX_CHUNK_PAYLOAD_BYTES = 1_048_576;
export const RPC_DEFAULT_MAX_REASSEMBLED_BYTES = 67_108_864;
/** Roomy, since an engine that sends no pieces puts a whole history with its pictures on one line. */
export const MAX_LINE_BYTES = 2 * RPC_DEFAULT_MAX_REASSEMBLED_BYTES;
/** Whatever passes a frame on walks it by recursion, and a few thousand levels would exhaust the stack. */
export const MAX_FRAME_DEPTH = 500;
export const MAX_CHUNK_ID_LENGTH = 128;
/** After a read that held this many lines, the rest of the host gets a turn before the next one. */
export const LINES_PER_TURN = 100;

export const STOP_WAIT_MS = 3500;
/** How long output is awaited after an exit; a grandchild can hold the pipes open for ever. */
export const OUTPUT_GRACE_MS = 250;
/** Of an engine's standard error, how much is kept to tell why it ended. A stack trace fits. */
export const LAST_WORDS_LENGTH = 2000;

export const LOOKUP_PROBE_TIMEOUT_MS = 5000;
export const INSTALLATION_CACHE_TTL_MS = 30_000;
