/*
 * Lists the workspaces to choose from, hosted ones first and local folders after. Each store
 * workspace is joined with its catalogue connection into an entry, the personal space is added
 * last, and the query then filters them all. Models and connection checks arrive later and change
 * only the rows' second lines, so the list is usable at once.
 */
import { useContentConnection } from "@renderer/hosted/use-hosted-connection";
import { EmptyState } from "@renderer/kit/empty-state";
import { useAppStore } from "@renderer/store/app-store";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { HostedCatalogEntry } from "@shared/hosted/hosted-workspace";
import type { ZolModel } from "@shared/records/zol-model";
import { placeAmongAlike } from "@shared/workspaces/alike";
import { Check, Cloud, Folder, Lock } from "lucide-react";
import { useTranslation } from "react-i18next";
import {
  accountAmongAlike,
  connectionOf,
  describeEntry,
  matchesQuery,
  personalEntry,
  type WorkspacePickerEntry,
  workspaceEntry,
} from "./picker-entries";
import { useCatalogModels, useConnectionCheck } from "./use-hosted-catalog";

/**
 * The order here is the order on screen. An entry's hosted flag puts it in exactly one group, the
 * personal space included.
 */
const GROUPS = [
  { hosted: true, heading: "onboarding.morlexGroup" },
  { hosted: false, heading: "onboarding.localGroup" },
] as const;

interface PickerListProps {
  catalog: HostedCatalogEntry[];
  query: string;
  currentId: string;
  currentModel: ZolModel | null;
  disabled: boolean;
  onChoose(id: string, name: string): void;
}

export function PickerList({ catalog, query, currentId, currentModel, disabled, onChoose }: PickerListProps) {
  const { t } = useTranslation();
  const workspaces = useAppStore((state) => state.workspaces);
  const activeId = useAppStore((state) => state.activeWorkspace?.id);
  const personal = useContentConnection(PERSONAL_CONTENT_WORKSPACE_ID);
  // A connection that is already there counts even while loading goes on; a finished load without
  // one counts as known, too.
  const isPersonalKnown = !personal.loading || personal.connection !== null;
  // Most often it is reached as the active workspace is, whose connection is here already.
  const toPersonal = isPersonalKnown ? personal.connection : connectionOf(catalog, activeId);
  const models = useCatalogModels(catalog);
  const checking = useConnectionCheck(catalog);
  // The caller's model wins for the current workspace. When that is null, the lookup falls through
  // to the models read here, where undefined means pending and null means failed.
  const modelOf = (id: string) => (id === currentId && currentModel) || models[id];
  // Made from all workspaces before the query applies, so a row is still told apart from a
  // lookalike that the search has hidden.
  const registered = workspaces.map((workspace) => workspaceEntry(workspace, catalog));
  function describe(entry: WorkspacePickerEntry) {
    // Until its connection is known, the personal space would otherwise be described as a local
    // folder.
    if (entry.personal && !entry.hosted && !isPersonalKnown) return t("onboarding.loading");
    const description = describeEntry(entry, modelOf(entry.id), t, checking);
    if (entry.personal) return description;
    if (!entry.hosted) return placeAmongAlike(entry, registered) || description;
    // The filter drops an empty account, which would leave a separator at the start of the line.
    return [accountAmongAlike(entry, registered), description].filter(Boolean).join(" · ");
  }

  // The personal space comes last in whichever group it falls.
  const matches = [...registered, personalEntry(toPersonal, t)].filter((entry) => matchesQuery(entry, query));
  if (matches.length === 0) return <EmptyState>{t("onboarding.noMatches")}</EmptyState>;

  return GROUPS.map(({ hosted, heading }) => {
    const entries = matches.filter((entry) => entry.hosted === hosted);
    if (entries.length === 0) return null;
    return (
      <section key={heading} aria-label={t(heading)}>
        <h3 className="small quiet px-2 pt-2 pb-1">{t(heading)}</h3>
        {entries.map((entry) => (
          <PickerRow
            key={entry.id}
            entry={entry}
            description={describe(entry)}
            current={entry.id === currentId}
            disabled={disabled}
            onClick={() => onChoose(entry.id, entry.name)}
          />
        ))}
      </section>
    );
  });
}

interface PickerRowProps {
  entry: WorkspacePickerEntry;
  description: string;
  current: boolean;
  disabled: boolean;
  onClick(): void;
}

/**
 * The rest props are disabled and onClick, which go to the native button unchanged.
 */
function PickerRow({ entry, description, current, ...button }: PickerRowProps) {
  const PlaceIcon = entry.hosted ? Cloud : Folder;
  const Icon = entry.personal ? Lock : PlaceIcon;
  return (
    <button type="button" className="row min-h-12" aria-current={current || undefined} {...button}>
      <Icon className="icon" />
      <span className="name grid min-w-0">
        <span className="cut font-medium">{entry.name}</span>
        <span className="small quiet cut">{description}</span>
      </span>
      {current && <Check className="icon text-tone" />}
    </button>
  );
}
