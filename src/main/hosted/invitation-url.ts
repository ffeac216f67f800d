import { hostedServiceOrigin } from "@main/util/outside-addresses";

const INVITATION_PATH = "/accept-invite";
const MAX_URL_LENGTH = 2_048;
const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** The token of an invitation to the service at `origin`, or null for any other text. */
export function invitationToken(raw: unknown, origin = hostedServiceOrigin()): string | null {
  if (typeof raw !== "string" || raw.length > MAX_URL_LENGTH || !URL.canParse(raw.trim())) return null;
  const url = new URL(raw.trim());
  const [token, ...others] = url.searchParams.getAll("token");
  const isInvitation =
    url.origin === origin &&
    !url.username &&
    !url.password &&
    !url.hash &&
    url.pathname === INVITATION_PATH &&
    !others.length;
  return isInvitation && token && UUID.test(token) ? token : null;
}

export const invitationAddress = (token: string, origin: string): string =>
  `${origin}${INVITATION_PATH}?token=${token}`;

/** An invitation link without whatever else it carried, or null when it is none. */
export function invitationUrl(raw: unknown, origin = hostedServiceOrigin()): string | null {
  const token = invitationToken(raw, origin);
  return token && invitationAddress(token, origin);
}
