/*
 * Checks a decision about a contact candidate and throws unless it may stand. A rejection passes
 * at once. For an acceptance it follows the link from the local person to the one in the hosted
 * directory, reads the candidate's address from the index and looks for it among that person's
 * contact points.
 */
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import type { IndexRequest } from "@shared/comms/comms-request";
import { hostedToken } from "@shared/comms/request-parts";
import { isString } from "@shared/util/guards";
import { listOf, recordOf } from "@shared/util/loose";
import { accepts } from "@shared/util/shapes";
import type { CommsBridge } from "../comms-bridge";
import type { CommsCall } from "../comms-call";
import { readContactPoints } from "./people-directory";

const isHostedToken = accepts(hostedToken);

/** The address under review, in lower case. */
async function pendingAddress(bridge: CommsBridge, id: string, candidateId: string): Promise<string> {
  // Asks for the candidate anew, since it may have been decided after the user saw it.
  const { items } = await bridge.request({ kind: "personContactCandidates", id, candidateId, limit: 1 });
  const { review_state: state, value } = recordOf(listOf(items)[0]);
  if (state !== "pending" || !isString(value)) throw new Error("Contact candidate is no longer pending");
  return value.toLowerCase();
}

/** An address is accepted only once the hosted directory really has it, for the very person. */
export async function assertReviewedContact(
  { bridge, hosted }: { bridge: CommsBridge; hosted: HostedConnectionService },
  { id, candidateId, decision, cloudPointId }: IndexRequest<"personContactReview">,
  { workspaceId, connection }: CommsCall,
): Promise<void> {
  if (decision === "reject") return;
  const { link } = await bridge.cloudLink("show", id, connection.binding.accountId);
  const { cloud_person_id: personId } = recordOf(link);
  // Also ends the check when there is no link, before the id could become part of a request path.
  if (!isHostedToken(personId)) throw new Error("A reviewed cloud People link is required");

  const address = await pendingAddress(bridge, id, candidateId);
  const points = await readContactPoints(hosted, workspaceId, personId);
  // One and the same point has to meet every condition. The right address under another id is not
  // enough, nor is the right id with another address. Both sides are in lower case, so capitals
  // make no difference.
  const isSaved = points.some(
    (point) =>
      point.id === cloudPointId &&
      point.kind === "email" &&
      isString(point.value) &&
      point.value.toLowerCase() === address,
  );
  if (!isSaved) throw new Error("Cloud contact point read-back did not match this candidate");
}
