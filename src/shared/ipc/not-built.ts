/** The refusal of every channel that has no handler yet. */
export const NOT_BUILT_MESSAGE = "This part of Morlex Oru is not built yet.";
