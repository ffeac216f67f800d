/** Read from the start of a large file: the header, the first user turn, an early automatic title. */
export const HEAD_SCAN_BYTES = 32_768;
/** Read from the end of a large file, where renames are appended. */
export const TAIL_SCAN_BYTES = 262_144;
export const WHOLE_FILE_BYTES = HEAD_SCAN_BYTES + TAIL_SCAN_BYTES;
/** Line-by-line searches give up once they have passed this many bytes. */
export const STREAM_BUDGET_BYTES = 1_048_576;

/** Sized for a walk over a whole store, not just for the list. */
export const METADATA_CACHE_MAX = 2_000;
export const FORK_POINTS_CACHE_MAX = 64;

export const MAX_SESSION_LIST = 100;
export const MAX_LINEAGE_SESSIONS = 2_000;
export const SESSION_NAME_READ_CONCURRENCY = 24;
export const LINEAGE_READ_CONCURRENCY = 24;
/** About a millisecond of work. */
export const FILE_TIMES_PER_TURN = 100;

export const MAX_TAG_LENGTH = 32;
