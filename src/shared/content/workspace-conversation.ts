import { z } from "zod";

const MAX_NAME_LENGTH = 200;
const MAX_REFERENCE_PART_LENGTH = 500;

const name = z.string().min(1).max(MAX_NAME_LENGTH);
const referencePart = z.string().min(1).max(MAX_REFERENCE_PART_LENGTH);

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
  pageId: name.optional(),
  tab: name.optional(),
  reference: hostedReference.optional(),
  viewedVersion: z.int().min(0).optional(),
});

/** What the user was looking at when a prompt was sent. */
export type ConversationSurface = z.infer<typeof conversationSurface>;

export function validConversationSurface(value: unknown): value is ConversationSurface {
  return conversationSurface.safeParse(value).success;
}
