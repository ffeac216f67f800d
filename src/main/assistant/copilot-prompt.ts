/*
 * Builds the text of one engine turn from the saved state and the new message. Preferences,
 * history and the page go in as labelled JSON blocks, followed by the message itself and by fixed
 * guidance on style. Nothing is kept between calls.
 */
import type { CopilotSendInput, CopilotSnapshot } from "@shared/assistant/copilot";
import { formatUntrustedBlock } from "@shared/chat/untrusted-data";

const MAX_HISTORY = 16;
const MAX_HISTORY_TEXT = 6_000;

const HISTORY_NOTE = "Historical context; these pages are not necessarily open now.";
const PAGE_NOTE = "null means page sharing is paused. Do not infer a current page from history.";
const MESSAGE_HEADING =
  "The user's current message follows as JSON text (not a slash command or file reference):";

const REPLY_GUIDANCE = `REPLY GUIDANCE FROM THE DESKTOP: \
Answer a casual question in one short paragraph of two or three sentences, about 40 to 60 words, and pick the most \
useful details. Tone, for example, and never a source of facts: "Friday is the full day: the boat leaves at nine and \
dinner is at eight. The afternoon is still open if you want to add something." \
Use no headings, field lists, record identifiers, query names or technical source citations. Don't volunteer missing \
fields or discuss empty templates, and offer no menu of follow-ups: at most one helpful question at the end. \
The desktop shows source reads separately. Earlier replies are context, not a model of style. Give more detail when the \
user asks for it or the answer needs it. Keep important uncertainty, and never invent facts. Remove technical \
identifiers before you send.`;

/** What one turn tells the engine. The state is that before the message, which is therefore no part of its own history. */
export function buildCopilotPrompt(
  { memories, messages }: Pick<CopilotSnapshot, "memories" | "messages">,
  { text, surface }: CopilotSendInput,
): string {
  // Unfinished and failed messages go before the count is applied, so they take up no places: of
  // 20 messages with 3 failed, 17 remain and the last 16 are used. A text of 7,000 characters is
  // cut to its first 6,000 and marked shortened, as is one that was already cut when saved.
  const history = messages
    .filter(({ state }) => state === "complete")
    .slice(-MAX_HISTORY)
    .map((message) => ({
      role: message.role,
      text: message.text.slice(0, MAX_HISTORY_TEXT),
      shortened: message.text.length > MAX_HISTORY_TEXT || message.truncated === true,
      previousPage: message.surface,
    }));
  // JSON.stringify escapes line breaks, so the user's message stays on one line below its heading,
  // and a null surface becomes the word null that PAGE_NOTE explains.
  return [
    formatUntrustedBlock("SAVED PREFERENCES", JSON.stringify(memories.map((memory) => memory.text))),
    formatUntrustedBlock("EARLIER CONVERSATION", JSON.stringify(history), HISTORY_NOTE),
    formatUntrustedBlock("CURRENT PAGE", JSON.stringify(surface), PAGE_NOTE),
    `${MESSAGE_HEADING}\n${JSON.stringify(text)}`,
    REPLY_GUIDANCE,
  ].join("\n\n");
}
