import { z } from "zod";
import { insist } from "../refusal";

export type Values = Record<string, unknown>;

export const text = z.string().trim().min(1);
export const id = z.string().min(1);
export const day = z.iso.date();
/** In the smallest unit of the currency. */
export const amount = z.int().positive();
export const currency = z.string().regex(/^[A-Z]{3}$/);

/** The values, where they have the shape that the action needs. */
export function accept<Schema extends z.ZodType>(schema: Schema, values: Values): z.output<Schema> {
  const { success, data } = schema.safeParse(values);
  insist(success);
  return data;
}
