/*
 * Shows the workspace's folder tree under a head with the git branch, or else the root folder's
 * name. Data comes from useFileTree, which reads tree and git separately, so the tree can appear
 * before the branch does. Opening or closing a folder in the list calls readBelow, which may ask
 * for a deeper read.
 */
import { EmptyState } from "@renderer/kit/empty-state";
import { SideHead } from "@renderer/kit/side-head";
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import { FolderOpen, FolderX, GitBranch } from "lucide-react";
import { useTranslation } from "react-i18next";
import { usePanelKey } from "../use-panel-key";
import { TreeList } from "./tree-list";
import { useFileTree } from "./use-file-tree";

export function FileTree() {
  const { t } = useTranslation();
  const label = t("chat.toolbar.fileTree");
  // A new panel key mounts FolderTree afresh, so the tree and the opened folders of the previous
  // one are dropped.
  return (
    <section className="flex min-h-0 flex-1 flex-col bg-margin" aria-label={label}>
      <FolderTree key={usePanelKey()} label={label} />
    </section>
  );
}

function FolderTree({ label }: { label: string }) {
  const { t } = useTranslation();
  const { tree, git, readBelow } = useFileTree();
  // Null means no answer yet, while a failed read is an object whose root is null. The two need
  // separate checks.
  if (!tree) return <Spinner className="quiet m-auto" label={t("common.loading")} />;
  if (!tree.root) return <NoTree folderExists={tree.folderExists} />;
  // The head stays without a branch, too: the panel's close button stands at its end.
  const Icon = git.branch ? GitBranch : FolderOpen;
  return (
    <>
      <SideHead
        className="pr-10"
        lead={<Icon className="icon" />}
        title={<span className="soft font-normal">{git.branch ?? tree.root.name}</span>}
      />
      <TreeList root={tree.root} git={git} label={label} onToggle={readBelow} />
    </>
  );
}

function NoTree({ folderExists }: { folderExists: boolean }) {
  const { t } = useTranslation();
  const folder = useAppStore((state) => state.activeWorkspace?.path);
  // The message on a missing folder needs a known path and a definite no from the disk, as
  // readTree counts a failed check as existing.
  if (folder === undefined || folderExists) {
    return (
      <EmptyState className="my-auto" icon={FolderOpen} title={t("files.tree.noWorkspaceOpen")}>
        {t("files.tree.noWorkspaceHint")}
      </EmptyState>
    );
  }
  return (
    <EmptyState className="my-auto" icon={FolderX} title={t("files.tree.folderNotFound")}>
      <span className="soft mb-2 block">{folder}</span>
      {t("files.tree.folderMissingHint")}
    </EmptyState>
  );
}
