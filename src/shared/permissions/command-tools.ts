/** Engines and servers name their tools as they like; these run what they are given. */
export const RUNS_COMMANDS = /bash|shell|exec|terminal/i;
