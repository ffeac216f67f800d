import type { Row } from "../list/stretches";
import { toolCallTitle } from "../tools/tool-labels";
import { foldCase } from "./find-matches";

/** With an entity, the drawn text holds characters that its source doesn't. */
const ENTITY = /&#?\w+;/;

/** Without what Markdown and JSON may write otherwise than it is drawn: escapes and white space. */
const comparable = (text: string) => foldCase(text).replace(/[\\\s]/g, "");

function textsOf({ item }: Row): string[] {
  if (item.kind === "toolGroup") return [item.title];
  const { content, thinking = "", toolCalls = [], toolCallArguments = "" } = item.message;
  const calls = toolCalls.flatMap((call) => [toolCallTitle(call), call.arguments, call.result ?? ""]);
  return [content, thinking, toolCallArguments, ...calls];
}

/** Whether a row that was never drawn is worth drawing for a query. It may well turn out to hold no match. */
export function mayShow(query: string): (row: Row) => boolean {
  const needle = comparable(query);
  return (row) => textsOf(row).some((text) => ENTITY.test(text) || comparable(text).includes(needle));
}
