/*
 * Lets the user put a page under another parent or shift it among its siblings. Both ways end in
 * one move-page command that names the parent and the sibling to stand before. Trashed pages count
 * neither as siblings nor as parents, and the controls are locked while something is under way or
 * a draft is unsaved.
 */
import { Button } from "@renderer/kit/button";
import type { Choice } from "@renderer/kit/choice";
import { Fields } from "@renderer/kit/fields";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { useTypedChoice } from "@renderer/kit/use-typed-choice";
import { distinctTitle } from "@shared/content/readable-title";
import type { ContentPage } from "@shared/content/types";
import type { Ref } from "react";
import { useTranslation } from "react-i18next";
import { pageBranch } from "../board/page-tree";
import type { ContentProps } from "../snapshot-store";

interface MovePanelProps extends ContentProps {
  ref?: Ref<HTMLElement>;
  page: ContentPage;
  hasDraft: boolean;
}

export function MovePanel({ ref, snapshot, busy, command, page, hasDraft }: MovePanelProps) {
  const { t } = useTranslation();
  const pages = snapshot.pages.filter(({ trashRootId }) => !trashRootId);
  // Holds page objects, not ids, so the test for parents below compares by identity and both lists
  // must come from the same snapshot.
  const branch = new Set(pageBranch(snapshot.pages, page.id));
  const siblings = pages.filter(({ parentId }) => parentId === page.parentId);
  const index = siblings.findIndex(({ id }) => id === page.id);

  // A null beforeId means the end of the list. Among A, B, C, D, moving B (index 1) earlier passes
  // A, and moving it later passes D (index 3), since standing before C is where it is already. For
  // C, index + 2 is past the end, so null puts it last. The revision tells the store which state
  // of the page the move was based on.
  const move = (parentId: string | null, beforeId: string | null) =>
    command({ type: "move-page", id: page.id, expectedRevision: page.revision, parentId, beforeId });

  // Leaves out the page's own branch, or the tree could be made to contain itself.
  const parents = pages.filter((other) => !branch.has(other));
  return (
    <section ref={ref} className="mb-6" aria-label={t("workspacePages.movePage")}>
      <Fields disabled={busy || hasDraft}>
        <ParentField
          parentId={page.parentId ?? ""}
          parents={parents.map((other) => ({ value: other.id, label: distinctTitle(pages, other) }))}
          onChange={(parentId) => void move(parentId || null, null)}
        />
        <Toolbar>
          <Button disabled={index <= 0} onClick={() => move(page.parentId, siblings[index - 1]?.id ?? null)}>
            {t("workspacePages.moveEarlier")}
          </Button>
          <Button
            disabled={index >= siblings.length - 1}
            onClick={() => move(page.parentId, siblings[index + 2]?.id ?? null)}
          >
            {t("workspacePages.moveLater")}
          </Button>
        </Toolbar>
      </Fields>
      {hasDraft && <p className="hint">{t("workspacePages.saveBeforeMove")}</p>}
    </section>
  );
}

interface ParentFieldProps {
  /** Empty on the top level. */
  parentId: string;
  parents: Choice<string>[];
  onChange(parentId: string): void;
}

/**
 * A select holds strings, so "" stands for the top level here and MovePanel turns it back into
 * null.
 */
function ParentField({ parentId, parents, onChange }: ParentFieldProps) {
  const { t } = useTranslation();
  return (
    <SelectField
      label={t("workspacePages.parentPage")}
      options={[{ value: "", label: t("workspacePages.topLevel") }, ...parents]}
      {...useTypedChoice(parentId, onChange)}
    />
  );
}
