import { accepts, boundedText, fieldKey, mapOf, modelKey, requestId, scalar } from "@shared/util/shapes";
import * as z from "zod/mini";

const MAX_VALUES = 100;
const MAX_JSON_LENGTH = 30_000;

/** What a new record's fields hold. */
export const fieldValues = mapOf(scalar, { key: fieldKey, max: MAX_VALUES });

export const createInput = z.strictObject({
  /** The same request sent again creates nothing more. */
  requestId,
  entity: modelKey,
  /** The model that the values were written for. */
  modelDigest: boundedText(64, 1),
  values: fieldValues,
});

/** Asks for one new record. */
export type ZolCreateInput = z.infer<typeof createInput>;

export const validZolCreateInput = accepts(createInput, MAX_JSON_LENGTH);
