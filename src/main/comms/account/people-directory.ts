import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { PEOPLE_PATH } from "@main/hosted/requests/private-people";
import { listOf, recordOf } from "@shared/util/loose";

/** How a person of the user's private directory can be reached. */
export async function readContactPoints(
  hosted: HostedConnectionService,
  workspaceId: string,
  personId: string,
): Promise<Record<string, unknown>[]> {
  const reply = await hosted.privatePeopleRequest(workspaceId, `${PEOPLE_PATH}/${personId}`, "GET");
  return listOf(recordOf(recordOf(reply).data).points).map(recordOf);
}
