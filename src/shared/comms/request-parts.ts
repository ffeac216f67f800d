import * as z from "zod/mini";

// What several requests to the communications host have in them.

export const matching = (pattern: RegExp) => z.string().check(z.regex(pattern));

/** Letters and digits of any script. */
export const commsId = matching(/^[\p{L}\p{N} ._:@/+-]{1,240}$/u);

/** An id that stands by itself on the tool's command line, where one that begins with "-" would pass for an option. */
export const argumentId = commsId.check(z.refine((id) => !id.startsWith("-")));

export const hostedToken = matching(/^[A-Za-z0-9_-]{1,256}$/);

/** A request that its name says all of. */
export const nothing: z.ZodMiniType<object> = z.strictObject({});

/** Belongs to another form of the same request. */
export const absent = z.optional(z.undefined());

/** All but the field that names the request. One that is there without a value is as good as absent. */
export const fieldsOf = (request: object, name: string): Record<string, unknown> =>
  Object.fromEntries(Object.entries(request).filter(([key, value]) => key !== name && value !== undefined));
