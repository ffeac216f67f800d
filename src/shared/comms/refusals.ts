/** Why the host shows nobody in the active workspace the private messages. */
export const COMMS_REFUSALS = {
  notConnected: "Connect Oru to see private Comms",
  otherAccount: "Private Comms belongs to another Oru account on this Mac",
  invalidAccount: "Invalid Oru account",
  invalidOwner: "Private Comms owner record is invalid",
  unreadableOwner: "Private Comms owner record is unavailable",
  unboundOwner: "Could not bind private Comms to this Oru account",
};

export type CommsRefusal = keyof typeof COMMS_REFUSALS;

/** Tells such a failure from others, so that the page can say it in its own words and language. */
export const commsRefusal = (words: string): CommsRefusal | undefined =>
  (Object.keys(COMMS_REFUSALS) as CommsRefusal[]).find((name) => COMMS_REFUSALS[name] === words);
