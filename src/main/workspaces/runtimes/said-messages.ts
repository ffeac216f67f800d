import { streamLines } from "@main/sessions/files/session-lines";
import { isUserMessageRecord, userMessageText } from "@main/sessions/files/session-records";
import type { AgentMessage } from "@shared/engine/messages";
import { stripInjectedPreamble } from "@shared/sessions/planning-preamble";
import { parseJson } from "@shared/util/json";

/** Or a template, which the engine writes out. */
export const namesCommand = (text: string) => text.startsWith("/");

export const comparable = (text: string) => stripInjectedPreamble(text).trim();

export const saidText = (message: AgentMessage) =>
  comparable(userMessageText({ type: "message", message }) ?? "");

/** Which of the messages, in the order in which they were sent, are among what the user said, each once. */
export function findSaid<Message extends { text: string }>(
  messages: readonly Message[],
  said: readonly string[],
): Set<Message> {
  const places = new Map<Message, number>();
  const isFree = (index: number) => ![...places.values()].includes(index);
  for (const message of messages) {
    const place = said.findIndex((text, index) => text === comparable(message.text) && isFree(index));
    if (place >= 0) places.set(message, place);
  }
  // The words of the others are no help, but each stands behind the one sent before it.
  let before = -1;
  for (const message of messages) {
    const place =
      places.get(message) ??
      (namesCommand(message.text) ? said.findIndex((_, index) => index > before && isFree(index)) : -1);
    if (place < 0) continue;
    places.set(message, place);
    before = place;
  }
  return new Set(places.keys());
}

/** What the user has said in a conversation since its file had this size. Nothing, if there is no file. */
export async function saidSince(sessionPath: string, size: number): Promise<string[]> {
  const said: string[] = [];
  try {
    for await (const line of streamLines(sessionPath, size)) {
      const record = parseJson(line);
      if (isUserMessageRecord(record)) said.push(comparable(userMessageText(record) ?? ""));
    }
  } catch {
    // An engine may write its file only with the first answer.
  }
  return said;
}
