/*
 * Builds the reply for one opened mail from two sources: the index row gives its identity, time
 * and link, the mail service's payload gives headers, body, links and attachments. Header values
 * and body both pass through `safeText` before they enter the reply.
 */
import { html as markup } from "@main/util/html";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import type { CommsMessageRow } from "@shared/comms/index-rows";
import { MAX_MAIL_HEADER } from "@shared/comms/limits";
import { listOf, recordOf, stringOf, stringOrEmpty } from "@shared/util/loose";
import { linksFrom } from "./email-links";
import { textParts } from "./email-parts";
import { MAX_PLAIN, safeText } from "./safe-text";

/** Of headers with one name, the last counts. */
function readHeaders(payload: Record<string, unknown>) {
  // A header without a string name lands under the key `undefined`, which no lookup asks for.
  const headers = new Map(
    listOf(payload.headers)
      .map(recordOf)
      .map(({ name, value }) => [
        stringOf(name)?.toLowerCase(),
        safeText(stringOrEmpty(value)).slice(0, MAX_MAIL_HEADER),
      ]),
  );
  // Names have to be asked for in lower case, as the keys are stored that way.
  return (name: string) => headers.get(name) ?? "";
}

/** `mail` is the message as the mail service keeps it. Its own HTML is only searched for links. */
export function buildEmailMessage(
  source: CommsMessageRow,
  mail: Record<string, unknown>,
  accountAddress: string,
): CommsEnvelope {
  const payload = recordOf(mail.payload);
  const header = readHeaders(payload);
  // Throws on a text part that is too long or badly encoded, so such a mail yields no reply rather
  // than half of one.
  const { text: plain, html, attachments } = textParts(payload);
  // A mail with only HTML has no plain text, so the text kept in the index stands in.
  const body = plain || (source.text ?? "");
  const text = safeText(body);
  return {
    schema_version: 2,
    operation: "email_message",
    message_id: source.id,
    source_id: source.source_id,
    thread_id: mail.threadId,
    account: source.profile,
    account_address: accountAddress,
    subject: header("subject"),
    from: header("from"),
    reply_to: header("reply-to"),
    to: header("to"),
    cc: header("cc"),
    date: header("date"),
    rfc_message_id: header("message-id"),
    at: source.at,
    text,
    body_html: markup`<div style="white-space:pre-wrap">${text}</div>`.text,
    format: "plain-text",
    body_truncated: body.length > MAX_PLAIN,
    remote_content: false,
    links: linksFrom(html),
    attachments,
    url: source.url,
  };
}
