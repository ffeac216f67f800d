/*
 * Answers the account requests about people: most become one call to the user's private directory
 * at the hosted service, while links between its people and those of the local index go over the
 * bridge. Every hosted call runs through one helper, which adds the workspace and wraps the reply
 * in an envelope named after the operation. Confirming a link needs both sides, as it compares
 * contact points of the directory with identities of the index first.
 */
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { PEOPLE_PATH } from "@main/hosted/requests/private-people";
import type { Dialogs, Opener } from "@main/shell/desktop-types";
import type { AccountKind } from "@shared/comms/account-requests";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { hasVerifiedContactOverlap } from "@shared/comms/contact-points";
import { recordOf } from "@shared/util/loose";
import type { CommsBridge } from "../comms-bridge";
import { type Answers, type CommsCall, envelope } from "../comms-call";
import { readContactPoints } from "./people-directory";
import { pickedPhoto } from "./picked-photo";
import { openSourceSetup } from "./source-setup";

const PHOTO_FILTER = { name: "Photo", extensions: ["jpg", "jpeg", "png", "webp"] };

interface Services {
  hosted: HostedConnectionService;
  bridge: CommsBridge;
  dialogs: Dialogs;
  opener: Opener;
}

/**
 * Taken from the service's own signature, so the two can't drift apart.
 */
type Body = Parameters<HostedConnectionService["privatePeopleRequest"]>[3];

/** The user's private directory of people at the hosted service, and who of it is whom in the index. */
export function cloudPeopleAnswers({
  hosted,
  bridge,
  dialogs,
  opener,
}: Services): Answers<Extract<AccountKind, `cloud${string}`>> {
  async function ask(
    operation: string,
    { workspaceId }: CommsCall,
    method: string,
    path: string,
    body?: Body,
  ): Promise<CommsEnvelope> {
    // The path continues the people path: an empty one addresses the whole directory, `/${id}` one
    // person in it.
    const reply = await hosted.privatePeopleRequest(workspaceId, `${PEOPLE_PATH}${path}`, method, body);
    return envelope(operation, recordOf(reply));
  }

  // Links are shown, confirmed and removed under the account of the current connection.
  const accountOf = ({ connection }: CommsCall) => connection.binding.accountId;

  return {
    async cloudSourceSetup({ source }) {
      await openSourceSetup(opener, source);
      return envelope("source_setup");
    },

    cloudLinkShow: ({ id }, call) => bridge.cloudLink("show", id, accountOf(call)),
    cloudLinkRemove: ({ id }, call) => bridge.cloudLink("remove", id, accountOf(call)),
    /** A name alone never links anybody. */
    async cloudLinkConfirm({ id, cloudPersonId }, call) {
      // Both sides are read anew at the moment of confirming, and the link is written only after
      // they have been compared.
      const points = await readContactPoints(hosted, call.workspaceId, cloudPersonId);
      // Only the identities in this reply are used, so one feed entry is enough.
      const { identities } = await bridge.request({ kind: "personFeeds", id, limit: 1 });
      if (!hasVerifiedContactOverlap(identities, points))
        throw new Error("A reviewed matching contact point is required to link this person");
      return bridge.cloudLink("confirm", id, accountOf(call), cloudPersonId);
    },

    // An empty search is left out altogether. For "an & b" the query becomes
    // `?q=an%20%26%20b&limit=100`, so the ampersand can't start another parameter.
    cloudPeople: ({ q }, call) =>
      ask("cloud_people", call, "GET", `?${q ? `q=${encodeURIComponent(q)}&` : ""}limit=100`),
    cloudPersonCreate: ({ name }, call) => ask("cloud_person_created", call, "POST", "", { name }),
    cloudPerson: ({ id }, call) => ask("cloud_person", call, "GET", `/${id}`),

    cloudPhoto: ({ id }, call) => ask("cloud_photo", call, "GET", `/${id}/photo`),
    cloudPhotoRemove: ({ id }, call) => ask("cloud_photo_removed", call, "DELETE", `/${id}/photo`),
    async cloudPhotoUpload({ id }, call) {
      const paths = await dialogs.open({ kind: "file", filters: [PHOTO_FILTER], parent: call.window });
      const [path] = paths;
      // A closed dialog gives no path. More than one path counts as cancelled too, rather than
      // uploading one the user didn't single out.
      if (path === undefined || paths.length > 1) return envelope("cloud_photo_cancelled");
      // The photo is read in full before the request is made, so a file that is refused never
      // reaches the service.
      return ask("cloud_photo_uploaded", call, "PUT", `/${id}/photo`, await pickedPhoto(path));
    },

    cloudPointAdd: ({ id, point }, call) =>
      ask("cloud_point_added", call, "POST", `/${id}/contact-points`, { ...point }),
    cloudPointRetire: ({ id, pointId }, call) =>
      ask("cloud_point_retired", call, "DELETE", `/${id}/contact-points/${pointId}`),
    // Only the labels are sent; the point's other fields can't be changed this way.
    cloudPointPatch: ({ id, pointId, labels }, call) =>
      ask("cloud_point_updated", call, "PATCH", `/${id}/contact-points/${pointId}`, { labels }),

    cloudDetailAdd: ({ id, detail }, call) =>
      ask("cloud_detail_added", call, "POST", `/${id}/details`, { ...detail }),
    cloudDetailRetire: ({ id, detailId }, call) =>
      ask("cloud_detail_retired", call, "DELETE", `/${id}/details/${detailId}`),
    cloudDetailPatch: ({ id, detailId, label, displayValue, valueJson }, call) =>
      ask("cloud_detail_updated", call, "PATCH", `/${id}/details/${detailId}`, {
        label,
        displayValue,
        valueJson,
      }),
  };
}
