import { LOOPBACK_HOSTS } from "@main/util/outside-addresses";
import { z } from "zod";
import { ensure } from "../zol-read-error";

const MAX_TEXT_LENGTH = 500;

const text = z.string().min(1).max(MAX_TEXT_LENGTH);

const localCredential = z.strictObject({
  format: z.literal("zol-desktop-grant/1"),
  url: z.string().refine(isLoopbackRoot),
  authorityId: text,
  workspaceId: text,
  token: text,
});

/** What opens the record model of one workspace. */
export interface ZolCredential extends z.infer<typeof localCredential> {
  /** Set for a hosted workspace, whose requests go over that connection and with its token. */
  hostedConnectionId?: string;
}

function isLoopbackRoot(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname, username, password, pathname } = new URL(address);
  return (
    protocol === "http:" &&
    LOOPBACK_HOSTS.includes(hostname) &&
    !username &&
    !password &&
    pathname === "/" &&
    // An empty query or fragment doesn't show in the parsed address.
    !/[?#]/.test(address)
  );
}

/** The credential of a local record server, as the user picked it or as it was stored. */
export function localCredentialOf(value: unknown): ZolCredential {
  const { success, data } = localCredential.safeParse(value);
  ensure(success);
  return { ...data, url: new URL(data.url).origin };
}
