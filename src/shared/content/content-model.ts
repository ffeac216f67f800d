/** Stands for the user's own content wherever a workspace id is asked for; it is never a registered workspace. */
export const PERSONAL_CONTENT_WORKSPACE_ID = "personal-content";

/** Of pages and saved views; the names of files keep to it too. */
export const MAX_TITLE_LENGTH = 180;

/** Of a page's text, which has no more characters than bytes. */
export const MAX_BODY_BYTES = 100_000;

/** What a file can be, in the order of every choice. */
export const FILE_CATEGORIES = [
  "other",
  "confirmation",
  "contract",
  "email",
  "quote",
  "receipt",
  "invoice",
  "research",
  "travel-pack",
] as const;

export type FileCategory = (typeof FILE_CATEGORIES)[number];

// Stores and backups hold these records as JSON text and are compared with them as a whole, so no key may move.

export const CONTENT_MODEL_V1 = {
  contract: "oru-desktop-content/1",
  types: {
    note: { kind: "document", directory: "documents/note" },
    file: { kind: "asset", directory: "assets/file" },
    confirmation: {
      kind: "asset",
      directory: "assets/confirmation",
      subject: "booking",
      mediaType: "application/pdf",
    },
  },
  blocks: ["brief", "documents", "bookings", "status"],
  maxAssetBytes: 20_971_520,
  refreshIntervalMs: 30_000,
  staleAfterMs: 60_000,
} as const;

export const CONTENT_MODEL_V2 = { ...CONTENT_MODEL_V1, pageSchemaVersion: 2 } as const;
export const CONTENT_MODEL_V3 = { ...CONTENT_MODEL_V1, pageSchemaVersion: 3 } as const;
export const CONTENT_MODEL_V4 = { ...CONTENT_MODEL_V1, pageSchemaVersion: 4 } as const;

export const CONTENT_MODEL_V5 = {
  ...CONTENT_MODEL_V1,
  blocks: ["brief", "documents", "bookings", "status", "page-files"],
  pageSchemaVersion: 5,
  fileSubjects: ["page", "booking"],
  fileCategories: ["other", "confirmation", "quote", "receipt", "invoice", "research", "travel-pack"],
} as const;

export const CONTENT_MODEL_V5_INTAKE = { ...CONTENT_MODEL_V5, fileCategories: FILE_CATEGORIES } as const;
export const CONTENT_MODEL_V6 = { ...CONTENT_MODEL_V5, pageSchemaVersion: 6 } as const;

/** Stores and backups of these are read, and brought up to date. The first comes first. */
export const OLDER_CONTENT_MODELS = [
  CONTENT_MODEL_V1,
  CONTENT_MODEL_V2,
  CONTENT_MODEL_V3,
  CONTENT_MODEL_V4,
  CONTENT_MODEL_V5,
  CONTENT_MODEL_V5_INTAKE,
  CONTENT_MODEL_V6,
];

/** The contract of today's stores. */
export const CONTENT_MODEL = { ...CONTENT_MODEL_V5_INTAKE, pageSchemaVersion: 6 } as const;

/** A part of a page that shows the store's own data. */
export type BuiltInBlock = (typeof CONTENT_MODEL.blocks)[number];
