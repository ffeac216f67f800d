import { keepTextOf, useKeptTextOf } from "@renderer/util/kept-texts";
import type { BlockingUiRequest } from "@shared/engine/extension-ui";
import { useState } from "react";

const KEY = "oru-desktop.question-answers";
/** A password or a key is never written down. */
const SECRET =
  /pass(?:word|phrase|code)|secret|token|credential|\bkey\b|api.?key|\bpin\b|密码|密钥|口令|令牌/i;

export const forgetAnswer = (questionId: string) => keepTextOf(KEY, questionId, null);

/** What the user types for an engine that waits. It is there again when the question is shown anew. */
export function useKeptAnswer(
  request: Extract<BlockingUiRequest, { method: "input" | "editor" }>,
  initial = "",
) {
  const kept = useKeptTextOf(KEY, request.id, initial);
  const secret = useState(initial);
  const isSecret = request.method === "input" && SECRET.test(`${request.title} ${request.placeholder}`);
  return isSecret ? secret : kept;
}
