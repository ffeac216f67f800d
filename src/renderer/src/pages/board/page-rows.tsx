import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { onFirstClick } from "@renderer/kit/first-click";
import { IconButton } from "@renderer/kit/icon-button";
import { Row } from "@renderer/kit/row";
import { pinnedPlaces } from "@renderer/library/places";
import { readablePageTitle } from "@shared/content/readable-title";
import type { RecordPin } from "@shared/content/record-pins";
import { travelRole } from "@shared/content/travel-templates";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { zolIdentity } from "@shared/content/workspace-references";
import type { Translate } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";
import { ChevronRight, MapPin, Plus } from "lucide-react";
import type { CSSProperties, MouseEvent } from "react";
import { useTranslation } from "react-i18next";
import styles from "./page-tree.module.css";
import { pageIcon } from "./workspace-page-icon";

export interface PageRowsProps {
  snapshot: ContentSnapshot;
  /** Of the workspace's records, while it can be read. */
  model: ZolModel | null;
  busy: boolean;
  canWrite: boolean;
  currentId: string | undefined;
  /** The pages with unsaved edits. */
  edited: ReadonlySet<string>;
  /** Those that have one of them below. */
  aboveEdited: ReadonlySet<string>;
  expanded: ReadonlySet<string>;
  onToggle(id: string): void;
  selectPage(id: string): void;
  create(parentId: string | null): unknown;
  showMenu(event: MouseEvent, page: ContentPage): void;
}

/** The places that the user keeps at hand, under the page of destinations; those with a page are there already. */
function placePins(
  { snapshot, model }: PageRowsProps,
  page: ContentPage,
  children: ContentPage[],
): RecordPin[] {
  if (!model || travelRole(page) !== "destinations") return [];
  const bound = new Set(children.map(({ recordBinding }) => recordBinding && zolIdentity(recordBinding)));
  return pinnedPlaces(snapshot, model).filter(({ reference }) => !bound.has(zolIdentity(reference)));
}

/** For the row of a page with edits that nobody else sees. */
export const draftMark = (t: Translate) => ({
  "aria-description": t("hosted.localDraft"),
  more: (
    <span className="-mx-1 -my-2 block px-1 py-2" data-tooltip={t("hosted.localDraft")}>
      <span className="block size-1.5 rounded-full bg-warn" />
    </span>
  ),
});

const indent = (depth: number) => ({ "--depth": depth }) as CSSProperties;

/** The pages under one, each with its own when it is open. */
export function PageRows({
  parentId,
  depth,
  ...tree
}: PageRowsProps & { parentId: string | null; depth: number }) {
  const pages = tree.snapshot.pages.filter((page) => !page.trashRootId && page.parentId === parentId);
  return pages.map((page) => <PageRow key={page.id} page={page} depth={depth} {...tree} />);
}

function PageRow({ page, depth, ...tree }: PageRowsProps & { page: ContentPage; depth: number }) {
  const { t } = useTranslation();
  const { snapshot, busy, canWrite, currentId, selectPage, create, showMenu, onToggle } = tree;
  const name = readablePageTitle(page);
  const children = snapshot.pages.filter((other) => !other.trashRootId && other.parentId === page.id);
  const pins = placePins(tree, page, children);
  const expanded = tree.expanded.has(page.id);
  const isMarked = tree.edited.has(page.id) || (!expanded && tree.aboveEdited.has(page.id));
  const hasRows = children.length + pins.length > 0;

  return (
    <>
      <li style={indent(depth)} data-page={page.id}>
        {hasRows && (
          <IconButton
            icon={ChevronRight}
            className={styles.expander}
            label={t(expanded ? "workspacePages.collapse" : "workspacePages.expand", { name })}
            aria-expanded={expanded}
            onClick={() => onToggle(page.id)}
          />
        )}
        <Row
          icon={pageIcon({ page, hasChildren: children.length > 0, expanded })}
          label={name}
          data-tooltip={name === page.title ? undefined : page.title}
          current={page.id === currentId}
          onClick={() => selectPage(page.id)}
          onContextMenu={(event) => showMenu(event, page)}
          {...(isMarked && draftMark(t))}
        />
        {canWrite && (
          <IconButton
            icon={Plus}
            className={styles.add}
            label={t("workspacePages.addSubpageTo", { name })}
            disabled={busy}
            onClick={onFirstClick(() => create(page.id))}
          />
        )}
      </li>
      {expanded && (
        <>
          <PageRows parentId={page.id} depth={depth + 1} {...tree} />
          {pins.map(({ reference, title }) => (
            <li key={zolIdentity(reference)} style={indent(depth + 1)}>
              <Row
                icon={MapPin}
                label={title}
                onClick={() => openWorkspaceRecord(snapshot.workspaceId, tree.model?.label ?? "", reference)}
              />
            </li>
          ))}
        </>
      )}
    </>
  );
}
