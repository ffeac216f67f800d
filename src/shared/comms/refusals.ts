/** Why the host shows nobody in the active workspace the private messages. The page tells these failures from others. */
export const COMMS_REFUSALS = {
  notConnected: "Connect Oru to see private Comms",
  otherAccount: "Private Comms belongs to another Oru account on this Mac",
  invalidAccount: "Invalid Oru account",
  invalidOwner: "Private Comms owner record is invalid",
  unreadableOwner: "Private Comms owner record is unavailable",
  unboundOwner: "Could not bind private Comms to this Oru account",
};

export const isCommsRefusal = (words: string): boolean => Object.values(COMMS_REFUSALS).includes(words);
