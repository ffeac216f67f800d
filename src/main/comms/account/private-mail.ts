/*
 * Answers requests about the user's private mailboxes at the hosted service: it lists them, finds
 * the draft of a reply and saves one. Each answer is the service's reply in an envelope. Only the
 * list turns a missing grant into an answer of its own, so that the user can be led to the
 * settings page; the draft requests let such an error through.
 */
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { HostedError } from "@main/hosted/hosted-error";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { recordOf } from "@shared/util/loose";
import { type Answers, envelope } from "../comms-call";

const MAILBOXES = "/api/v2/private/mailboxes";
const SETTINGS_PAGE = "/personal/inbox/settings";

/** What the user can put right themselves, at the service. */
const lacksGrant = (error: unknown) =>
  error instanceof HostedError && (error.code === "sign-in-again" || error.code === "access-denied");

/**
 * Derived from the connection's capabilities, not from the reply, so it is known even when the
 * mailboxes can't be read. Management is always false.
 */
const accessOf = ({ capabilities }: HostedConnection) => ({
  read: capabilities.includes("inbox:personal:read"),
  draft: capabilities.includes("inbox:personal:draft"),
  management: false,
  peopleRead: capabilities.includes("people:read"),
  peopleWrite: capabilities.includes("people:write"),
});

/** The user's mailboxes at the hosted service, and the drafts of their replies. Nothing here can send a mail. */
export function privateMailAnswers(
  hosted: HostedConnectionService,
): Answers<"privateMailboxes" | "privateDraftFind" | "privateDraftSave"> {
  return {
    async privateMailboxes(_request, { workspaceId, connection }) {
      const { origin, accountId: ownerAccountId } = connection.binding;
      const owner = { connectUrl: `${origin}${SETTINGS_PAGE}`, ownerAccountId };
      const access = accessOf(connection);
      try {
        const reply = await hosted.privateMailRequest(workspaceId, MAILBOXES, "GET");
        // Spread after the reply, so the owner and access worked out here win over fields of the
        // same name in it.
        return envelope("private_mailboxes", { ...recordOf(reply), ...owner, access });
      } catch (error) {
        // Other failures, such as a lost network, must not look like a missing grant.
        if (!lacksGrant(error)) throw error;
        return envelope("private_mailboxes", {
          data: { mailboxes: [] },
          ...owner,
          grantRequired: true,
          access,
        });
      }
    },

    async privateDraftFind({ mailboxId, parentMessageId }, { workspaceId }) {
      const path = `${MAILBOXES}/${mailboxId}/drafts?parentMessageId=${encodeURIComponent(parentMessageId)}`;
      return envelope("private_draft", recordOf(await hosted.privateMailRequest(workspaceId, path, "GET")));
    },

    async privateDraftSave({ mailboxId, draftId, expectedRevision, ...draft }, { workspaceId }) {
      const { threadId, parentMessageId, to, cc, subject, bodyText } = draft;
      // Fields are picked by name, so nothing else that the request carries gets into the body.
      const body = { threadId, parentMessageId, to, cc, subject, bodyText };
      const drafts = `${MAILBOXES}/${mailboxId}/drafts`;
      // Without a draft id a new draft is created. With one, that draft is replaced, and the
      // revision the caller last saw goes along; it is not sent for a new draft.
      const reply = await (draftId === undefined
        ? hosted.privateMailRequest(workspaceId, drafts, "POST", body)
        : hosted.privateMailRequest(workspaceId, `${drafts}/${draftId}`, "PUT", {
            ...body,
            expectedRevision,
          }));
      return envelope("private_draft", recordOf(reply));
    },
  };
}
