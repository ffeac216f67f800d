/**
 * For `match`: the assistant's prompt in which the user's latest message fits. Earlier messages stand in it too, so the
 * plain expression would also find those.
 */
export const askedAssistant = (pattern) => `\\n"[^\\n]*(?:${pattern})[^\\n]*"\\n\\nREPLY GUIDANCE`;
