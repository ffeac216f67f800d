import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { z } from "zod";
import { USER_CODE } from "../desktop-browser-handoff";
import { DEVICE_PATH, exchangeJson } from "../exchange";
import { HostedError } from "../hosted-error";
import { type HostedContext, pinConnection } from "./hosted-context";

const WORKSPACE_SCOPES = [
  "zol:read",
  "zol:draft",
  "zol:write",
  "zol:approve",
  "zol:delete",
  "content:read",
  "content:write",
  "workspaces:rename",
  "content:personal",
  "people:read",
  "people:write",
  "inbox:personal:read",
  "inbox:personal:draft",
  "comms:share",
  "comms:sync",
];

const PERSONAL_SCOPES = [
  "content:personal",
  "content:read",
  "content:write",
  "assistant:read",
  "assistant:write",
];

const deviceReply = z.object({
  data: z.object({
    userCode: z.string().regex(USER_CODE),
    deviceCode: z.string().min(32).max(128),
    /** Both in seconds. */
    expiresIn: z.number().min(60).max(1_800),
    interval: z.number().min(1).max(30),
    verificationUri: z.url(),
    browserPostUri: z.string().optional(),
  }),
});

type DeviceCode = z.infer<typeof deviceReply>["data"];

/** Asks for a code that the user can approve in the browser. */
export async function requestDeviceCode(
  context: HostedContext,
  id: string,
  origin: string,
): Promise<DeviceCode> {
  const isPersonal = id === PERSONAL_CONTENT_WORKSPACE_ID;
  const wish = {
    clientName: ORU_DESKTOP_PRODUCT_NAME,
    connectionType: isPersonal ? "personal" : "workspace",
    scopes: isPersonal ? PERSONAL_SCOPES : WORKSPACE_SCOPES,
  };
  const checkConnection = pinConnection(context, id);
  const ask = (body: object) => exchangeJson(context, origin, DEVICE_PATH, { body });

  const reply = await ask({ ...wish, browserHandoff: true }).catch((error: unknown) => {
    // A service that knows no hand-off refuses the member.
    if (!(error instanceof HostedError) || error.httpStatus !== 422) throw error;
    checkConnection();
    return ask(wish);
  });

  const code = deviceReply.safeParse(reply).data?.data;
  const isOwn =
    code &&
    new URL(code.verificationUri).origin === origin &&
    (code.browserPostUri === undefined || code.browserPostUri === `${origin}/dsh/connect`);
  if (!isOwn) throw new HostedError("invalid");
  return code;
}
