import { DRAFT_ENV, WORKSPACE_DRAFT_TOOLS } from "@shared/assistant/workspace-drafts";
import { recordOf } from "@shared/util/loose";
import type { Engine } from "../engine-api";
import { connectBridge } from "./bridge";
import { DRAFT_TOOLS, type WorkspaceDraftTool } from "./draft-tools";
import { asSource } from "./record-references";

/** A draft is saved by a distant service, which may first have to read much. */
const DRAFT_TIMEOUT_MS = 120_000;

function withSources(input: unknown): object {
  const { sources, ...others } = recordOf(input);
  return Array.isArray(sources) ? { ...others, sources: sources.map(asSource) } : recordOf(input);
}

/** Lets the agent leave work for the user's review, if the application granted this engine that. */
export function addDraftAccess(engine: Engine): void {
  const ask = connectBridge(DRAFT_ENV, "The draft tool failed");
  if (!ask) return;
  for (const [name, operation] of Object.entries(WORKSPACE_DRAFT_TOOLS)) {
    const save = (input: unknown) => ask({ operation, input: withSources(input) }, DRAFT_TIMEOUT_MS);
    engine.addTool(name, save, DRAFT_TOOLS[name as WorkspaceDraftTool]);
  }
}
