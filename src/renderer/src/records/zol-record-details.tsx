/*
 * Draws one hosted record and, below it, the queries that go with it. The record and the model
 * come from two separate reads, so either may arrive first and each part is drawn as soon as it
 * has what it needs. An error replaces everything only while there is no record; otherwise both
 * are drawn. Related queries run with this record as their context, and a row opened in one goes
 * to the reference preview.
 */
import { Notice } from "@renderer/kit/notice";
import { Waiting } from "@renderer/kit/waiting";
import { openReference } from "@renderer/references/follow-reference";
import { type ZolReference, zolContentReference, zolIdentity } from "@shared/content/workspace-references";
import { readableTripTitle } from "@shared/records/workspace-experience";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { FileActions } from "./file-actions";
import { ReadLine } from "./read-line";
import { RecordProperties } from "./record-properties";
import { useZolModel, useZolRead } from "./use-zol-read";
import { canCorrect, ZolCorrectionEditor } from "./zol-correction-editor";
import { ReadErrorMessage } from "./zol-error-message";
import { DisclosedQuery } from "./zol-query-view";

/**
 * This query is listed for every entity, whatever its own `contextEntity` is.
 */
const FILES_QUERY = "files:subject";

interface ZolRecordDetailsProps {
  workspaceId: string;
  reference: ZolReference;
  /** Without the records that are related to it. */
  compact?: boolean;
  hideTitle?: boolean;
}

/** One hosted record, kept current: what it says, and what belongs to it. */
export function ZolRecordDetails({ workspaceId, reference, compact, hideTitle }: ZolRecordDetailsProps) {
  const { t, i18n } = useTranslation();
  const { value: model } = useZolModel(workspaceId);
  // Also the key of the correction editor, so that input begun for one record isn't carried over
  // to the next.
  const identity = zolIdentity(reference);
  const read = useZolRead(workspaceId, identity, () => oruDesktop.zol.record(workspaceId, reference));
  // The error is part of the key of `FileActions` too, so those actions start afresh when the
  // error changes, not only for another record or workspace.
  const { value, error } = read;
  const record = value?.record;
  // They stay open when another record takes the place of this one.
  const [openQueries, setOpenQueries] = useState<ReadonlySet<string>>(new Set());

  // Builds a new set each time, because React compares state by identity and would not redraw for
  // a changed one. With a and b open, closing b leaves a, and opening c then gives a and c.
  function noteQuery(id: string, isOpen: boolean) {
    const others = [...openQueries].filter((openId) => openId !== id);
    setOpenQueries(new Set(isOpen ? [...others, id] : others));
  }

  if (error && !record) return <ReadErrorMessage {...read} />;
  // Stays undefined until the model is there, which also holds back the list below.
  const related = model?.queries.filter(
    ({ id, contextEntity }) => contextEntity === reference.entity || id === FILES_QUERY,
  );

  return (
    <div className="grid grid-cols-1 gap-3">
      <ReadLine label={t("zol.authoritative")} read={read} />
      <ReadErrorMessage {...read} />
      {!record && <Waiting>{t("workspaceContent.loading")}</Waiting>}
      {record && (
        <>
          {record.archived && <Notice variant="plain">{t("changes.archivedRecord")}</Notice>}
          {!hideTitle && (
            <h2 className="title wrap-anywhere">{readableTripTitle(record, i18n.resolvedLanguage)}</h2>
          )}
          {model && canCorrect(model, reference) && (
            <ZolCorrectionEditor key={identity} workspaceId={workspaceId} record={record} />
          )}
          <RecordProperties record={record} model={model} />
          <p className="small quiet">
            {record.sourceTime ? t("zol.sourceTime", { time: record.sourceTime }) : t("zol.sourceUnknown")}
          </p>
          {reference.entity === "file" && (
            <FileActions
              key={`${workspaceId} ${identity} ${error}`}
              workspaceId={workspaceId}
              reference={reference}
              title={record.title}
            />
          )}
        </>
      )}
      {!compact && model && related && (
        <div>
          {related.map(({ id, label }) => (
            <DisclosedQuery
              key={id}
              title={label}
              defaultOpen={openQueries.has(id)}
              onToggle={(isOpen) => noteQuery(id, isOpen)}
              workspaceId={workspaceId}
              model={model}
              query={{ queryId: id, modelDigest: model.modelDigest, context: reference }}
              open={({ reference }) => openReference(zolContentReference(reference))}
            />
          ))}
        </div>
      )}
    </div>
  );
}
