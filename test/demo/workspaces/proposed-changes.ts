/*
 * Leaves unfinished work in a hosted workspace: proposed changes in two groups, and a message
 * saved in the assistant's name. The ids of the records model are fetched first, because a
 * reference to a client is built from them. One such reference then serves as the target of the
 * update and as the source of the message.
 */
import type { ChangeProposalService } from "@main/changes/change-proposal-service";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { zolContentReference } from "@shared/content/workspace-references";

/** Leaves what the assistant would: changes for the user to review, and a message to correct. */
export async function proposeChanges(
  changes: ChangeProposalService,
  records: ZolReadService,
  workspaceId: string,
): Promise<void> {
  // Two workspace ids are in play: `recordsId` goes into references, while the `workspaceId`
  // passed in addresses the services.
  const { authorityId, workspaceId: recordsId } = await records.model(workspaceId);
  // `as const` keeps "zol" as a literal type instead of widening it to a string.
  const reference = (entity: string, recordId: string) =>
    ({ authority: "zol", authorityId, workspaceId: recordsId, entity, recordId }) as const;
  const client = reference("client", "client-rivera");

  // Both groups have an empty `dependsOn`, so neither names the other as a condition.
  await changes.prepare(workspaceId, {
    title: "After the call with the Rivera family",
    groups: [
      {
        id: "wishes",
        title: "What they like",
        dependsOn: [],
        changes: [
          {
            kind: "record",
            id: "interests",
            action: "update",
            reference: client,
            values: { interests: "food, gardens, pottery", contact_method: "phone" },
          },
        ],
      },
      {
        id: "note",
        title: "A note of the call",
        dependsOn: [],
        changes: [
          {
            kind: "page",
            id: "call",
            action: "create",
            title: "Call with the Rivera family",
            body: "They would like a day with a potter in Kyoto, and a quiet room for Mia.",
          },
        ],
      },
    ],
  });
  const message = {
    recipients: ["rivera@example.com"],
    subject: "A day with a potter",
    body: "Dear Ana and Luis,\n\nwe found a potter near your ryokan who takes guests on your second day. Shall we ask him to keep it free?",
    sources: [zolContentReference(client)],
  };
  await changes.commsSave(workspaceId, message, "assistant");
}
