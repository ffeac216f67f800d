import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import type { ComposerDraft } from "@shared/engine/sent-message";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { listOf, recordOf } from "@shared/util/loose";
import { quietly } from "../quietly";
import type { Store } from "../store";

/** Unsent texts outlive the window, however it ends. Attachments do, too, but may be large: only the host keeps them. */
const DRAFTS_STORAGE_KEY = "oru-desktop.composer-drafts";
/** Beside the texts, whose keys are ids of workspaces. */
const MESSAGES = "messages";

export const EMPTY_COMPOSER_DRAFT: ComposerDraft = { text: "", attachments: [] };

export interface HandedDraft {
  workspaceId: string;
  draft: ComposerDraft;
}

/**
 * The messages that went back to the composer, until the host has forgotten them, with the paths of their attachments:
 * it keeps those for the next page. Null is for one of an earlier page that still has to get them.
 */
export type TakenBack = Map<string, string[] | null>;

interface KeptDrafts {
  composerDrafts: Record<string, ComposerDraft>;
  /** By message id: on their way to the host, which has yet to say that it owns them. */
  handedDrafts: Map<string, HandedDraft>;
  takenBack: TakenBack;
}

const draftOf = (text: string): ComposerDraft => ({ text, attachments: [] });

/** The drafts that the page before this one has kept. */
export function keptComposerDrafts(): KeptDrafts {
  const { [MESSAGES]: messages, ...texts } = recordOf(parseJson(readLocal(DRAFTS_STORAGE_KEY) ?? ""));
  const { handed, takenBack } = recordOf(messages);
  const handedDrafts = Object.entries(recordOf(handed)).flatMap(([id, kept]): [string, HandedDraft][] =>
    isObject(kept) && isString(kept.workspaceId) && isString(kept.text)
      ? [[id, { workspaceId: kept.workspaceId, draft: draftOf(kept.text) }]]
      : [],
  );
  return {
    composerDrafts: Object.fromEntries(
      Object.entries(texts).flatMap(([id, text]) => (isString(text) ? [[id, draftOf(text)]] : [])),
    ),
    handedDrafts: new Map(handedDrafts),
    takenBack: new Map(listOf(takenBack).flatMap((id) => (isString(id) ? [[id, null]] : []))),
  };
}

/** Both texts, a blank line apart, and each attachment once. */
export function joinDrafts(first: ComposerDraft, second: ComposerDraft): ComposerDraft {
  const isNew = ({ path }: ComposerDraft["attachments"][number]) =>
    !first.attachments.some((held) => held.path === path);
  return {
    text: [first.text, second.text].filter(Boolean).join("\n\n"),
    attachments: [...first.attachments, ...second.attachments.filter(isNew)],
  };
}

/** At the end of this task, so that a text on its way from the composer to the host is never missing in between. */
export function keepDrafts(store: Store): void {
  const { memory } = store;
  if (memory.draftsAreDue) return;
  memory.draftsAreDue = true;
  queueMicrotask(() => {
    memory.draftsAreDue = false;
    writeDrafts(store);
  });
}

function writeDrafts(store: Store): void {
  const { get, memory } = store;
  const { composerDrafts, returnedDrafts } = get();
  const drafts = { ...composerDrafts };
  for (const [id, draft] of Object.entries(returnedDrafts))
    drafts[id] = joinDrafts(draft, drafts[id] ?? EMPTY_COMPOSER_DRAFT);
  const kept: [string, unknown][] = Object.entries(drafts).flatMap(([id, { text }]) =>
    text ? [[id, text]] : [],
  );
  const handed = [...memory.handedDrafts].map(([id, { workspaceId, draft }]) => [
    id,
    { workspaceId, text: draft.text },
  ]);
  const takenBack = [...memory.takenBack.keys()];
  if (handed.length + takenBack.length > 0)
    kept.push([MESSAGES, { handed: Object.fromEntries(handed), takenBack }]);
  const attached = Object.values(drafts).flatMap(({ attachments }) => attachments.map(({ path }) => path));
  const isStored = (id: string) => memory.takenBack.get(id)?.every((path) => !attached.includes(path));
  const stored = takenBack.filter(isStored);
  keepText(
    DRAFTS_STORAGE_KEY,
    kept.length ? JSON.stringify(Object.fromEntries(kept)) : null,
    (isKept) => isKept && stored.forEach((id) => void letHostForget(store, id)),
  );
}

async function letHostForget(store: Store, id: string): Promise<void> {
  const { bridge, memory } = store;
  const isForgotten = await quietly(bridge.commands.forget(id).then(() => true));
  if (isForgotten && memory.takenBack.delete(id)) keepDrafts(store);
}
