/*
 * Looks a message up in the index, fetches it from the mail service and builds the reply only if
 * both still describe the same mail. The index is closed again before the fetch, which can take
 * long.
 */
import { mailboxAddress } from "@main/util/outside-addresses";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import type { CommsMessageRow } from "@shared/comms/index-rows";
import { type CommsIndex, createCommsIndex } from "../index/comms-index";
import { buildEmailMessage } from "./email-message";
import { gmail, isEmailProfile } from "./gmail";

async function readIndexed(openIndex: () => CommsIndex, id: string): Promise<CommsMessageRow> {
  const index = openIndex();
  try {
    // The `await` matters: without it, `finally` would close the index while the request is still
    // running.
    return (await index.request({ kind: "explain", id })).item as CommsMessageRow;
  } finally {
    index.close();
  }
}

/** One mail of the index as the mail service has it now, made safe to show. Nothing that it points to is loaded. */
export async function readEmailMessage(
  messageId: string,
  { openIndex = () => createCommsIndex(), readGmail = gmail } = {},
): Promise<CommsEnvelope> {
  const source = await readIndexed(openIndex, messageId);
  const { channel, profile, content_scope: scope, source_id: sourceId, chat_id: chatId } = source;
  if (channel !== "email" || !isEmailProfile(profile) || !sourceId || scope === "source_deleted") {
    throw new Error("invalid_source");
  }
  const mail = await readGmail(profile, sourceId);
  // For profile "work" and thread "t1", the row's chat has to be "email:work:t1". A mail now in
  // another thread is refused.
  if (mail.id !== sourceId || chatId !== `email:${profile}:${mail.threadId}`) {
    throw new Error("source_changed");
  }
  return buildEmailMessage(source, mail, mailboxAddress(profile));
}
