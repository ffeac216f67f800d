/*
 * Lists the messages from which the session can be forked, offers to clone the branch, and shows
 * the tree of sessions below. An effect asks the store to load fork points and lineage, and the
 * subscriptions render whatever arrives. Cloning and forking go through one useAction, so they
 * share its busy state and the one failure notice. Opening a session from the tree bypasses it and
 * calls the store's action directly.
 */
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { ToolHead } from "@renderer/kit/tool-page";
import { useAppStore } from "@renderer/store/app-store";
import { useAction } from "@renderer/util/use-action";
import type { ForkPoint } from "@shared/sessions/fork-point";
import { userWords } from "@shared/sessions/session-preview";
import { Copy, GitFork } from "lucide-react";
import { useEffect, useId } from "react";
import { useTranslation } from "react-i18next";
import { LineageTree } from "./lineage-tree";

/**
 * Reads the state at the moment of the call, without subscribing. Actions such as cloneBranch are
 * handed on detached from it, so they must not rely on "this".
 */
const store = useAppStore.getState;

export function Branches() {
  const { t } = useTranslation();
  const forkPoints = useAppStore((state) => state.forkMessages);
  const lineage = useAppStore((state) => state.lineage);
  // The effect depends on just the path, so other changes to sessionState don't load the lists
  // again. The tree also finds its current row by it.
  const sessionFile = useAppStore((state) => state.sessionState?.sessionFile);
  const canClone = useAppStore((state) => state.oruEngine !== "quon");
  const { busy, failure, run } = useAction();

  // Again after a fork, which is another session with other messages.
  useEffect(() => {
    // Neither load is awaited, so fork points and tree may appear in either order.
    void store().loadForkMessages();
    void store().loadLineage();
  }, [sessionFile]);

  return (
    <>
      <ToolHead icon={GitFork} title={t("timeline.branchesHeading")}>
        {canClone && (
          <Button
            icon={Copy}
            className="end"
            data-tooltip={t("timeline.cloneBranchTitle")}
            onClick={() => run(store().cloneBranch)}
          >
            {t("timeline.cloneBranchButton")}
          </Button>
        )}
      </ToolHead>
      {failure && (
        <Notice variant="bad" className="mb-3">
          {failure}
        </Notice>
      )}
      {forkPoints.length === 0 ? (
        <p className="quiet py-1.5">{t("timeline.noForkMessages")}</p>
      ) : (
        <ul className="-mx-2" aria-busy={busy}>
          {forkPoints.map(({ entryId, text }) => (
            <ForkRow
              key={entryId}
              text={userWords(text)}
              onFork={() => run(() => store().forkFrom(entryId))}
            />
          ))}
        </ul>
      )}
      {lineage.length > 0 && (
        <LineageTree nodes={lineage} currentPath={sessionFile} onOpen={store().openSessionItem} />
      )}
    </>
  );
}

function ForkRow({ text, onFork }: Pick<ForkPoint, "text"> & { onFork(): void }) {
  const { t } = useTranslation();
  // The fork buttons have the same label in all rows, so each one points to its row's text as its
  // description.
  const textId = useId();
  return (
    <li className="row cursor-default py-0.5 pr-0.5">
      <span id={textId} className="name cut">
        {text}
      </span>
      <Button
        variant="bare"
        size="short"
        icon={GitFork}
        className="on-hover"
        aria-describedby={textId}
        data-tooltip={t("timeline.forkFromTitle")}
        onClick={onFork}
      >
        {t("timeline.forkButton")}
      </Button>
    </li>
  );
}
