import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingMessage } from "node:http";
import { type Html, html } from "@main/util/html";
import { isOwnPeer } from "@main/util/local-peer";
import type { SignInOptions } from "@shared/hosted/sign-in";
import { t } from "@shared/i18n/translate";

const LOOPBACK = "127.0.0.1";
const CONNECT_PATH = "/dsh/connect";

/** Such as "ABCD-2345". No zero and no one, which are mistaken for letters. */
export const USER_CODE = /^[A-Z2-9]{4}-[A-Z2-9]{4}$/;

interface BrowserHandoff {
  url: string;
  close(): void;
}

function isConnectAddress(postUri: string): boolean {
  if (!URL.canParse(postUri)) return false;
  const { protocol, origin, pathname } = new URL(postUri);
  return protocol === "https:" && pathname === CONNECT_PATH && postUri === origin + CONNECT_PATH;
}

const hiddenField = (name: string, value: string) =>
  html`<input type="hidden" name="${name}" value="${value}">`;

const connectPage = (
  postUri: string,
  userCode: string,
  nonce: string,
  { intent, invitationToken }: SignInOptions,
): Html => html`<!doctype html>
<html>
<head><meta charset="utf-8"><meta name="referrer" content="no-referrer"><title>${t("onboarding.connectTitle")}</title></head>
<body><form method="post" action="${postUri}">
${hiddenField("userCode", userCode)}
${hiddenField("intent", intent === "create" ? "create" : "sign-in")}
${invitationToken !== undefined && hiddenField("invitationToken", invitationToken)}
<button type="submit">${t("onboarding.openBrowser")}</button>
</form><script nonce="${nonce}">document.forms[0].submit()</script></body>
</html>`;

const pageHeaders = (postUri: string, nonce: string) => ({
  "Content-Type": "text/html; charset=utf-8",
  "Cache-Control": "no-store",
  "Referrer-Policy": "no-referrer",
  "X-Content-Type-Options": "nosniff",
  "Content-Security-Policy": [
    "default-src 'none'",
    `script-src 'nonce-${nonce}'`,
    `form-action ${new URL(postUri).origin}`,
    "frame-ancestors 'none'",
    "base-uri 'none'",
  ].join("; "),
});

/**
 * A page on this machine that posts the code to the service, so that it stands in no address, history or log of the
 * browser. It is served once, and to our own user only: others see its address in the list of running programs, and
 * could sign this user in to an account of theirs.
 */
export async function desktopBrowserHandoff(
  postUri: string,
  userCode: string,
  expiresAt: number,
  options: SignInOptions = {},
): Promise<BrowserHandoff> {
  if (!isConnectAddress(postUri) || !USER_CODE.test(userCode)) throw new Error("invalid browser handoff");
  const path = `/${randomBytes(32).toString("hex")}`;
  const nonce = randomBytes(24).toString("base64");
  let host: string | undefined;
  let isUsed = false;

  const isAllowed = ({ headers, url, method }: IncomingMessage) =>
    host !== undefined &&
    // A page of another site that names this machine in its own domain fails here.
    headers.host === host &&
    url === path &&
    method === "GET" &&
    !isUsed &&
    Date.now() < expiresAt;

  const server = createServer(async (request, response) => {
    const isOwn = await isOwnPeer(request.socket);
    if (!isOwn || !isAllowed(request)) return void response.writeHead(404).end();
    isUsed = true;
    response
      .writeHead(200, pageHeaders(postUri, nonce))
      .end(connectPage(postUri, userCode, nonce, options).text);
    server.close();
  });
  server.listen(0, LOOPBACK).unref();
  await once(server, "listening");

  const address = server.address();
  if (address === null || typeof address === "string") {
    server.close();
    throw new Error("browser handoff unavailable");
  }
  host = `${LOOPBACK}:${address.port}`;
  const expiry = setTimeout(() => server.close(), Math.max(1, expiresAt - Date.now())).unref();
  server.once("close", () => clearTimeout(expiry));
  return { url: `http://${host}${path}`, close: () => void server.close() };
}
