import { isImeComposing } from "@renderer/kit/ime-composing";
import { useOptionList } from "@renderer/kit/use-option-list";
import { useAppStore } from "@renderer/store/app-store";
import { watchWorkspace } from "@renderer/store/workspaces/watch-workspace";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { EngineModel } from "@shared/engine/rpc";
import { type KeyboardEvent, useEffect, useMemo, useState } from "react";
import {
  filterModels,
  isSameModel,
  readModelRecency,
  recordModelUse,
  sortModelsByRecency,
} from "./model-list";
import { ASSUMED_THINKING_LEVEL, stepThinkingLevel, thinkingLevels } from "./thinking-levels";

interface Offer {
  state: "loading" | "failed" | "loaded";
  models: EngineModel[];
}

const LOADING: Offer = { state: "loading", models: [] };
const store = useAppStore.getState;

async function loadOffer(): Promise<Offer> {
  try {
    return { state: "loaded", models: sortModelsByRecency(await store().listModels(), readModelRecency()) };
  } catch {
    return { state: "failed", models: [] };
  }
}

/** The models of the engine in view, loaded again when that is another one. */
function useOffer(): Offer {
  const [offer, setOffer] = useState(LOADING);
  const guard = useStaleGuard();
  const scope = useAppStore((state) => `${state.activeWorkspace?.id} ${state.activeSessionRuntimeId}`);

  useEffect(() => {
    const isLatest = guard.begin();
    setOffer(LOADING);
    void loadOffer().then((loaded) => isLatest() && setOffer(loaded));
  }, [scope, guard]);

  return offer;
}

/** The open model picker: its search, its highlight, and the effort stepped for one model before choosing it. */
export function useModelChoice(onChosen: () => void) {
  const offer = useOffer();
  const [query, setQuery] = useState("");
  const models = useMemo(() => filterModels(offer.models, query), [offer, query]);
  const list = useOptionList(models);
  const highlighted = models[list.activeIndex];

  const sessionLevel = useAppStore((state) => state.sessionState?.thinkingLevel ?? ASSUMED_THINKING_LEVEL);
  const [draft, setDraft] = useState<{ offer: Offer; model: EngineModel; level: string } | null>(null);
  const draftedLevel = (model?: EngineModel) =>
    draft?.offer === offer && isSameModel(draft.model, model) ? draft.level : undefined;
  const effort = draftedLevel(highlighted) ?? sessionLevel;

  async function handleSelect(model: EngineModel) {
    const level = draftedLevel(model);
    const isSameWorkspace = watchWorkspace();
    await store().setModel(model.provider, model.id);
    if (level && isSameWorkspace()) await store().setThinkingLevel(level);
    recordModelUse(model, Date.now());
    if (store().modelPickerOpen) onChosen();
  }

  function moveHighlight(step: 1 | -1) {
    if (models.length > 0) list.onHover((list.activeIndex + step + models.length) % models.length);
  }

  function stepEffort(step: 1 | -1) {
    if (!highlighted || store().oruStatus !== "running") return;
    setDraft({
      offer,
      model: highlighted,
      level: stepThinkingLevel(thinkingLevels(highlighted), effort, step),
    });
  }

  function handleSearchKeyDown(event: KeyboardEvent) {
    if (isImeComposing(event)) return;
    const isPlain = !(event.altKey || event.ctrlKey || event.metaKey || event.shiftKey);
    if (event.key === "ArrowDown") moveHighlight(1);
    else if (event.key === "ArrowUp") moveHighlight(-1);
    else if (event.key === "ArrowRight" && isPlain) stepEffort(1);
    else if (event.key === "ArrowLeft" && isPlain) stepEffort(-1);
    else if (event.key !== "Enter") return;
    else if (highlighted) void handleSelect(highlighted);
    event.preventDefault();
    event.stopPropagation();
  }

  return { state: offer.state, query, setQuery, models, list, effort, handleSelect, handleSearchKeyDown };
}
