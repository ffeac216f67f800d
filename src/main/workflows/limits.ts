export const LOG_SCOPE = "workflow-monitor";

// One discovery
export const MAX_DISCOVERED_PROJECTS = 100;
export const MAX_SESSION_DIRS_SCANNED = 200;
export const MAX_SESSION_FILES_INDEXED = 500;
export const MAX_SESSION_HEADER_BYTES = 4096;
export const MAX_RUNS_READ_PER_PROJECT = 3;
/** A larger run file is not searched for its session id. */
export const MAX_RUN_FILE_BYTES = 2_097_152;

// Looking for the runs that engines work on. A change mostly comes with others.
export const LOOK_AFTER_CHANGE_MS = 100;
export const LOOK_WHILE_RUNNING_MS = 5_000;

// One listing. Few enough that the answers of one turn of the event loop are a few milliseconds of work.
export const WORKSPACE_READ_CONCURRENCY = 8;
export const RUN_FILE_READ_CONCURRENCY = 16;

// One run file. A cloned project can bring its own, and they are read at start-up.
export const MAX_PARSED_RUN_FILE_BYTES = 33_554_432;
export const MAX_AGENTS_PER_RUN = 2_000;
export const MAX_PHASES_PER_RUN = 200;
export const MAX_NAME_CHARS = 1_000;

// What the page is sent of a run
export const MAX_NOTE_CHARS = 500;
export const MAX_PREVIEW_CHARS = 4_000;
export const MAX_SCRIPT_CHARS = 120_000;
export const MAX_LOG_CHARS = 4_000;
export const MAX_LOG_LINES = 200;
export const MAX_ENTRY_CHARS = 20_000;
export const MAX_TRANSCRIPT_CHARS = 160_000;
export const MAX_HISTORY_ENTRIES = 150;

// The agents' own sessions
export const MAX_SESSION_FILES_SEARCHED = 200;
export const MAX_PERSISTED_SESSION_FILE_BYTES = 4_194_304;
/** About a hundred transcripts of full size, or thousands of ordinary ones. */
export const MAX_PERSISTED_SESSION_CACHE_BYTES = 33_554_432;
export const PROMPT_MATCH_CHARS = 2_000;
export const MAX_TRUNCATION_WARNED_DIRS = 200;
