import { isObject, isString } from "@shared/util/guards";

/** By what the text of an engine or a provider says. The first rule that fits holds. */
const MODEL_ERRORS = [
  [
    "modelConfiguration",
    /does not support (?:chat|tools)|not a chat model|model_not_found|no models available|no model selected/i,
  ],
  [
    "authentication",
    /\b40[13]\b|invalid_api_key|incorrect api key|no api key|authentication|unauthorized|credential.*(?:missing|expired|invalid)/is,
  ],
  ["rateLimit", /\b429\b|rate_limit|usage.limit|insufficient_quota|quota exceeded/i],
] as const;

/** All that is kept of the text, since a provider's may quote the key or the prompt. */
export function copilotModelError(error: unknown) {
  const text = isString(error) ? error : error instanceof Error ? error.message : "";
  return MODEL_ERRORS.find(([, pattern]) => pattern.test(text))?.[0] ?? "model";
}

/** Known only by its id; a custom model counts as one that chats. */
export function isNonChatModel(model: unknown): boolean {
  return (
    isObject(model) &&
    isString(model.id) &&
    /(?:^|[-_.:/])(?:embed|embedding|rerank|reranker)(?:[-_.:/]|$)/i.test(model.id)
  );
}
