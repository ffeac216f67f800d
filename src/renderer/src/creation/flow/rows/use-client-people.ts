/*
 * Reads the people linked to a client and returns them for use as suggestions. A change of
 * workspace, model or client starts a new query, and a reply counts only while its query is the
 * latest.
 */
import { own } from "@renderer/records/display-value";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useEffect, useState } from "react";

/**
 * One page is read, from offset 0, so relationships past the first 100 are not suggested.
 */
const MAX_SUGGESTIONS = 100;

type Person = ZolRecord["references"][string] & {
  /** What joins them to the client. */
  relationship: ZolRecord;
};

/** The people who belong to the trip's client. Nothing is said when they can't be read: they are only suggested. */
export function useClientPeople(
  workspaceId: string,
  { authorityId, workspaceId: recordsId, modelDigest }: ZolModel,
  clientId: string,
): Person[] {
  const [people, setPeople] = useState<Person[]>([]);
  const guard = useStaleGuard();

  useEffect(() => {
    // Begun before the early return, so that clearing the client also outdates a query still under
    // way.
    const isLatest = guard.begin();
    // Emptied at once, or the former client's people would be offered until the new reply came.
    setPeople([]);
    if (!clientId) return;
    const context = {
      authority: "zol" as const,
      authorityId,
      workspaceId: recordsId,
      entity: "client",
      recordId: clientId,
    };
    void oruDesktop.zol
      .query(workspaceId, {
        modelDigest,
        queryId: "client:related:people",
        context,
        offset: 0,
        limit: MAX_SUGGESTIONS,
      })
      .then(
        (reply) => {
          if (!isLatest() || !reply.ok) return;
          const active = reply.value.rows.filter(({ values }) => values.relationship_state !== "inactive");
          setPeople(
            active.flatMap((relationship) => {
              // A relationship that carries no person reference yields no suggestion.
              const person = own(relationship.references, "person_id");
              return person ? { ...person, relationship } : [];
            }),
          );
        },
        () => {},
      );
  }, [workspaceId, authorityId, recordsId, modelDigest, clientId, guard]);

  return people;
}
