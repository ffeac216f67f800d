import type * as z from "zod/mini";
import { flag, list, record, text, truth } from "./reply-parts";

/** The user's own mailboxes at the hosted service, and what this device may do there. */
export const mailboxesReply = record({
  ownerAccountId: text,
  /** Where the user connects one. */
  connectUrl: text,
  grantRequired: flag,
  data: record({ mailboxes: list(record({ id: text, address: text, connected: truth })) }),
  access: record({ draft: flag, peopleRead: flag, peopleWrite: flag }),
});
export type Mailboxes = z.infer<typeof mailboxesReply>;
