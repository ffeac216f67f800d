import { Badge } from "@renderer/kit/badge";
import { cx } from "@renderer/kit/class-names";
import { Item } from "@renderer/kit/item";
import { useAppStore } from "@renderer/store/app-store";
import { pathsEqual } from "@shared/files/path-compare";
import { ChevronDown, ChevronRight, Folder } from "lucide-react";
import { useTranslation } from "react-i18next";
import { SessionAge } from "./session-age";
import { SessionEntry } from "./session-entry";
import type { SessionGroup } from "./session-groups";
import styles from "./session-panel.module.css";

interface ProjectSessionsProps {
  group: SessionGroup;
  /** How many of its sessions to draw. */
  rows: number;
  foldable: boolean;
  /** What a search found is shown also in a folded group. */
  searching: boolean;
  showEngineTag: boolean;
}

/** One project's heading and its sessions. */
export function ProjectSessions({ group, rows, foldable, searching, showEngineTag }: ProjectSessionsProps) {
  const { t } = useTranslation();
  const { key, sessions } = group;
  const isCurrent = useAppStore(
    ({ activeWorkspace }) => !!activeWorkspace && pathsEqual(key, activeWorkspace.path),
  );
  const folded = useAppStore((state) => state.settings?.collapsedSessionGroups.includes(key));
  const expanded = !foldable || searching || !folded;
  const Chevron = expanded ? ChevronDown : ChevronRight;
  const [first] = sessions;
  const name = first?.projectName || t("sessions.unknownProject");

  return (
    <div className={styles.project}>
      <Item
        as="div"
        lead={<Folder className={cx("icon", isCurrent && "text-tone")} />}
        title={name}
        beside={
          <>
            {isCurrent && <Badge variant="tone">{t("sessions.currentProjectBadge")}</Badge>}
            <span className="small quiet figures flex-none">
              {t("sessions.header.sessionCount", { count: sessions.length })}
            </span>
          </>
        }
        actions={
          <div className={cx("lineup", styles.firstLine)}>
            {first && <SessionAge timestamp={first.lastModified} />}
            <Chevron className={cx("icon tiny mx-2 text-dim", !foldable && "invisible")} />
          </div>
        }
        expanded={expanded}
        onOpen={foldable ? () => useAppStore.getState().toggleSessionGroupCollapsed(key) : undefined}
      >
        <span className="small quiet cut">{key}</span>
      </Item>
      {expanded && (
        <ul aria-label={name}>
          {sessions.slice(0, rows).map((session) => (
            <SessionEntry key={session.path} session={session} showEngineTag={showEngineTag} />
          ))}
        </ul>
      )}
    </div>
  );
}
