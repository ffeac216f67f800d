/*
 * Draws the bar above a diff: heading, file count, and buttons for the session filter, staged or
 * unstaged, refresh and close. It holds no state. Each toggle hands the owner a whole new scope,
 * and the bar changes once that scope comes back as a prop.
 */
import { Button } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { SideHead } from "@renderer/kit/side-head";
import { ToolHead } from "@renderer/kit/tool-page";
import { ListFilter, RefreshCw, X } from "lucide-react";
import { useTranslation } from "react-i18next";

/** Which changes the viewer shows. */
export interface DiffScope {
  staged: boolean;
  sessionOnly: boolean;
}

interface DiffHeadProps {
  besideChat: boolean;
  /** Absent until the changes are read. */
  fileCount: number | undefined;
  scope: DiffScope;
  onScopeChange(scope: DiffScope): void;
  onRefresh(): void;
  onClose(): void;
}

export function DiffHead({ besideChat, fileCount, scope, onScopeChange, onRefresh, onClose }: DiffHeadProps) {
  const { t } = useTranslation();
  // Undefined leaves the buttons at the kit's own default size.
  const size = besideChat ? "short" : undefined;
  // Stays undefined until the changes are read, so an unread diff shows no count, whereas 0 is
  // passed to the translation like any other number.
  const count = fileCount === undefined ? undefined : t("diff.fileCount", { count: fileCount });
  // Built once, so both heads below carry the same buttons in the same order.
  const tools = (
    <>
      <IconButton
        icon={ListFilter}
        size={size}
        className="end"
        label={t("diff.sessionFilter.label")}
        tooltip={t("diff.sessionFilter.description")}
        aria-pressed={scope.sessionOnly}
        onClick={() => onScopeChange({ ...scope, sessionOnly: !scope.sessionOnly })}
      />
      <Button size={size} onClick={() => onScopeChange({ ...scope, staged: !scope.staged })}>
        {t(scope.staged ? "diff.stagedToggle" : "diff.workingToggle")}
      </Button>
      <IconButton
        icon={RefreshCw}
        size={size}
        label={t("diff.refreshAriaLabel")}
        onClick={() => onRefresh()}
      />
      <IconButton icon={X} size={size} label={t("diff.closeAriaLabel")} onClick={() => onClose()} />
    </>
  );

  // The side head takes the count as its note; the tool head gets it as a child before the
  // buttons.
  return besideChat ? (
    <SideHead title={t("diff.heading")} note={count}>
      {tools}
    </SideHead>
  ) : (
    <ToolHead title={t("diff.heading")} className="mb-2 flex-none px-4">
      <span className="small quiet cut">{count}</span>
      {tools}
    </ToolHead>
  );
}
