import { parseJson } from "@shared/util/json";
import { recordOf, stringOf } from "@shared/util/loose";
import { forAgent } from "./record-references";

/** Resolves to the answer's text. */
export type AskBridge = (request: object, timeoutMs: number) => Promise<string>;

/** One way into the application, by the variables that grant it; absent when this engine was granted none. */
export function connectBridge(
  grant: { url: string; capability: string },
  failure: string,
): AskBridge | undefined {
  const { [grant.url]: url, [grant.capability]: capability } = process.env;
  if (!url || !capability) return undefined;
  return async (request, timeoutMs) => {
    const response = await fetch(url, {
      method: "POST",
      headers: { authorization: `Bearer ${capability}`, "content-type": "application/json" },
      body: JSON.stringify(request),
      signal: AbortSignal.timeout(timeoutMs),
    });
    const text = await response.text();
    if (response.ok) return forAgent(text);
    const { error, hint } = recordOf(parseJson(text));
    throw new Error(
      [`${failure}: ${stringOf(error) ?? response.status}`, stringOf(hint)].filter(Boolean).join("\n"),
    );
  };
}
