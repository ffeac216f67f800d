// The page checks these too, and of this form of zod it loads only what is used.
import * as z from "zod/mini";

const MAX_NAME_LENGTH = 200;
const MAX_REFERENCE_PART_LENGTH = 500;

const name = z.string().check(z.minLength(1), z.maxLength(MAX_NAME_LENGTH));
const referencePart = z.string().check(z.minLength(1), z.maxLength(MAX_REFERENCE_PART_LENGTH));

const hostedReference = z.strictObject({
  authority: z.literal("zol"),
  authorityId: referencePart,
  workspaceId: referencePart,
  entity: referencePart,
  recordId: referencePart,
});

/** Names one hosted record. */
export type ZolReference = z.infer<typeof hostedReference>;

export function validZolReference(value: unknown): value is ZolReference {
  return hostedReference.safeParse(value).success;
}

const conversationSurface = z.strictObject({
  workspaceId: name,
  location: z.enum(["visible", "last-visited"]),
  section: name,
  pageId: z.optional(name),
  tab: z.optional(name),
  reference: z.optional(hostedReference),
  viewedVersion: z.optional(z.int().check(z.minimum(0))),
});

/** What the user was looking at when a prompt was sent. */
export type ConversationSurface = z.infer<typeof conversationSurface>;

export function validConversationSurface(value: unknown): value is ConversationSurface {
  return conversationSurface.safeParse(value).success;
}
