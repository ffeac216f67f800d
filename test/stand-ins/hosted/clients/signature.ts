/*
 * Checks that a request was signed with a given Ed25519 key, lies within five minutes of this
 * clock and carries a nonce that isn't stored yet. The nonce is stored only once all other tests
 * have passed, so a refused request doesn't use one up.
 */
import { createPublicKey, verify } from "node:crypto";
import { sha256 } from "@main/util/digest";
import { SHARE_SIGNING_TAG } from "@main/util/outside-addresses";
import type { Call } from "../exchange";
import { insistCurrent, Refusal } from "../refusal";
import type { State } from "../state";

const MAX_CLOCK_DIFFERENCE_MS = 5 * 60_000;
const TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/;
const RANDOM_UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

export function readPublicKey(text: string) {
  try {
    const key = createPublicKey({ key: Buffer.from(text, "base64url"), type: "spki", format: "der" });
    return key.asymmetricKeyType === "ed25519" ? key : null;
  } catch {
    return null;
  }
}

/** The request comes from whoever holds the key, is of now, and is no repetition. */
export function checkSignature(state: State, { method, path, bytes, header }: Call, publicKey: string): void {
  const [timestamp = "", nonce = "", signature = ""] = ["timestamp", "nonce", "signature"].map((name) =>
    header(`x-morlex-comms-${name}`),
  );
  // A timestamp that can't be parsed gives NaN here, and NaN compared with the limit is false, so
  // it counts as not of now.
  const isOfNow = Math.abs(Date.parse(timestamp) - Date.now()) <= MAX_CLOCK_DIFFERENCE_MS;
  // The signer has to build the same array in the same order: another path or one changed body
  // byte gives another text, and the signature fails.
  const context = JSON.stringify([method, path, sha256(bytes), timestamp, nonce]);
  // Ed25519 does its own hashing, which is why no digest algorithm is named.
  const isSigned = verify(
    null,
    Buffer.from(`${SHARE_SIGNING_TAG}\0${context}`),
    readPublicKey(publicKey)!,
    Buffer.from(signature, "base64url"),
  );
  if (!TIME.test(timestamp) || !isOfNow || !RANDOM_UUID.test(nonce) || !isSigned)
    throw new Refusal(403, "signature");
  insistCurrent(!state.get("nonce", nonce), "repeated");
  state.set("nonce", nonce, timestamp);
}
