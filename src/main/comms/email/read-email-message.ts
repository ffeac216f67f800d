import type { CommsEnvelope } from "@shared/comms/comms-request";
import type { CommsMessageRow } from "@shared/comms/index-rows";
import { recordOf } from "@shared/util/loose";
import { type CommsIndex, createCommsIndex } from "../index/comms-index";
import { buildEmailMessage } from "./email-message";
import { fetchGmailMessage, findAccount } from "./gmail";

interface EmailSources {
  openIndex?(): CommsIndex;
  fetchMessage?: typeof fetchGmailMessage;
}

async function readIndexed(openIndex: () => CommsIndex, id: string): Promise<CommsMessageRow> {
  const index = openIndex();
  try {
    return (await index.request({ kind: "explain", id })).item as CommsMessageRow;
  } finally {
    index.close();
  }
}

/** One mail of the index as the mail service has it now, made safe to show. Nothing that it points to is loaded. */
export async function readEmailMessage(
  messageId: string,
  { openIndex = createCommsIndex, fetchMessage = fetchGmailMessage }: EmailSources = {},
): Promise<CommsEnvelope> {
  const source = await readIndexed(openIndex, messageId);
  const account = findAccount(source.profile);
  const { channel, content_scope: scope, source_id: sourceId, chat_id: chatId } = source;
  if (channel !== "email" || !account || !sourceId || !scope || scope === "source_deleted") {
    throw new Error("invalid_source");
  }
  const mail = recordOf(await fetchMessage(account, sourceId));
  if (mail.id !== sourceId || chatId !== `email:${account.profile}:${mail.threadId}`) {
    throw new Error("source_changed");
  }
  return buildEmailMessage(source, mail, account);
}
