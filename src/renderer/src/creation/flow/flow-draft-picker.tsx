import { Button, LinkButton } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { Item, Items } from "@renderer/kit/item";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { Segments } from "@renderer/kit/segments";
import { zolErrorText } from "@renderer/records/zol-error-message";
import { useCall } from "@renderer/util/use-call";
import type { CreationFlow, FlowDraft } from "@shared/records/zol-create-flow";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { Trash2 } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { type FlowDraftEntry, flowDraftContext } from "./flow-drafts";
import { useDraftTexts } from "./use-draft-texts";
import { useRecordTitles } from "./use-record-titles";

interface FlowDraftPickerProps {
  workspaceId: string;
  /** Names the connection that the drafts belong to. */
  scope: string;
  model: ZolModel;
  entity: ZolEntity;
  flow: CreationFlow;
  entries: FlowDraftEntry[];
  deleted: FlowDraft[];
  /** Called after a deletion or a restoration. */
  changed(): void;
  onClose(): void;
  choose(entry: FlowDraftEntry): void;
}

type DraftList = "active" | "deleted";

const takeFocus = (element: HTMLElement | null) => element?.focus();

/** The drafts of one flow, to go on with, delete or take back. */
export function FlowDraftPicker(props: FlowDraftPickerProps) {
  const { workspaceId, scope, model, entity, flow, entries, deleted, changed, onClose, choose } = props;
  const { t } = useTranslation();
  const { busy, error, call } = useCall();
  const [shown, setShown] = useState<DraftList>(entries.length > 0 ? "active" : "deleted");
  const [undoable, setUndoable] = useState<string | null>(null);
  const [restored, setRestored] = useState<string | null>(null);
  const list = useRef<HTMLDivElement>(null);

  const listed =
    shown === "active" ? entries : deleted.map((draft) => ({ draft, status: "deleted" as const }));
  const rows = listed.map((row) => ({ ...row, context: flowDraftContext(row.draft, entity, flow) }));
  const titles = useRecordTitles(
    workspaceId,
    model,
    rows.flatMap(({ context }) => context.references),
  );
  const texts = useDraftTexts(entity, titles, [...entries.map(({ draft }) => draft), ...deleted]);
  const undone = deleted.find(({ input }) => input.requestId === undoable);

  useEffect(() => {
    const row =
      !busy && restored && list.current?.querySelector<HTMLElement>(`[data-draft="${restored}"] button`);
    if (!row) return;
    row.focus();
    setRestored(null);
  });

  async function setDeleted(draft: FlowDraft, isDeleted: boolean) {
    const reply = await call(() =>
      oruDesktop.zol.setFlowDraftDeleted(workspaceId, { scope, draft, deleted: isDeleted }),
    );
    if (!reply?.ok) return;
    const { requestId } = draft.input;
    changed();
    setUndoable(isDeleted ? requestId : null);
    if (isDeleted) return;
    setShown("active");
    setRestored(requestId);
  }

  return (
    <LongDialog
      title={t("zolFlow.savedDrafts")}
      line={t("zolFlow.chooseDraft")}
      onClose={onClose}
      locked={busy}
      below={error && <Notice variant="bad">{t(zolErrorText(error))}</Notice>}
    >
      <div ref={list} className="grid gap-4">
        {deleted.length > 0 && (
          <Segments<DraftList>
            className="justify-self-start"
            label={t("zolFlow.savedDrafts")}
            value={shown}
            options={[
              {
                value: "active",
                label: t("zolFlow.activeDrafts", { count: entries.length }),
                disabled: busy,
              },
              {
                value: "deleted",
                label: t("zolFlow.deletedDrafts", { count: deleted.length }),
                disabled: busy,
              },
            ]}
            onChange={setShown}
          />
        )}
        {undone && (
          <Notice
            variant="plain"
            action={
              <LinkButton
                key={undoable}
                ref={takeFocus}
                disabled={busy}
                onClick={() => setDeleted(undone, false)}
              >
                {t("zolFlow.undoDelete")}
              </LinkButton>
            }
          >
            {t("zolFlow.draftDeleted")}
          </Notice>
        )}
        {rows.length === 0 && (
          <EmptyState>
            {t(shown === "active" ? "zolFlow.noActiveDrafts" : "zolFlow.noDeletedDrafts")}
          </EmptyState>
        )}
        <Items>
          {rows.map(({ draft, status, context }) => {
            const { title, references, dates } = texts.context(draft, context);
            return (
              <Item
                key={draft.input.requestId}
                data-draft={draft.input.requestId}
                title={title}
                disabled={busy}
                onOpen={status === "deleted" ? undefined : () => choose({ draft, status })}
                actions={
                  <>
                    {status === "draft" && (
                      <IconButton
                        icon={Trash2}
                        size="short"
                        label={t("zolFlow.deleteNamed", { name: title })}
                        tooltip={t("zolFlow.deleteDraft")}
                        disabled={busy}
                        onClick={() => setDeleted(draft, true)}
                      />
                    )}
                    {status === "deleted" && (
                      <Button
                        variant="bare"
                        size="short"
                        aria-label={t("zolFlow.restoreNamed", { name: title })}
                        disabled={busy}
                        onClick={() => setDeleted(draft, false)}
                      >
                        {t("zolFlow.restoreDraft")}
                      </Button>
                    )}
                  </>
                }
              >
                {references && <span className="quiet">{references}</span>}
                {dates && <span className="quiet">{dates}</span>}
                <span className="small quiet">{texts.status(draft, status)}</span>
              </Item>
            );
          })}
        </Items>
      </div>
    </LongDialog>
  );
}
