/*
 * Builds complete items and batches for tests, which then name just the fields that matter to
 * them.
 */
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";

/** A document that has been read. */
export const intakeItem = (id: string, fields: Partial<IntakeItem> = {}): IntakeItem => ({
  id,
  name: `${id}.pdf`,
  originalName: `${id}.pdf`,
  digest: "",
  size: 1,
  mime: "application/pdf",
  category: "other",
  status: "review",
  extraction: "ready",
  text: "",
  fields: [],
  destination: null,
  links: [],
  skipped: false,
  duplicate: null,
  reuse: false,
  ...fields,
});

/**
 * Stands still by default, neither active nor paused. `fields` comes last, so it overrides any
 * default, `items` included.
 */
export const intakeBatch = (items: IntakeItem[], fields: Partial<IntakeBatch> = {}): IntakeBatch => ({
  id: "batch",
  workspaceId: "ws",
  createdAt: 1,
  revision: 1,
  ai: true,
  active: false,
  paused: false,
  connection: "",
  items,
  ...fields,
});
