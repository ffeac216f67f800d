/** Every local user can reach the loopback port. Our browser proves itself with a password told to it over its pipe. */
import { randomBytes, timingSafeEqual } from "node:crypto";
import type { IncomingMessage } from "node:http";

export interface Credentials {
  username: string;
  password: string;
}

export interface ProxyLogin {
  credentials: Credentials;
  isShownBy(request: IncomingMessage): boolean;
}

export const LOGIN_NEEDED = 407;
export const CHALLENGE = { "proxy-authenticate": 'Basic realm="oru"' };

export function createProxyLogin(): ProxyLogin {
  const credentials = { username: "oru", password: randomBytes(24).toString("hex") };
  const expected = Buffer.from(`Basic ${btoa(`${credentials.username}:${credentials.password}`)}`);
  return {
    credentials,
    isShownBy({ headers }) {
      const shown = Buffer.from(headers["proxy-authorization"] ?? "");
      return shown.length === expected.length && timingSafeEqual(shown, expected);
    },
  };
}
