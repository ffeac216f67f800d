import { randomInt } from "node:crypto";
import { HOSTED_TOKEN_PREFIXES } from "@main/util/outside-addresses";

const LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
const CODE_LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ23456789";

const draw = (letters: string, length: number) =>
  Array.from({ length }, () => letters[randomInt(letters.length)]).join("");

export const newDeviceCode = () => draw(LETTERS, 64);
export const newUserCode = () => `${draw(CODE_LETTERS, 4)}-${draw(CODE_LETTERS, 4)}`;
export const newAccessToken = () => `${HOSTED_TOKEN_PREFIXES.access}_test_${draw(LETTERS, 32)}`;
export const newRefreshToken = () => `${HOSTED_TOKEN_PREFIXES.refresh}_test_${draw(LETTERS, 48)}`;

/** Keeps the prefix of every token and device code, so that a log tells them apart without giving them away. */
export const hideTokens = (text: string) =>
  text
    .replace(/\b([a-z]{3}_(?:live|test)_)[A-Za-z0-9]{32,48}\b/g, "$1…")
    .replace(/^[A-Za-z0-9]{64}$/, (code) => (/^[0-9a-f]{64}$/.test(code) ? code : "…"));
