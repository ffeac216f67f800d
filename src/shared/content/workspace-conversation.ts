/*
 * Defines and checks the record of a place in the interface: workspace and section, and optionally
 * a page, tab, hosted record and version.
 */
import { accepts, boundedText, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { zolReference } from "./workspace-references";

const name = boundedText(200, 1);

/**
 * Strict, so one unknown key makes the whole value invalid.
 */
const conversationSurface = z.strictObject({
  workspaceId: name,
  location: z.enum(["visible", "last-visited"]),
  section: name,
  pageId: z.optional(name),
  tab: z.optional(name),
  reference: z.optional(zolReference),
  viewedVersion: z.optional(wholeFrom(0)),
});

/** What the user was looking at when a prompt was sent. */
export type ConversationSurface = z.infer<typeof conversationSurface>;

export const validConversationSurface = accepts(conversationSurface);
