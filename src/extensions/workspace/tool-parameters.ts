// Pieces for telling an agent what a tool takes, as JSON schemas.

export const text = (description: string) => ({ type: "string", description });

/**
 * A minimum of 0 unless the caller gives another, so a tool that counts from 1 has to say so.
 */
export const whole = (description: string, minimum = 0) => ({ type: "integer", minimum, description });

export const list = (items: object, description: string) => ({ type: "array", items, description });

/**
 * The names after the first argument are required; a property that isn't among them is optional. A
 * key that isn't in properties breaks the schema.
 */
export const parametersOf = (properties: Record<string, object>, ...required: string[]) => ({
  type: "object",
  properties,
  required,
  additionalProperties: false,
});

/**
 * The form that forAgent gives to records. One that still carries itemId or revision doesn't fit.
 */
export const recordReference = (description: string) => ({
  description: `${description} Copy it unchanged from an earlier answer.`,
  ...parametersOf(
    {
      authority: { const: "zol" },
      authorityId: { type: "string" },
      workspaceId: { type: "string" },
      entity: { type: "string" },
      recordId: { type: "string" },
    },
    "authority",
    "authorityId",
    "workspaceId",
    "entity",
    "recordId",
  ),
});
