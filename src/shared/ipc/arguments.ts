import { z } from "zod";

// A refused call fails with the message of its first issue, so each schema words its own.

export const text = (name: string) => z.string({ error: `${name} must be a string` });

/** An argument that counts only when it is a text. */
export const textIfAny = z.string().optional().catch(undefined);

export const flag = (name: string) => z.boolean({ error: `${name} must be a boolean` });

/** A record of the given fields; fields it doesn't name are dropped. */
export const record = <Shape extends z.ZodRawShape>(name: string, shape: Shape) =>
  z.object(shape, { error: `${name} must be an object` });

/** An argument that the handler checks itself, since it answers a malformed one with a code of its own. */
export const answered = <Input>() => z.unknown() as z.ZodType<unknown, Input>;
